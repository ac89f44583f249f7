#pragma once

#include "framework/widgets/icon_popup.h"
#include "target_settings/mixed_settings.h"

class DialogContext;
class PresetsPopup;

// The menu of the optimise panel. Its commands change the document and the preferences by themselves.
class OptPanelFlyoutMenu : public KVXIconPopup {
 public:
  OptPanelFlyoutMenu(DialogContext& context, const PresetsPopup& presets);

  void Init() override;
  void UpdateMenuItems();
  void HandleMenuCommand(int32_t command);

 private:
  bool Track(const KVXTracker& tracker) override;
  void Notify(const KVXNotifier& notifier) override;

  CMixedOptimizationSettings GetSelection() const;
  std::optional<ZString> FindPresetToDelete() const;

  DialogContext& context_;
  const PresetsPopup& presets_;
};
