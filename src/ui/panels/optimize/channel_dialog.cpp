#include "ui/panels/optimize/channel_dialog.h"

#include "document/image_document.h"
#include "foundation/regions/rect_fitting.h"
#include "foundation/text/text_editing.h"
#include "framework/core/delayed_preview.h"
#include "framework/dialogs/building/standard_classes.h"
#include "framework/dialogs/input_state.h"
#include "framework/dialogs/modal_dialog_handler.h"
#include "framework/dialogs/pictures/kvx_image.h"
#include "framework/widgets/double_thumb_slider.h"
#include "imaging/core/image/image.h"
#include "optimise/targets/sources/zone_channel.h"
#include "ui/context/dialog_context.h"
#include "ui/panels/optimize/ratio_link.h"
#include "ui/panels/optimize/zoned_captions.h"
#include "ui/panels/optimized_view_scope.h"

namespace {

// In the order of Zone.
constexpr const char* kLayouts[] = {"SetJPEGQualityChannelDialog.lom", "SetWeightingChannelDialog.lom",
                                    "SetDitherChannelDialog.lom", "SetLossyChannelDialog.lom"};

// What the layouts bind their items to.
constexpr char kSetting[] = "settingValue";    // where the channel is white
constexpr char kAdjusted[] = "adjustedValue";  // where it is black
constexpr char kRatio[] = "ratio";
constexpr char kEmphasizeText[] = "emphasizeText";
constexpr char kEmphasizeVectors[] = "emphasizeVectors";
constexpr char kPreview[] = "preview";
constexpr char kEnableValues[] = "enableValues";

constexpr char kPreviewPreference[] = "OptimizationChannels/Preview";

constexpr int32_t kChannelPopup = 22302;  // also its message
constexpr int32_t kMinimumField = FourCC("min "), kMaximumField = FourCC("max "), kThumbnail = FourCC("thmb");
constexpr int32_t kPreviewDelay = 1000;

KVXIcon MakeThumbnail(const Tamarind::Channel& channel, const GRect& room) {
  const GRect bounds = ScaleToFit(channel.GetBounds(), room, false);
  const Tamarind::Channel small = ResampleChannel(channel, channel.GetBounds(), bounds, ResampleMethod::kBilinear);
  const KVXImage picture(bounds.Width(), bounds.Height(), false);
  for (int32_t y = 0; y < bounds.Height(); ++y)
    for (int32_t x = 0; NativeQuad & pixel : picture.GetRow(y)) {
      const uint8_t grey = small.GetPixel({x++, y});
      pixel = {grey, grey, grey, 255};
    }
  return KVXIcon(picture, 1);
}

class CSetOptimizationChannelDialog : public LDialogBox, private DelayedPreview {
 public:
  using LDialogBox::LDialogBox;

  void Start(CImageDocument& document, Zone zone, int32_t channel_id) {
    document_ = &document;
    zone_ = zone;
    settings_before_ = document.GetOptimizationSettings();
    selection_before_ = document.GetSelectionTargetSettings();
    FillChannelPopup();
    SelectPopupEntry(Item(kChannelPopup), channel_id);
    LimitAdjustedField();
    ShowChoice();
    GetItemByID(kChannelPopup).AddListener(this);
    for (Atom key : {kSetting, kRatio, kPreview, kEmphasizeText, kEmphasizeVectors})
      scope_.AddPropertyListener(key, this);
  }

  ZonedInfo GetChoice() const {
    const KVXItemRef popup = Item(kChannelPopup);
    return {.channel_id = HasSelectedPopupEntry(popup) ? GetSelectedPopupValue(popup) : ZonedInfo::kNoChannel,
            .floor = scope_.GetInteger(kRatio, 0),
            .emphasize_text = scope_.GetBoolean(kEmphasizeText),
            .emphasize_vectors = scope_.GetBoolean(kEmphasizeVectors)};
  }

 private:
  void ListenToMessage(MessageId message, void* parameter) override {
    if (message == PropertyChangedMessage()) return PropertyChanged(ChangedProperty(parameter));
    if (message != MessageId(kChannelPopup)) return LDialogBox::ListenToMessage(message, parameter);
    ShowChoice();
    Schedule(kPreviewDelay);
  }

  void PropertyChanged(Atom key) {
    if (key == Atom(kPreview)) return SwitchPreview();
    if (key == Atom(kSetting)) LimitAdjustedField();
    if (key == Atom(kEmphasizeText) || key == Atom(kEmphasizeVectors)) ShowChoice();
    Schedule(kPreviewDelay);
  }

