#include "ui/panels/optimize/size_dialog.h"

#include "document/image_document.h"
#include "framework/core/error_reporter.h"
#include "framework/core/framework_host.h"
#include "framework/core/properties/property_scope.h"
#include "framework/widgets/custom_item.h"
#include "ui/context/dialog_context.h"
#include "ui/context/progress_line.h"

namespace {

constexpr const char* kSizePreference = "DefaultOptimizeToSizeValue";
constexpr const char* kSliceModePreference = "DefaultSliceHandlerType";
constexpr int32_t kKilobyte = 1024;
constexpr int32_t kMostKilobytes = 2048;  // the label beside the field says so

enum : int32_t {
  kCurrentSettings = 3,
  kAutoSelect = 4,
  kStartWithFrame = 5,
  kCurrentSlice = 6,
  kEachSlice = 7,
  kTotal = 8,
  kUseFrame = 9,
  kSizeLabel = 10,
  kSize = 11,
  kUnit = 12,
};

using enum ItemKind;

// The second frame also parts the two groups of radio buttons.
constexpr TemplateItem kSizeItems[] = {
    {kSizeLabel, kLabel, 20, 24, 108, 19, "&Desired File Size:"},
    {kSize, kEdit, 132, 21, 62, 26},
    {kUnit, kLabel, 201, 24, 131, 19, "K, at most 2048"},
    {kStartWithFrame, kFrame, 20, 64, 338, 78},
    {kCurrentSettings, kRadio, 30, 88, 300, 20, "&Current Settings"},
    {kAutoSelect, kRadio, 30, 114, 300, 20, "&Auto Select GIF/JPEG"},
    {kUseFrame, kFrame, 20, 150, 338, 104},
    {kCurrentSlice, kRadio, 30, 174, 300, 20, "Current &Slice"},
    {kEachSlice, kRadio, 30, 200, 300, 20, "&Each Slice"},
    {kTotal, kRadio, 30, 226, 300, 20, "&Total of All Slices"},
    {TemplateDialog::kDefaultItem, kButton, 374, 20, 88, 28, "OK"},
    {TemplateDialog::kCancelItem, kButton, 374, 56, 88, 28, "Cancel"},
};
constexpr TemplateSection kSections[] = {{kSizeItems}};
constexpr DialogTemplate kTemplate = {18000, 482, 266, "Optimize To File Size", kSections};

// Sizes are written "97K" everywhere else, so the field reads them, too.
class KilobyteField : public Trellis::BaseKVXItem {
 public:
  using BaseKVXItem::BaseKVXItem;

 private:
  std::optional<double> TextToNumber(const std::string& text) override {
    return DefaultTextToNumber(text.substr(0, text.find_first_of("Kk")));
  }
};

int32_t GetItemOf(SliceMode mode) { return kCurrentSlice + int32_t(mode); }

// Tells it in the field's unit, rounded up: who types that number gets it. A wish for the most may have been for more.
void TellSmallestSize(int64_t bytes, const SizeWish& wish) {
  NanoTrellis::StringKey text(
      wish.bytes < kMostKilobytes * kKilobyte
          ? "$$$/OptimizeToSizeDialog/OutOfReach=That size is out of reach. The smallest is ^1K."
          : "$$$/OptimizeToSizeDialog/MostOutOfReach=^2K is the most that can be asked for. The smallest is ^1K.");
  text.SetParam(1, (bytes + kKilobyte - 1) / kKilobyte);
  text.SetParam(2, int64_t(kMostKilobytes));
  DisplayMessageAlert(NanoTrellis::LocalizeStringKey(text));
}

void SearchSettings(DialogContext& context, const SizeWish& wish) {
  try {
    std::optional<int64_t> smallest;
    {
      StShownProgress progress(context.GetDialog(), {});
      smallest = OptimizeToSizeEngine(context.GetDocument()).Run(wish, progress);
    }
    if (smallest) TellSmallestSize(*smallest, wish);
  } catch (...) {
    UErrorDialog().ReportCurrentException();
  }
}

}  // namespace

