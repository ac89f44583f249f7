#include "ui/color_table/color_popup.h"

#include <algorithm>

#include "foundation/regions/rect_fitting.h"
#include "framework/dialogs/color_picker.h"
#include "framework/widgets/icon_popup.h"
#include "framework/widgets/visual_styles.h"

std::vector<ColorPopupEntry> ListColorPopupEntries(const ColorPopupOptions& options) {
  std::vector<ColorPopupEntry> entries;
  const auto add = [&](bool wanted, std::initializer_list<ColorPopupEntry> more) {
    if (wanted) entries.insert(entries.end(), more);
  };
  add(options.offer_none, {{kColorChoiceNone, "$$$/ColorPopupMenu/ColorNone=None"}, {kColorChoiceSeparator}});
  add(options.offer_matte, {{kColorChoiceMatte, "$$$/ColorPopupMenu/MatteLabel=Matte"}, {kColorChoiceSeparator}});
  add(true, {{kColorChoiceEyedropper, "$$$/ColorPopupMenu/ColorEyedropperColor=Eyedropper Color"}});
  add(options.offer_editor_colors,
      {{kColorChoiceForeground, "$$$/ColorPopupMenu/ColorForegroundColor=Foreground Color"},
       {kColorChoiceBackground, "$$$/ColorPopupMenu/ColorBackgroundColor=Background Color"}});
  add(true, {{kColorChoiceWhite, "$$$/ColorPopupMenu/ColorWhite=White"},
             {kColorChoiceBlack, "$$$/ColorPopupMenu/ColorBlack=Black"},
             {kColorChoiceSeparator},
             {kColorChoiceOther, "$$$/ColorPopupMenu/ColorOther=Other..."}});
  return entries;
}

std::optional<int32_t> GetColorPopupValue(ColorChoice choice, const ColorPopupOptions& options) {
  switch (choice) {
    case kColorChoiceNone:
    case kColorChoiceMatte:
      return choice;
    case kColorChoiceWhite:
      return 0xFFFFFF;
    case kColorChoiceBlack:
      return 0;
    case kColorChoiceForeground:
      return ColorWithoutAlpha(options.foreground);
    case kColorChoiceBackground:
      return ColorWithoutAlpha(options.background);
    case kColorChoiceEyedropper:
      return ColorWithoutAlpha(options.get_eyedropper_color());
    default:
      return std::nullopt;
  }
}

// White and black have their names also where the editor's colours or the eyedropper's are the same.
ColorChoice FindColorChoice(int32_t value, const ColorPopupOptions& options) {
  std::vector<ColorPopupEntry> entries = ListColorPopupEntries(options);
  std::stable_partition(entries.begin(), entries.end(), [](const ColorPopupEntry& entry) {
    return entry.choice == kColorChoiceWhite || entry.choice == kColorChoiceBlack;
  });
  const auto found = std::ranges::find_if(
      entries, [&](const ColorPopupEntry& entry) { return GetColorPopupValue(entry.choice, options) == value; });
  return found != entries.end() ? found->choice : kColorChoiceOther;
}

class KVXColorPopupButton : public Trellis::BaseKVXItem {
 public:
  KVXColorPopupButton(KVXItemRef item, ColorPopupPair& owner) : BaseKVXItem(item), owner_(owner) {}

 private:
  void Draw(KVXDrawer& drawer) override {
    const GRect inside = InsetRect(GetLocalRect(), 2);
    if (IsThemed()) {
      StThemeData(kKVXThemedEditFrame)
          .DrawBackground(drawer, IsEnabled() ? kKVXStateNormal : kKVXStateDisabled, GetLocalRect());
    } else {
      drawer.DrawBevelRect(GetLocalRect());
      drawer.SetStandardColor(IsEnabled() ? kKVXColorField : kKVXColorWindow);
      drawer.FillRect(inside);
    }
    if (!IsEnabled()) return;

    if (const char* label = GetLabel()) {
      drawer.SetStandardColor(kKVXColorText);
      drawer.SetFont(kKVXPaletteFont);
      return drawer.DrawTextInRect(label, inside, kKVXCenterJustify);
    }
    drawer.SetStandardColor(kKVXColorLine);  // without it white would look like an empty field
    drawer.FrameRect(InsetRect(inside, 2));
    drawer.SetColor(MakeOpaqueColor(GetIntValue()));
    drawer.FillRect(InsetRect(inside, 3));
  }