  void SwitchPreview() {
    if (scope_.GetBoolean(kPreview)) return Schedule(0);
    Cancel();
    document_->SetOptimizationSettings(settings_before_);
  }

  void Fire() override {
    if (!scope_.GetBoolean(kPreview)) return;
    CMixedOptimizationSettings mixed(selection_before_);
    ChangeZone(zone_, scope_.GetInteger(kSetting, 0), GetChoice(), mixed);
    document_->SetTargetSettingsMap(mixed.GetEntries());
  }

  void FillChannelPopup() {
    const KVXItemList popup = Item(kChannelPopup);
    ClearListEntries(popup);
    popup.Append("$$$/Dialog/None=None", ZonedInfo::kNoChannel, ZonedInfo::kNoChannel).Select();
    if (GetImage().GetChannelCount() > 0) AppendPopupSeparator(popup);
    for (int32_t index = 0; index < GetImage().GetChannelCount(); ++index) {
      const CImageChannelInfo& channel = GetImage().GetChannelInfo(index);
      popup.Append(EscapeAmpersands(channel.name.UTF16()), channel.id, channel.id);
    }
  }

  void LimitAdjustedField() {
    const int32_t setting = scope_.GetInteger(kSetting, 0);
    if (zone_ == Zone::kLossiness)
      Item(kMaximumField).SetMinIntValue(setting);
    else if (zone_ != Zone::kHistogramWeight)
      Item(kMinimumField).SetMaxIntValue(setting);
  }

  void ShowChoice() {
    scope_.SetInteger(kEnableValues, GetChoice().IsActive());
    try {
      UpdateThumbnail();
    } catch (const NanoTrellis::BaseException&) {  // the choice is good without its picture
    }
  }

  void UpdateThumbnail() {
    ZonedInfo whole_range = GetChoice();
    whole_range.floor = 0;
    const auto spread = zone_ == Zone::kDither ? std::optional(0) : std::nullopt;
    const std::optional<Tamarind::Channel> channel = MakeZoneChannel(whole_range, zone_, GetImage(), spread);
    const KVXItemRef thumbnail = Item(kThumbnail);
    thumbnail.SetPicture(channel ? MakeThumbnail(*channel, thumbnail.GetLocalRect()) : KVXIcon());
    thumbnail.Show(channel.has_value());
  }

  const CImage& GetImage() const { return document_->GetDocData().GetImage(); }

  PropertyScope& scope_ = GetDefaultProperties();
  CImageDocument* document_ = nullptr;
  Zone zone_ = Zone::kDither;
  COptimizationSettings settings_before_;
  TargetSettingsMap selection_before_;
};

}  // namespace

bool RunOptimizationChannelDialog(DialogContext& context, Zone zone, ZonedSettings& zones, int32_t& setting) {
  RegisterDialogClass<CSetOptimizationChannelDialog>("CSetOptimizationChannelDialog");
  RegisterItemClass<DoubleThumbSlider>(DoubleThumbSlider::kClassName);

  PropertyScope scope("settings");
  const StDefaultPropertyScope while_it_runs(scope);
  scope.SetInteger(kSetting, setting);
  scope.SetInteger(kAdjusted, 0);
  scope.SetInteger(kRatio, zones[zone].floor);
  scope.SetInteger(kEmphasizeText, zones[zone].emphasize_text);
  scope.SetInteger(kEmphasizeVectors, zones[zone].emphasize_vectors);
  scope.SetInteger(kEnableValues, zones[zone].IsActive());
  scope.SetInteger(kPreview, GetGlobalProperties().GetBoolean(kPreviewPreference, true));
  const StSetupImageWindowForOptimizedPreview view(*context.image_controller, kPreview);

  StKVXDialogHandler handler(kLayouts[size_t(zone)]);
  auto& dialog = dynamic_cast<CSetOptimizationChannelDialog&>(handler.GetDialog());
  // The dialog listens first: a field's limit must have moved before its value follows the setting.
  dialog.Start(context.GetDocument(), zone, zones[zone].channel_id);
  const RatioPropertyAdapter link(scope, {kRatio, kAdjusted, kSetting}, zone == Zone::kLossiness, 100, IsAltKeyDown);
  if (handler.DoDialog() != msg_OK) return false;

  GetGlobalProperties().SetInteger(kPreviewPreference, scope.GetBoolean(kPreview));
  zones[zone] = dialog.GetChoice();
  setting = scope.GetInteger(kSetting, setting);
  return true;
}