SizeOptions SizeOptions::Find(bool has_current_slice, bool has_several_slices) {
  return {.current_slice = has_current_slice, .several_slices = has_several_slices || !has_current_slice};
}

SliceMode SizeOptions::Allow(SliceMode wanted) const {
  if (!several_slices) return SliceMode::kCurrentSlice;
  if (wanted == SliceMode::kTotal || wanted == SliceMode::kEachSlice) return wanted;
  return current_slice ? SliceMode::kCurrentSlice : SliceMode::kEachSlice;
}

OptimizeToSizeDialog::OptimizeToSizeDialog(DialogContext& context)
    : TemplateDialog(kTemplate), context_(context), engine_(context.GetDocument()) {}

void OptimizeToSizeDialog::Run(bool fixed_format) {
  fixed_format_ = fixed_format;
  if (RunTemplate() == kDefaultItem)
    context_.next_step = [&context = context_, wish = wish_] { SearchSettings(context, wish); };
}

void OptimizeToSizeDialog::Initialize() {
  TemplateDialog::Initialize();
  Item(kStartWithFrame).SetText("$$$/OptimizeToSizeDialog/StartWithFrameLabel=Start With");
  Item(kUseFrame).SetText("$$$/OptimizeToSizeDialog/UseFrameLabel=Use");

  PropertyScope& preferences = GetGlobalProperties();
  const KVXItemRef size = AdoptCustomItem<KilobyteField>(Item(kSize));
  size.SetPrecision(3);
  size.SetAllowUnits(false);
  size.SetRange(0, kMostKilobytes);
  size.SetFloatValue(double(preferences.GetOrStoreInteger(kSizePreference, int32_t(SizeWish().bytes))) / kKilobyte);
  size.Activate();
  size.SelectAll();

  const SizeOptions options =
      SizeOptions::Find(engine_.HasCurrentSlice(), context_.GetDocument().GetSliceLists().GetAllCells().size() > 1);
  Item(kCurrentSlice).Enable(options.current_slice);
  for (int32_t id : {kEachSlice, kTotal}) Item(id).Enable(options.several_slices);
  const SliceMode last_mode{preferences.GetOrStoreInteger(kSliceModePreference, 0)};
  Item(GetItemOf(options.Allow(last_mode))).SetBooleanValue(true);
  Item(kAutoSelect).Enable(!fixed_format_);
  Item(kCurrentSettings).SetBooleanValue(true);
  OfferCurrentSettings();
}

void OptimizeToSizeDialog::OfferCurrentSettings() {
  const bool can_search = fixed_format_ || engine_.CanSearch(GetSliceMode());
  Item(kCurrentSettings).Enable(can_search);
  if (!can_search) Item(kAutoSelect).SetBooleanValue(true);
}

void OptimizeToSizeDialog::Notify(const KVXNotifier& notifier) {
  if (notifier.kind == kKVXNotifyUserChanged)
    KVXItemRef(notifier.item) == Item(kDefaultItem) ? ReadWish() : OfferCurrentSettings();
  TemplateDialog::Notify(notifier);
}

SliceMode OptimizeToSizeDialog::GetSliceMode() const {
  for (SliceMode mode : {SliceMode::kEachSlice, SliceMode::kTotal})
    if (Item(GetItemOf(mode)).GetBooleanValue()) return mode;
  return SliceMode::kCurrentSlice;
}

void OptimizeToSizeDialog::ReadWish() {
  wish_.bytes = int64_t(Item(kSize).GetFloatValue() * kKilobyte);
  wish_.auto_select = Item(kAutoSelect).GetBooleanValue();
  wish_.slice_mode = GetSliceMode();
  GetGlobalProperties().SetInteger(kSizePreference, int32_t(wish_.bytes));
  GetGlobalProperties().SetInteger(kSliceModePreference, int32_t(wish_.slice_mode));
}
