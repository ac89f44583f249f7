#include "ui/panels/image_size_panel.h"

#include <algorithm>

#include "document/image_document.h"
#include "foundation/rounding.h"
#include "framework/core/properties/property_scope.h"
#include "framework/dialogs/popup_list.h"
#include "framework/widgets/custom_item.h"
#include "platform/locale.h"
#include "ui/context/dialog_context.h"
#include "ui/context/notices.h"
#include "ui/panels/size_rules.h"

using namespace ItemID;

namespace {

constexpr int32_t kPageItems[] = {kOriginalSizeFrame,
                                  kOriginalWidthLabel,
                                  kOriginalWidth,
                                  kOriginalHeightLabel,
                                  kOriginalHeight,
                                  kNewSizeFrame,
                                  kWidthLabel,
                                  kWidth,
                                  kWidthUnit,
                                  kHeightLabel,
                                  kHeight,
                                  kHeightUnit,
                                  kPercentLabel,
                                  kPercent,
                                  kConstrain,
                                  kResamplingLabel,
                                  kResampling,
                                  kApplySize};

// In the order of their codes.
constexpr const char* kMethods[] = {
    "$$$/Trimwell/ImageSizePanel/InterpolateMenu/NearestNeighbor=Nearest Neighbor",
    "$$$/Trimwell/ImageSizePanel/InterpolateMenu/Bilinear=Bilinear",
    "$$$/Trimwell/ImageSizePanel/InterpolateMenu/Bicubic=Bicubic",
    "$$$/Trimwell/ImageSizePanel/InterpolateMenu/BicubicSmooth=Bicubic Smoother",
    "$$$/Trimwell/ImageSizePanel/InterpolateMenu/BicubicSharp=Bicubic Sharper",
};

ZString DescribeSide(int32_t pixels) {
  return ZString::FromKey("$$$/Trimwell/SizePanel/OrigSizeFormat=^1 pixels", {ZString::FromInteger(pixels)});
}

// A field's value waits until the user leaves it. This is what its text says meanwhile.
std::optional<double> ReadTypedNumber(KVXItemRef field) {
  const std::optional<double> number = field.DefaultTextToNumber(field.GetNativeText());
  if (!number) return {};
  const KVXNumberFormat format = field.GetNumberFormat();
  return std::clamp(*number, format.minimum, format.maximum);
}

double ReadNumber(KVXItemRef field) { return ReadTypedNumber(field).value_or(field.GetFloatValue()); }
int32_t ReadSide(KVXItemRef field) { return RoundToLong(ReadNumber(field)); }

}  // namespace

ImageSizePanel::ImageSizePanel(DialogContext& context)
    : context_(context), applied_method_(context.GetDocument().GetInterpolationMethod()) {
  Item(kOriginalSizeFrame).SetText("$$$/Trimwell/SizePanel/OrigSizeLabel=Original Size");
  Item(kNewSizeFrame).SetText("$$$/Trimwell/SizePanel/OrigNewLabel=New Size");
  Item(kSizeLink).SetPictureByName(platform::WritesRightToLeft() ? "LinkIconRTL.png" : "LinkIcon.png");
  SetUpFields();
  SetUpMethods();
  SetUpSwitch(kConstrain, "ConstrainProportions",
              "$$$/Trimwell/ImageSizePanel/ToolTips/ContrainItem=Retains original image proportions");
  SetUpSwitch(kAntiAlias, "RasterizationAntiAlias",
              "$$$/Trimwell/ImageSizePanel/ToolTips/AntiAliasItem=Applies anti-aliasing to edges of the artwork");
  SetUpSwitch(kClipToArtboard, "ClipToArtboard",
              "$$$/Trimwell/ImageSizePanel/ToolTips/ClipArtboardItem=Sets the clipping boundary to the artboard rather "
              "than the smallest enclosing box or clipping box");
  Item(kApplySize).SetTipString("$$$/Trimwell/ImageSizePanel/ToolTips/ApplyItem=Resizes the image to the new settings");
  Item(kApplySize).Enable(GetSource().IsScaled());
  OnUserChange(Item(kApplySize), [this] { Apply(); });
  ShowOriginalSize();
  ShowConstraint();
  context_.AddListener(this);
  context_.settle_typed_size = [this] { return SettleTypedSize(); };
}

void ImageSizePanel::SetUpFields() {
  const auto set_up = [&](int32_t id, double least, double most, const char* tip) {
    Item(id).SetRange(least, most);
    Item(id).SetTipString(tip);
    OnNotify(Item(id), [this, id](const KVXNotifier& notifier) {
      if (notifier.kind == kKVXNotifyIntermediateChanged) {
        if (const std::optional<double> typed = ReadTypedNumber(Item(id))) FollowField(id, *typed);
      } else if (notifier.kind == kKVXNotifyUserChanged || notifier.kind == kKVXNotifyNumberOutOfBounds) {
        FollowField(id, Item(id).GetFloatValue());  // after nonsense that is the former number
      }
    });
  };
  const auto [largest, largest_percent] = GetSizeLimits(GetSource().GetSize());
  set_up(kWidth, 1, largest.width, "$$$/Trimwell/ImageSizePanel/ToolTips/NewWidthItem=New image width");
  set_up(kHeight, 1, largest.height, "$$$/Trimwell/ImageSizePanel/ToolTips/NewHeightItem=New image height");
  for (int32_t id : {kWidth, kHeight}) {
    Item(id).SetUnits(kKVXPixelUnits);
    Item(id).SetShowUnits(false);  // the label beside it does
  }
  set_up(kPercent, 0.01, largest_percent, "$$$/Trimwell/ImageSizePanel/ToolTips/NewPercentItem=Resize percentage");
  Item(kPercent).SetUnits(kKVXPercentUnits);
  Item(kPercent).SetPrecision(2);
  ShowAppliedSize();
}

