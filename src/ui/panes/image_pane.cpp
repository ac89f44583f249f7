#include "ui/panes/image_pane.h"

#include "document/image_document.h"
#include "document/optimization_manager.h"
#include "foundation/regions/rect_fitting.h"
#include "framework/core/properties/property_scope.h"
#include "imaging/colors/srgb_choice.h"
#include "imaging/core/animation/animation.h"
#include "imaging/core/image/image.h"
#include "imaging/geometry/zoom_ladder.h"
#include "optimise/targets/sources/output_profile.h"
#include "ui/context/dialog_context.h"
#include "ui/panes/image_drawer.h"
#include "ui/panes/multi_image_pane.h"
#include "ui/panes/slices/slice_display_settings.h"
#include "webdoc/slices/reconcile.h"

const MessageId ImagePane::kScrollPositionChangedMessage = MessageFromString("Scroll Position Changed Message");
const MessageId ImagePane::kZoomFactorChangedMessage = MessageFromString("Zoom Factor Changed Message");
const MessageId ImagePane::kSettingsChangedMessage = MessageFromString("Composite View Settings Changed Message");
const MessageId ImagePane::kViewStateChangedMessage = MessageFromString("View State Changed Message");

namespace {

constexpr int32_t kAnnotationsHeight = 48;
constexpr int32_t kGapAboveAnnotations = 2;
constexpr RGBColor kImageFrameColor{0x8800, 0x8800, 0x8800};

GRect GetImageRegion(const GRect& item) {
  return {item.left, item.top, item.right, item.bottom - kAnnotationsHeight - kGapAboveAnnotations};
}

GRect GetAnnotationsRegion(const GRect& item) {
  return {item.left, item.bottom - kAnnotationsHeight, item.right, item.bottom};
}

void FillBetween(KVXDrawer& drawer, const GRect& rect, int32_t standard_color, int32_t other_color) {
  drawer.SetColor(
      RGBColor::Blend(KVXDrawer::GetStandardColor(standard_color), KVXDrawer::GetStandardColor(other_color), 0.5));
  drawer.FillRect(rect);
}

}  // namespace

ImagePane::ImagePane(DialogContext& context, const MultiImagePane& owner)
    : context_(context), owner_(owner), tracking_frame_(*this, [this] { InvalidateRect(GetImageArea()); }) {
  GetImageDocument().AddListener(this);
  GetImageDocument().GetDocData().AddListener(this);
  PropertyScope& preferences = GetGlobalProperties();
  for (const char* key : {kDownloadSpeedKey, kShowSlicesKey, kShowAutoSlicesKey})
    preferences.AddPropertyListener(key, this);
  for (const char* key : CSliceDisplaySettings::GetPreferenceKeys()) preferences.AddPropertyListener(key, this);
  GetTransientProperties().AddPropertyListener(kConvertToSRGBKey, this);
}

void ImagePane::Init() {
  SetActionMask(0);
  FitViewToItem();
}

CImageDocument& ImagePane::GetImageDocument() const { return context_.GetDocument(); }
bool ImagePane::IsCurrentCompositeView() const { return owner_.GetActivePane() == this; }

// ---- What it shows ----

void ImagePane::SetTarget(const ImagePaneTarget& target) {
  if (target.optimized && IsShowingOriginal()) ShowImage(std::nullopt);  // the original mustn't pass for a result
  target_ = target;
  target_slices_ = GetImageDocument().GetSliceLists();
  UpdateView();
  BroadcastMessage(kSettingsChangedMessage);
}

void ImagePane::ShowOriginal() {
  if (target_.optimized) SetTarget(ImagePaneTarget::Original());
}

void ImagePane::ShowOptimized() {
  if (!target_.optimized)
    SetTarget(ImagePaneTarget::Optimized(GetImageDocument().GetOptimizationSettings(), target_.browser_dither));
}

void ImagePane::SetColorCompMethod(ColorCompMethod method) {
  if (method == color_comp_method_ || !ImageDrawer::GetCurrent().CanDraw(method)) return;
  color_comp_method_ = method;
  Invalidate();
}

void ImagePane::UpdateView() {
  CImageDocument& document = GetImageDocument();
  const CImage& image = document.GetDocData().GetImage();
  view_.SetImageSize({image.GetWidth(), image.GetHeight()});
  context_.GetPreviewQueue().Remove(*this);
  if (image.GetBounds().IsEmpty()) return ShowImage(std::nullopt);
  if (IsShowingOriginal()) return ShowImage(document.GetAnimation().GetFramePixels(document.GetCurrentFrame()));

  if (context_.HasImage()) target_.settings.ValidateZoneChannels(image);  // the channels come with it
  if (IsResultReady())
    return ShowImage(document.GetOptimizationManager().GetCachedImage(target_.settings, target_.browser_dither));
  context_.GetPreviewQueue().Add(*this);
}

