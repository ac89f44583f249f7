#include "ui/main_dialog/zoom_field.h"

#include "framework/dialogs/popup_list.h"
#include "ui/context/dialog_context.h"
#include "ui/panes/multi_image_pane.h"

namespace {

constexpr int32_t kActualPixels = 10000;  // zooms count hundredths of a percent
constexpr const char* kFitOnScreen = "$$$/Trimwell/Zoom/Fit=Fit on Screen";
constexpr std::pair<const char*, int32_t> kSteps[] = {
    {"$$$/Trimwell/Zoom/1600=1600%", 160000}, {"$$$/Trimwell/Zoom/800=800%", 80000},
    {"$$$/Trimwell/Zoom/400=400%", 40000},    {"$$$/Trimwell/Zoom/300=300%", 30000},
    {"$$$/Trimwell/Zoom/200=200%", 20000},    {"$$$/Trimwell/Zoom/100=100%", 10000},
    {"$$$/Trimwell/Zoom/50=50%", 5000},       {"$$$/Trimwell/Zoom/25=25%", 2500},
    {"$$$/Trimwell/Zoom/12=12.5%", 1250}};

}  // namespace

ZoomField::ZoomField(DialogContext& context)
    : BaseKVXItem(context.Item(ItemID::kZoom)),
      LPropertyListener(ImagePane::kZoomFactorKey, GetGlobalProperties()),
      context_(context) {}

void ZoomField::Init() {
  SetUnits(kKVXPercentUnits);
  SetPrecision(1);
  SetRange(1, 1600);
  SetTipString("$$$/ZoomLevel/Tooltip=Zoom Level");
  const KVXItemList list(*this);
  for (const auto& [text, zoom] : kSteps) list.Append(text, zoom);
  AppendPopupSeparator(list);
  list.Append(kFitOnScreen, 0);
  StartListening();
  GetScope().SetInteger(GetKey(), kActualPixels);
}

std::optional<double> ZoomField::TextToNumber(const std::string& text) {
  if (!KVXText(kFitOnScreen).UTF8().starts_with(text)) return DefaultTextToNumber(text);
  if (ImagePane* pane = context_.preview_area->GetActivePane()) pane->ZoomToFit(true);
  return std::nullopt;
}

void ZoomField::Notify(const KVXNotifier& notifier) {
  if (notifier.kind != kKVXNotifyUserChanged) return;
  ImagePane* const pane = context_.preview_area->GetActivePane();
  if (pane) pane->SetZoom(GetFloatValue() / 100, true);
  PropertyChanged();
}

void ZoomField::PropertyChanged() { SetFloatValue(GetScope().GetInteger(GetKey(), kActualPixels) / 100.0); }