void ImageSizePanel::SetUpMethods() {
  const KVXItemRef popup = Item(kResampling);
  popup.SetTipString("$$$/Trimwell/ImageSizePanel/ToolTips/InterpolateItem=Resampling method");
  for (int32_t code = 0; code < std::ssize(kMethods); ++code) AppendPopupEntry(popup, kMethods[code], code);
  SelectPopupEntry(popup, int32_t(applied_method_));
  OnUserChange(popup, [this, popup] {
    context_.GetDocument().SetInterpolationMethod(ResampleMethod(GetSelectedPopupValue(popup)));
    UpdateApplyButton();
  });
}

void ImageSizePanel::SetUpSwitch(int32_t id, const char* preference, const char* tip) {
  Item(id).SetTipString(tip);
  Item(id).SetBooleanValue(GetGlobalProperties().GetInteger(preference, 0) != 0);
  OnUserChange(Item(id), [this, id, preference] {
    GetGlobalProperties().SetInteger(preference, Item(id).GetBooleanValue());
    id == kConstrain ? ConstraintChanged() : Item(kApplySize).Enable();
  });
}

void ImageSizePanel::ShowItems(bool visible) {
  context_.ShowItems(kPageItems, visible);
  ShowConstraint();
}

void ImageSizePanel::ListenToMessage(MessageId message, void*) {
  if (message == DialogContext::kImageLoadedMessage) {
    applied_method_ = context_.GetDocument().GetInterpolationMethod();
    ShowOriginalSize();
    ShowPercent();
  }
  if (message == DialogContext::kImageLoadFailedMessage) UpdateApplyButton();
}

// The field that the user is in is never written.
void ImageSizePanel::FollowField(int32_t id, double number) {
  const ImageSize original = GetSource().GetSize();
  const bool keeps_proportions = Item(kConstrain).GetBooleanValue();
  const int32_t side = RoundToLong(number);
  if (id == kPercent || keeps_proportions) {
    const ImageSize size = id == kPercent ? SizeForPercent(original, number)
                           : id == kWidth ? SizeForWidth(original, side)
                                          : SizeForHeight(original, side);
    if (id != kWidth) Item(kWidth).SetIntValue(size.width);
    if (id != kHeight) Item(kHeight).SetIntValue(size.height);
  }
  if (id != kPercent) ShowPercent();
  UpdateApplyButton();
}

void ImageSizePanel::ConstraintChanged() {
  ShowConstraint();
  FollowField(kWidth, GetWantedSize().width);
}

bool ImageSizePanel::Apply() {
  const ImageSize size = GetWantedSize();
  if (ConfirmLargeImage(size.width, size.height)) return false;
  // What is recorded for other pictures is the percentage that was typed, not what its rounded sides come to. The field
  // shows the latter as soon as the picture has its size.
  const bool has_size = size == GetSource().GetScaledSize();
  const double percent = has_size ? GetSource().GetScale().width : ReadNumber(Item(kPercent));
  if (SizeForPercent(GetSource().GetSize(), percent) == size)
    GetSource().SetScale({percent, percent});
  else
    GetSource().SetScaledSize(size);
  context_.RequestImageReload();
  Item(kApplySize).Disable();
  return true;
}

bool ImageSizePanel::SettleTypedSize() {
  const ImageSize size = GetWantedSize();
  if (size == GetSource().GetScaledSize()) return true;
  const SizeAnswer answer = AskToApplySize(size.width, size.height);
  if (answer != SizeAnswer::kDontApply) return answer == SizeAnswer::kApply && Apply();
  ShowAppliedSize();  // or the next step would ask again
  UpdateApplyButton();
  return true;
}

void ImageSizePanel::ShowAppliedSize() {
  Item(kWidth).SetIntValue(GetSource().GetScaledSize().width);
  Item(kHeight).SetIntValue(GetSource().GetScaledSize().height);
  ShowPercent();
}

void ImageSizePanel::ShowOriginalSize() {
  Item(kOriginalWidth).SetText(DescribeSide(GetSource().GetSize().width));
  Item(kOriginalHeight).SetText(DescribeSide(GetSource().GetSize().height));
}

void ImageSizePanel::ShowPercent() {
  Item(kPercent).SetFloatValue(PercentOfWidth(GetSource().GetSize(), GetWantedSize().width));
}

void ImageSizePanel::ShowConstraint() {
  const KVXItemRef box = Item(kConstrain);
  Item(kPercent).Enable(box.GetBooleanValue());
  Item(kSizeLink).Show(box.GetBooleanValue() && box.IsVisible());
}

void ImageSizePanel::UpdateApplyButton() {
  const bool has_other_method = context_.GetDocument().GetInterpolationMethod() != applied_method_;
  Item(kApplySize)
      .Enable(IsWorthApplying(GetSource().GetSize(), GetSource().GetScaledSize(), GetWantedSize(), has_other_method));
}

KVXItemRef ImageSizePanel::Item(int32_t id) const { return context_.Item(id); }
ImageSource& ImageSizePanel::GetSource() const { return context_.GetDocument().GetImageSource(); }
ImageSize ImageSizePanel::GetWantedSize() const { return {ReadSide(Item(kWidth)), ReadSide(Item(kHeight))}; }