bool ImagePane::IsResultReady() const {
  COptimizationManager& manager = GetImageDocument().GetOptimizationManager();
  return manager.IsOptimized(target_.settings) &&
         (!target_.browser_dither || manager.IsBrowserDithered(target_.settings));
}

void ImagePane::AskForResult() {
  if (!IsShowingOriginal() && context_.HasImage() && !IsResultReady()) context_.GetPreviewQueue().Add(*this);
}

void ImagePane::RefreshView() {
  annotations_.reset();
  Invalidate();
}

void ImagePane::GenerateTarget(LProgressScope& progress) {
  if (IsShowingOriginal()) return;
  CImageDocument& document = GetImageDocument();
  target_.settings.ValidateZoneChannels(document.GetDocData().GetImage());
  const COptimizationSettings settings = target_.settings;  // whoever hears of the result may change the target
  ShowImage(target_.browser_dither ? document.GetOptimizedDisplayTiles(settings, progress)
                                   : document.GetOptimizedTiles(settings, progress));
  if (!IsCurrentCompositeView()) Follow(owner_.GetActivePane(), false);
}

void ImagePane::ShowImage(std::optional<Tamarind::ImageTileArray> image) {
  image_.SetImage(std::move(image));
  is_image_srgb_ = target_.optimized && IsConvertToSRGBOn();
  RefreshView();
}

// ---- Where the pane shows its picture ----

GRect ImagePane::GetImageArea() const { return InsetRect(GetImageRegion(GetLocalRect()), 1); }

void ImagePane::FitViewToItem() {
  const GRect area = GetImageArea();
  view_.SetAreaSize({area.Width(), area.Height()});
}

std::optional<NativeQuad> ImagePane::GetPixelColor(GPoint item_point) const {
  const GPoint point = ItemToView(item_point);
  if (!GetImageRect().Contains(point)) return std::nullopt;
  std::optional<NativeQuad> color = image_.GetPixel(view_.ViewToScaled(point), GetZoom());
  if (!color || !IsShowingOriginal()) return color;
  if (!to_result_) to_result_ = MakeOutputTransform(GetImageDocument().GetDocData());
  to_result_->Convert(&color->red, &color->green, &color->blue, 1);
  return color;
}

void ImagePane::SetScrollPosition(GPoint position, bool redraw) {
  view_.SetScrollPosition(position);
  ViewChanged(kScrollPositionChangedMessage, redraw);
}

bool ImagePane::CanZoomIn() const { return GetZoom() < kMaxZoom; }
bool ImagePane::CanZoomOut() const { return GetZoom() > kMinZoom; }
void ImagePane::ZoomIn(bool redraw) { SetZoom(GetNextZoomIn(GetZoom()), redraw); }
void ImagePane::ZoomOut(bool redraw) { SetZoom(GetNextZoomOut(GetZoom()), redraw); }
void ImagePane::SetZoom(double zoom, bool redraw) { SetZoom(zoom, CenterOf(GetImageRect()), redraw); }

void ImagePane::SetZoom(double zoom, GPoint anchor, bool redraw) {
  view_.SetZoom(zoom, anchor);
  ViewChanged(kZoomFactorChangedMessage, redraw);
  GetGlobalProperties().SetInteger(kZoomFactorKey, int32_t(GetZoom() * 10000));
}

void ImagePane::ViewChanged(MessageId message, bool redraw) {
  tracking_frame_.EndAnimation();
  redraw ? DrawImageNow() : InvalidateRect(GetImageArea());
  const StChangeListening deaf(*this, false);
  BroadcastMessage(message, this);
}

// Without a leader it goes back to the corner at 100 %.
void ImagePane::Follow(const ImagePane* leader, bool redraw) {
  const StStopBroadcasting silent(*this);
  if (const double zoom = leader ? leader->GetZoom() : 1; zoom != GetZoom()) SetZoom(zoom, false);
  SetScrollPosition(leader ? leader->GetScrollPosition() : GPoint{}, redraw);
}

// ---- Messages ----

void ImagePane::Notify(const KVXNotifier& notifier) {
  if (notifier.kind == kKVXNotifyBoundsChanged) FitViewToItem();
}

