#pragma once

#include <memory>
#include <vector>

#include "framework/core/listener.h"
#include "ui/color_table/color_popup.h"
#include "ui/panels/optimize/format_memory.h"
#include "ui/panels/optimize/number_fields.h"
#include "ui/panels/optimize/optimize_menu.h"
#include "ui/panels/optimize/presets_popup.h"
#include "ui/panels/optimize/zoned_button.h"

// Where the user chooses the format of the selected slices and its settings. The panel shows the document's, and every
// change of an item is one change of the document; it keeps only former ones, for who goes back to them.
// optimize_rules.h has what goes where.
class OptimizePanel : private SListener {
 public:
  explicit OptimizePanel(DialogContext& context);  // after the preview area

 private:
  // optimize_panel.cpp
  void ListenToMessage(MessageId message, void* parameter) override;
  KVXItemRef GetItem(int32_t id) const;
  CMixedOptimizationSettings GetSelection() const;

  // optimize_panel_items.cpp
  void BuildItems();
  void RebuildReductionEntries();

  // optimize_panel_display.cpp
  void ShowSelection();
  void UpdateFromSettings(const CMixedOptimizationSettings& mixed);
  void UpdateAnimationPanel();
  void ShowMessage(const KVXText& text);
  void ShowGroupsForFormat(FileFormat format);
  void ShowValue(const ItemValue& shown);
  void ShowReduction(const CMixedOptimizationSettings& mixed);
  void ShowZonedButtons(const CMixedOptimizationSettings& mixed);

  // optimize_panel_reactions.cpp
  void ItemChanged(int32_t id);
  void ReadItem(int32_t id, CMixedOptimizationSettings& mixed);
  void ChooseFormat(FileFormat format, CMixedOptimizationSettings& mixed);
  void ChooseReduction(int32_t code, CMixedOptimizationSettings& mixed);
  CMixedOptimizationSettings WithOwnPalettes(CMixedOptimizationSettings::Entries selection);
  void Store(const CMixedOptimizationSettings& mixed);
  void EditZone(Zone zone);

  DialogContext& context_;
  PresetsPopup presets_;
  OptPanelFlyoutMenu menu_;
  ColorCountField colors_;
  BlurField blur_;
  ColorPopupPair matte_, png24_matte_;
  std::vector<std::unique_ptr<ZonedOptimizationButton>> zoned_buttons_;
  std::optional<FileFormat> shown_format_;  // whose items are visible
  FormatMemory formats_;
  CMixedOptimizationSettings::Entries differing_;  // as they were before one value was last chosen for all
};
