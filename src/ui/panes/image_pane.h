#pragma once

#include <optional>

#include "framework/core/listener.h"
#include "framework/widgets/custom_item.h"
#include "platform/colors/color_engine.h"
#include "ui/context/preview_queue.h"
#include "ui/panes/annotations/pane_annotations.h"
#include "ui/panes/color_comp_method.h"
#include "ui/panes/pane_targets.h"
#include "ui/panes/pane_view.h"
#include "ui/panes/scaled_image.h"
#include "ui/panes/tools/tracking_frame.h"
#include "webdoc/slices/slice_list.h"

class CImageDocument;
class DialogContext;
class LProgressScope;
class MultiImagePane;

// One preview: the document as it is or as some settings make it, at a zoom and a scroll position, above three lines
// about it. It never optimises while it draws or hears a message: what isn't there yet is asked of the preview queue,
// and the picture before it stays meanwhile. Panes follow each other's zoom and scroll position through the messages
// below; the pointer goes through them to the preview area.
//
// With `redraw` a change is on the screen when the call returns, and without it soon after.
class ImagePane : public Trellis::BaseKVXItem, public SBroadcaster, public SListener, public PreviewClient {
 public:
  static const MessageId kScrollPositionChangedMessage;  // parameter: the ImagePane
  static const MessageId kZoomFactorChangedMessage;      // parameter: the ImagePane
  static const MessageId kSettingsChangedMessage;        // it has another target
  static const MessageId kViewStateChangedMessage;       // the panes have new targets, and follow the active one

  static constexpr char kZoomFactorKey[] = "ImageViewZoomFactor";  // the preference, in hundredths of a percent

  ImagePane(DialogContext& context, const MultiImagePane& owner);  // call Create() next

  CImageDocument& GetImageDocument() const;
  bool IsCurrentCompositeView() const;  // the active pane, whose settings are the document's

  // What it shows
  const ImagePaneTarget& GetTarget() const { return target_; }
  void SetTarget(const ImagePaneTarget& target);
  bool IsShowingOriginal() const { return !target_.optimized; }
  void ShowOriginal();
  void ShowOptimized();  // with the document's settings, unless it shows some already
  ColorCompMethod GetColorCompMethod() const { return color_comp_method_; }
  void SetColorCompMethod(ColorCompMethod method);  // one that can't be drawn is ignored

  void UpdateView();    // gets the picture anew
  void AskForResult();  // if it has none, as Escape may have stopped its making
  void RefreshView();   // draws it and its annotations anew
  void GenerateTarget(LProgressScope& progress) override;
  void TargetDropped() override { RefreshView(); }  // what stands there tells of former settings

  // Where the pane shows its picture. Points of the view count from the corner of the image area.
  const PaneView& GetView() const { return view_; }
  GRect GetImageArea() const;                                  // in the item
  GRect GetImageRect() const { return view_.GetImageRect(); }  // in the view
  GPoint ItemToView(GPoint point) const { return point - GetImageArea().Origin(); }
  // The colour as results have it, also where the original is shown: its own colours may be those of another space.
  std::optional<NativeQuad> GetPixelColor(GPoint item_point) const;

  GPoint GetScrollPosition() const { return view_.GetScrollPosition(); }
  void SetScrollPosition(GPoint position, bool redraw);
  void ScrollBy(GPoint amount, bool redraw) { SetScrollPosition(GetScrollPosition() + amount, redraw); }

  double GetZoom() const { return view_.GetZoom(); }
  bool CanZoomIn() const;
  bool CanZoomOut() const;
  void SetZoom(double zoom, GPoint anchor, bool redraw);  // the anchor, a point of the view, comes to its middle
  void SetZoom(double zoom, bool redraw);                 // around the middle of what is shown
  void ZoomIn(bool redraw);
  void ZoomOut(bool redraw);
  void ZoomToActualPixels(bool redraw) { SetZoom(1, redraw); }
  void ZoomToFit(bool redraw) { SetZoom(view_.GetZoomToFit(), redraw); }

  void DrawImageNow();
  void DrawTrackingFrame(const GRect& view_rect) { tracking_frame_.Show(view_rect); }  // an empty one takes it away
  void AnimateZoomRect(const ZoomMove& move) { tracking_frame_.Animate(move); }

  void Init() override;
  void ListenToMessage(MessageId message, void* parameter) override;

 private:
  void Draw(KVXDrawer& drawer) override;
  void Notify(const KVXNotifier& notifier) override;

  bool IsResultReady() const;
  void DrawImage(KVXDrawer& drawer);
  void DrawAnnotations(KVXDrawer& drawer, const GRect& area);
  void FitViewToItem();
  void ShowImage(std::optional<Tamarind::ImageTileArray> image);
  void ViewChanged(MessageId message, bool redraw);
  void Follow(const ImagePane* leader, bool redraw);
  void FollowSliceGroups();
  void PropertyChanged(Atom key);

  DialogContext& context_;
  const MultiImagePane& owner_;
  ImagePaneTarget target_;
  Vireo::SliceList target_slices_;  // whose groups its settings have
  ColorCompMethod color_comp_method_ = ColorCompMethod::kNone;
  PaneView view_;
  ScaledImage image_;
  bool is_image_srgb_ = false;
  mutable std::optional<platform::SRGBTransform> to_result_;  // from the original's colours; made when one is asked for
  std::optional<Annotations> annotations_;                    // made when they are first drawn
  TrackingFrame tracking_frame_;
};
