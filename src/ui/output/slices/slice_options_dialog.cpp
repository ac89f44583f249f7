#include "ui/output/slices/slice_options_dialog.h"

#include <optional>

#include "document/image_document.h"
#include "framework/dialogs/building/standard_classes.h"
#include "framework/dialogs/modal_dialog_handler.h"
#include "framework/widgets/custom_item.h"
#include "ui/color_table/color_popup.h"
#include "ui/output/slices/slice_options.h"

namespace {

constexpr int32_t kColorButton = 22003, kColorMenu = 22005;
constexpr int32_t kFirstImageItem = 22101, kLastImageItem = 22110;
constexpr int32_t kFirstTextItem = 22201, kLastTextItem = 22208;

// Works on the properties of a SliceOptions, which are the default ones. Its layout binds all items but the colour.
class SliceOptionsDialog : public LDialogBox {
 public:
  using LDialogBox::LDialogBox;

 private:
  void FinishCreate() override {
    ShowItemsOfType();
    properties_.AddPropertyListener("type", this);
    properties_.AddPropertyListener("sliceTypeKnown", this);
    SetUpColor();
    LDialogBox::FinishCreate();
  }

  void ListenToMessage(MessageId message, void* parameter) override {
    if (message == PropertyChangedMessage()) ShowItemsOfType();
    LDialogBox::ListenToMessage(message, parameter);
  }

  void ShowItemsOfType() {
    const auto show = [&](int32_t first, int32_t last, ESliceType type) {
      const bool shown = properties_.GetBoolean("sliceTypeKnown") && properties_.GetInteger("type", 0) == int32_t(type);
      for (int32_t id = first; id <= last; ++id) Item(id).Show(shown);
    };
    show(kFirstImageItem, kLastImageItem, ESliceType::kImage);
    show(kFirstTextItem, kLastTextItem, ESliceType::kNoImage);
  }

  void SetUpColor() {
    color_.emplace(Item(kColorButton), Item(kColorMenu), ColorPopupOptions{.offer_none = true, .offer_matte = true});
    NanoTrellis::Require(!color_->CreateItems());
    const auto type = ESliceBGColorType(properties_.GetInteger("BGColorType", 0));
    const auto color = NativeQuad::FromNumber(uint32_t(properties_.GetInteger("BGColorRGB", 0)));
    color_->ShowValue(type == ESliceBGColorType::kNone    ? kColorChoiceNone
                      : type == ESliceBGColorType::kMatte ? kColorChoiceMatte
                                                          : ColorWithoutAlpha(color));
    Item(kColorButton).SetKnown(properties_.GetBoolean("sliceBGColorKnown"));
    OnUserChange(Item(kColorButton), [this] { StoreColor(Item(kColorButton).GetIntValue()); });
  }

  void StoreColor(int32_t choice) {
    const ESliceBGColorType type = choice == kColorChoiceNone    ? ESliceBGColorType::kNone
                                   : choice == kColorChoiceMatte ? ESliceBGColorType::kMatte
                                                                 : ESliceBGColorType::kColor;
    properties_.SetInteger("BGColorType", int32_t(type));
    if (type == ESliceBGColorType::kColor)
      properties_.SetInteger("BGColorRGB", int32_t(MakeOpaqueColor(choice).ToNumber()));
  }

  PropertyScope& properties_ = GetDefaultProperties();
  std::optional<ColorPopupPair> color_;
};

bool RunDialog(PropertyScope& properties) {
  RegisterDialogClass<SliceOptionsDialog>("SliceOptionsDialog");
  const StDefaultPropertyScope while_it_runs(properties);
  return StKVXDialogHandler("SliceDialog.lom").DoDialog() == msg_OK;
}

}  // namespace

bool EditSliceOptions(CImageDocument& document) {
  if (document.GetSelectedSlices().empty()) return false;
  SliceOptions options(document.GetDocData());
  if (!RunDialog(options.GetProperties())) return false;
  Vireo::SliceList slices = document.GetSliceLists();
  const std::vector<SliceID> selection = options.WriteBack(slices);
  document.SetSliceLists(slices);
  document.SetSelectedSlices(selection);
  return true;
}
