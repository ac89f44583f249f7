#pragma once

#include <functional>
#include <optional>
#include <span>

#include "framework/core/listener.h"
#include "framework/dialogs/dialog_base.h"
#include "target_settings/format_capabilities.h"
#include "ui/context/item_ids.h"
#include "ui/context/preview_queue.h"

class AnimationPanel;
class CImageDocument;
class ColorTable;
class ImageController;
class MultiImagePane;

// What the panels, panes and tools of the main dialog share, and where they hear of each other. It outlives them all.
// They are made before the picture is loaded: until kImageLoadedMessage the document has no image.
//
// Long work shows its progress with `StShownProgress progress(context.GetDialog(), message)`.
class DialogContext : public SBroadcaster {
 public:
  // None of these messages has a parameter.
  static constexpr MessageId kImageLoadedMessage{10001};       // after every load
  static constexpr MessageId kFrameChangedMessage{10002};      // another frame of the animation is the current one
  static constexpr MessageId kFirstImageLoadedMessage{10003};  // follows the first kImageLoadedMessage
  static constexpr MessageId kImageLoadFailedMessage{10004};   // a later load came to nothing; the former size holds

  DialogContext(Trellis::BaseKVXDialog& dialog, CImageDocument& document) : dialog_(dialog), document_(document) {}

  KVXDialogRef GetDialog() const { return dialog_; }
  KVXItemRef Item(int32_t id) const { return dialog_.Item(id); }
  void ShowItems(std::span<const int32_t> ids, bool visible) const;
  void HidePanelItem(int32_t id) const { ShowItems({&id, 1}, false); }

  CImageDocument& GetDocument() const { return document_; }
  bool HasImage() const { return has_image_; }
  void RequestImageReload() { reload_requested_ = true; }  // at the next idle pass

  PreviewQueue& GetPreviewQueue() { return preview_queue_; }

  // Before a save, or a search for a file size: asks about a size that was typed and not applied, and has it loaded.
  bool SettleSize() { return settle_typed_size() && finish_loading(); }

  // Makes all previews that wait, and draws the panes, before it returns. A cancel or a failure reaches the caller.
  void GeneratePendingPreviews();

  // An animation that plays goes back to the frame that was chosen, which other formats than GIF take.
  void EndPlaying();

  // Tells the animation's controls, if there are any, which kind of format is shown now.
  void UpdateAnimationPanel(bool is_not_gif) const;

  // Set by those who own them; empty without them.
  MultiImagePane* preview_area = nullptr;  // knows the active pane
  ImageController* image_controller = nullptr;
  AnimationPanel* animation_panel = nullptr;
  std::function<bool()> settle_typed_size;  // false when the user gives up what needs the size
  std::function<bool()> finish_loading;     // false when the load came to nothing
  std::function<ColorTable()> get_shown_color_table;
  std::function<void()> next_step;          // for the next idle pass, in which closing the window ends it
  std::optional<FileFormat> single_format;  // of a dialog that offers no other

 private:
  friend class IdleWork;
  friend class StStopIdleWork;

  Trellis::BaseKVXDialog& dialog_;
  CImageDocument& document_;
  PreviewQueue preview_queue_;
  bool has_image_ = false;
  bool reload_requested_ = false;
};

// No idle pass runs for the length of a block, not even under the dialogs that it opens: for work that holds results of
// the document meanwhile, such as a save. Nests.
class StStopIdleWork {
 public:
  explicit StStopIdleWork(DialogContext& context) : dialog_(context.dialog_), was_running_(dialog_.IsTimerRunning()) {
    dialog_.StopTimer();
  }
  ~StStopIdleWork() {
    if (was_running_) dialog_.StartTimer();
  }
  StStopIdleWork(const StStopIdleWork&) = delete;
  StStopIdleWork& operator=(const StStopIdleWork&) = delete;

 private:
  Trellis::BaseKVXDialog& dialog_;
  const bool was_running_;
};