  const char* GetLabel() const {
    if (!IsKnown()) return "$$$/ColorPopup/UnknownLabel=--";
    if (GetIntValue() == kColorChoiceNone) return "$$$/ColorPopup/NoneLabel=None";
    return GetIntValue() == kColorChoiceMatte ? "$$$/ColorPopup/MatteLabel=Matte" : nullptr;
  }

  // The release stays unused, or it would count as a change.
  bool Track(const KVXTracker& tracker) override {
    return tracker.action == kKVXActionPress && owner_.ChooseOtherColor();
  }

  ColorPopupPair& owner_;
};

class KVXColorPopupMenu : public KVXIconPopup {
 public:
  KVXColorPopupMenu(KVXItemRef item, KVXItemRef swatch, ColorPopupPair& owner, const ColorPopupOptions& options)
      : KVXIconPopup(item), swatch_(swatch), owner_(owner), options_(options) {
    for (const ColorPopupEntry& entry : ListColorPopupEntries(options_))
      entry.text ? void(AppendMenuItem(entry.text, entry.choice)) : AppendSeparator();
  }

 private:
  bool Track(const KVXTracker& tracker) override {
    const ColorChoice current =
        swatch_.IsKnown() ? FindColorChoice(swatch_.GetIntValue(), options_) : kColorChoiceSeparator;
    for (const ColorPopupEntry& entry : ListColorPopupEntries(options_))
      if (entry.text) CheckPopupEntry(GetMenu(), entry.choice, entry.choice == current);
    return KVXIconPopup::Track(tracker);
  }

  void Notify(const KVXNotifier& notifier) override {
    if (notifier.kind == kKVXNotifyUserChanged) owner_.Choose(ColorChoice(GetIntValue()));
  }

  const KVXItemRef swatch_;
  ColorPopupPair& owner_;
  const ColorPopupOptions options_;
};

ColorPopupPair::ColorPopupPair(KVXItemRef button_item, KVXItemRef menu_item, const ColorPopupOptions& options)
    : button_item_(button_item), menu_item_(menu_item), options_(options) {}

ColorPopupPair::~ColorPopupPair() = default;

bool ColorPopupPair::CreateItems() {
  button_ = std::make_unique<KVXColorPopupButton>(button_item_, *this);
  menu_ = std::make_unique<KVXColorPopupMenu>(menu_item_, button_item_, *this, options_);
  menu_->Enable();
  return false;
}

void ColorPopupPair::ShowValue(int32_t value) {
  button_->SetIntValue(value);
  button_->Invalidate();
}

void ColorPopupPair::SetColorValue(int32_t value) {
  ShowValue(value);
  button_->SendNotify(kKVXNotifyUserChanged);
}

bool ColorPopupPair::ChooseOtherColor() {
  const auto life = button_->WatchLife();
  RGBColor color(MakeOpaqueColor(button_->GetIntValue()));
  if (!PickColour(NanoTrellis::LocalizeStringKey("$$$/ColorPopup/Prompt=Choose a color:"), color, color) ||
      life.expired())
    return false;
  SetColorValue(int32_t(color.ToPacked()));
  return true;
}

void ColorPopupPair::Choose(ColorChoice choice) {
  const std::optional<int32_t> value = GetColorPopupValue(choice, options_);
  if (!value) return void(ChooseOtherColor());
  if (!button_->IsKnown() || button_->GetIntValue() != *value) SetColorValue(*value);
}
