#pragma once

#include <functional>
#include <map>
#include <memory>
#include <vector>

#include "framework/core/listener.h"
#include "framework/widgets/icon_popup.h"
#include "ui/panes/image_pane.h"
#include "ui/panes/pane_layout.h"
#include "ui/panes/tools/pointer_router.h"
#include "ui/panes/view_menu.h"

// The preview area: one, two or four panes, of which one is active. The settings of an active pane that shows a result
// are the document's, so that the panels show and change them. The area takes the pointer for its panes, and passes
// every message of the dialog or a pane on to all its listeners; what they answer meanwhile isn't passed on.
class MultiImagePane : public Trellis::BaseKVXItem, public SBroadcaster, private SListener {
 public:
  static const MessageId kActivePaneChangedMessage;

  MultiImagePane(DialogContext& context, ToolManager& tools);  // the context knows it for as long as it lives
  ~MultiImagePane() override;

  void Init() override;  // one pane, with the original

  ViewMode GetViewMode() const { return view_mode_; }
  // The panes then show what the preferences say. But views with several come back as they were left, with what the
  // user has changed in them, unless the document has other settings now.
  void SetViewMode(ViewMode mode);

  int CountPanes() const { return int(panes_.size()); }
  ImagePane* PaneAt(GPoint point) const;         // null between them
  int IndexOfPane(const ImagePane* pane) const;  // -1 for none of them

  ImagePane* GetActivePane() const { return active_pane_; }  // there may be none
  void SetActivePane(ImagePane* pane);
  // The last active pane that showed a result. It follows the document's settings, also while the original is active.
  ImagePane* GetSettingsPane() const { return settings_pane_; }
  // Fills the panes anew from the document's settings, and makes one active that shows them.
  void ChooseActivePane();

  void RefreshPanes();  // they get their pictures anew
  void InvalidatePanes();
  void InvalidateAndUpdatePanes();

  void TakeFocus();  // unless another dialog lies on top
  // Called after a change of tool. The point is one of the area's item.
  void UpdateCursor(GPoint point, uint32_t modifiers) { router_.UpdateCursor(point, modifiers); }
  void AbandonDrag() { router_.AbandonDrag(); }
  // Ctrl with "=", "-" or "0" zooms the active pane; false for all other keys.
  bool TrackZoomKey(const KVXTracker& key);

  void UpdateViewMenu();
  void RunContextMenu(ImagePane& pane, GPoint point);
  void DoViewCommand(ImagePane& pane, int32_t id);

  // Where the tab of this page lies, in the dialog; a look with frames joins the two.
  void SetTabFinder(std::function<GRect()> find_tab) { find_tab_ = std::move(find_tab); }

 private:
  void Draw(KVXDrawer& drawer) override;
  bool Track(const KVXTracker& tracker) override;
  void Notify(const KVXNotifier& notifier) override;
  void ListenToMessage(MessageId message, void* parameter) override;

  void AddPane();
  void RemovePanesFrom(int count);
  void LayoutPanes();
  void RememberView();
  bool ReturnToView();  // false when it has to be made anew
  void AssignPaneTargets();
  void ShowTargets(std::vector<ImagePaneTarget> targets);  // dithered where the user prefers it
  void ActivateAResult();
  void DrawPaneFrames(KVXDrawer& drawer) const;
  ViewMenuState GetMenuState(const ImagePane* pane) const;

  // A view as it was left, and the document's settings and linked slices then.
  struct LeftView {
    std::vector<ImagePaneTarget> targets;
    int active_pane = -1;
    int settings_pane = -1;
    COptimizationSettings settings;
    std::map<SliceGroupID, std::vector<SliceID>> groups;
  };

  DialogContext& context_;
  ViewMode view_mode_ = ViewMode::kOriginal;
  std::map<ViewMode, LeftView> left_views_;  // those with several panes
  std::vector<std::unique_ptr<ImagePane>> panes_;
  ImagePane* active_pane_ = nullptr;
  ImagePane* settings_pane_ = nullptr;
  PointerRouter router_;
  KVXIconPopup view_options_;
  std::function<GRect()> find_tab_;
};