void ImagePane::ListenToMessage(MessageId message, void* parameter) {
  if (message == DialogContext::kImageLoadedMessage) {
    view_.SetScrollPosition({});
    ShowImage(std::nullopt);  // it may be of another size
    UpdateView();
  } else if (message == DialogContext::kFrameChangedMessage) {
    UpdateView();
  } else if (message == CImageDocument::kTargetSettingsChangedMessage) {
    if (owner_.GetSettingsPane() == this && target_.optimized && parameter == &GetImageDocument())
      SetTarget(ImagePaneTarget::Optimized(GetImageDocument().GetOptimizationSettings(), target_.browser_dither));
  } else if (message == CImageDocument::kSliceSelectionChangedMessage) {
    RefreshView();
  } else if (message == CImageDocument::kSliceListChangedMessage ||
             message == CImageDocData::kOutputSettingsChangedMessage) {
    FollowSliceGroups();
    target_.optimized ? UpdateView() : Invalidate();  // other files, of other sizes
  } else if (message == kScrollPositionChangedMessage || message == kZoomFactorChangedMessage) {
    Follow(static_cast<const ImagePane*>(parameter), true);
  } else if (message == kViewStateChangedMessage) {
    if (!IsCurrentCompositeView()) Follow(owner_.GetActivePane(), false);
    BroadcastMessage(message, parameter);
  } else if (message == PropertyChangedMessage()) {
    PropertyChanged(ChangedProperty(parameter));
  }
}

void ImagePane::FollowSliceGroups() {
  const Vireo::SliceList& slices = GetImageDocument().GetSliceLists();
  target_.settings =
      RegroupOptimizationSettings(target_.settings, target_slices_, slices, GetImageDocument().GetSelectedSlices());
  target_slices_ = slices;
}

void ImagePane::PropertyChanged(Atom key) {
  if (key == kConvertToSRGBKey) {
    to_result_.reset();
    // Not what the optimiser has now: it may hear of the change after us, and only then drop its results.
    if (target_.optimized && context_.HasImage()) context_.GetPreviewQueue().Add(*this);
  } else if (key == kDownloadSpeedKey || key == kShowSlicesKey) {  // a hidden selection doesn't count
    RefreshView();
  } else {
    Invalidate();
  }
}

// ---- Drawing ----

void ImagePane::DrawImageNow() {
  InvalidateRect(GetImageArea());
  Update();
}

void ImagePane::Draw(KVXDrawer& drawer) {
  const GRect annotations = GetAnnotationsRegion(GetLocalRect());
  drawer.DrawBevelRect(GetImageRegion(GetLocalRect()));
  drawer.DrawBevelRect(annotations);
  if (GetImageDocument().GetDocData().GetImage().GetBounds().IsEmpty()) return;
  if (drawer.GetClipRect().Overlaps(annotations)) DrawAnnotations(drawer, InsetRect(annotations, 1));

  const StDrawerState before(drawer);
  drawer.IntersectClipRect(GetImageArea());
  drawer.SetOrigin(GetImageArea().Origin());
  DrawImage(drawer);
  tracking_frame_.Draw(drawer);
}

void ImagePane::DrawImage(KVXDrawer& drawer) {
  const GRect shown = GetImageRect();
  if (shown != view_.GetArea()) FillBetween(drawer, view_.GetArea(), kKVXColorWindow, kKVXColorLine);
  if (shown.IsEmpty()) return;
  drawer.SetColor(kImageFrameColor);
  drawer.FrameRect(InsetRect(shown, -1));
  if (!image_.HasImage()) return drawer.ClearRect(shown);
  try {
    ImageDrawer::GetCurrent().Draw(drawer,
                                   {GetImageDocument(), image_, GetZoom(), GetScrollPosition(), shown, is_image_srgb_},
                                   color_comp_method_);
  } catch (...) {  // an alert would have the pane drawn again
    FillBetween(drawer, shown, kKVXColorRed, kKVXColorWhite);
  }
}

void ImagePane::DrawAnnotations(KVXDrawer& drawer, const GRect& area) {
  if (!annotations_) annotations_ = Annotate(GetImageDocument(), target_);
  const StDrawerState before(drawer);
  drawer.IntersectClipRect(area);
  drawer.SetFont(kKVXSmallFont);
  drawer.SetStandardColor(kKVXColorText);
  const auto measure = [&](const ZString& text) { return drawer.TextWidth(text); };
  for (const PlacedText& placed : LayOutAnnotations(*annotations_, area, measure))
    drawer.DrawTextAt(placed.text, placed.baseline_start);
}
