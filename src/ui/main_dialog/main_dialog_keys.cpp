// The main dialog's keys, and the commands that they share with the tool buttons.
#include <algorithm>

#include "document/frames_player.h"
#include "document/image_document.h"
#include "foundation/text/char_classes.h"
#include "framework/core/properties/property_scope.h"
#include "framework/dialogs/input_state.h"
#include "framework/dialogs/modal_dialog_handler.h"
#include "ui/main_dialog/main_dialog.h"
#include "ui/panes/multi_image_pane.h"
#include "ui/panes/slices/slice_display_settings.h"

namespace {

constexpr std::pair<const char*, ToolID> kToolKeys[] = {
    {"$$$/Trimwell/ToolShortcut/HandTool=H", ToolID::kHand},
    {"$$$/Trimwell/ToolShortcut/SliceSelectTool=K", ToolID::kSliceSelect},
    {"$$$/Trimwell/ToolShortcut/EyeDropperTool=I", ToolID::kEyedropper},
    {"$$$/Trimwell/ToolShortcut/ZoomTool=Z", ToolID::kZoom},
};

bool IsKey(const KVXTracker& key, const char* shortcut) {
  return key.character == ZString::FromKey(shortcut).ToStdWString().c_str()[0];
}

}  // namespace

bool MainDialog::Track(const KVXTracker& tracker) {
  // A click on Cancel is meant for it, but Escape often for the last step.
  if (tracker.action == kKVXActionClose)
    return remembered_ != GetSettings() &&
           StMultiButtonKVXDialogHandler("ClosingQuestion.lom", false).DoDialog() == msg_Cancel;
  constexpr uint32_t kHarmless = kKVXModifierShift | kKVXModifierSpace | kKVXModifierCapsLock;
  if (tracker.action == kKVXActionKey) {
    if ((tracker.modifiers & ~kHarmless) == 0 && TrackPlainKey(tracker)) return true;
    if (tracker.modifiers & kKVXModifierControl && TrackControlKey(tracker)) return true;
  }
  return TemplateDialog::Track(tracker);
}

bool MainDialog::TrackPlainKey(const KVXTracker& key) {
  if (key.character == kKVXKeyEscape) return EndWhatIsUnderWay();
  for (const auto& [shortcut, tool] : kToolKeys) {
    if (!IsKey(key, shortcut)) continue;
    SelectTool(tool);
    MultiImagePane& area = *context_.preview_area;
    area.UpdateCursor(area.PointFromGlobal(FromKVX(key.point)), key.modifiers);
    return true;
  }
  if (IsKey(key, "$$$/Trimwell/ToolShortcut/SliceDisplayTool=Q")) {
    SetShowSlices(!GetShowSlices());
    return true;
  }
  // A popup would take the other letters for a choice. A field knows words, such as "Auto".
  return key.character < 0x80 && IsAlphaChar(char16_t(key.character)) &&
         std::ranges::any_of(GetItems(),
                             [](KVXItemRef item) { return item.IsActive() && item.IsType(kKVXPopupListType); });
}

bool MainDialog::EndWhatIsUnderWay() {
  if (IsMouseButtonDown()) {
    context_.preview_area->AbandonDrag();
    return true;
  }
  CFramesPlayer& player = document_.GetFramesPlayer();
  const bool was_playing = player.IsPlaying();
  if (was_playing) player.Stop();
  return was_playing;
}

bool MainDialog::TrackControlKey(const KVXTracker& key) {
  if (key.character != 'A' && key.character != 'D') return context_.preview_area->TrackZoomKey(key);
  if (tools_->IsCurrentTool(tools_->FindTool(ToolID::kSliceSelect))) {
    document_.SelectAllSlices(key.character == 'A');
    context_.preview_area->InvalidatePanes();
  }
  return true;
}

void MainDialog::SelectTool(ToolID tool) {
  tools_->SetCurrentToolByID(tool);
  if (tool == ToolID::kSliceSelect) SetShowSlices(true);
}

bool MainDialog::GetShowSlices() { return AreSlicesShown(); }

void MainDialog::SetShowSlices(bool shown) {
  if (shown == GetShowSlices()) return;
  GetGlobalProperties().SetInteger(kShowSlicesKey, shown);
  context_.preview_area->InvalidatePanes();
}
