#pragma once

#include <cstdint>
#include <functional>
#include <memory>
#include <optional>
#include <vector>

#include "foundation/values/native_quad.h"
#include "framework/dialogs/item_ref.h"
#include "ui/panes/tools/eyedropper_color.h"

// What a colour popup can stand for beside a colour, which is 0xRRGGBB. Only the first two are ever its value.
enum ColorChoice : int32_t {
  kColorChoiceSeparator = -1,
  kColorChoiceNone = 1 << 24,
  kColorChoiceMatte = 2 << 24,
  kColorChoiceEyedropper = 3 << 24,
  kColorChoiceWhite = 4 << 24,
  kColorChoiceBlack = 5 << 24,
  kColorChoiceForeground = 6 << 24,
  kColorChoiceBackground = 7 << 24,
  kColorChoiceOther = 16 << 24,
};

constexpr NativeQuad MakeOpaqueColor(int32_t value) { return NativeQuad::FromNumber(uint32_t(value) | 0xFF000000); }
constexpr int32_t ColorWithoutAlpha(NativeQuad color) { return int32_t(color.ToNumber() & 0xFFFFFF); }

struct ColorPopupOptions {
  bool offer_none = false;
  bool offer_matte = false;
  bool offer_editor_colors = false;  // the next two
  NativeQuad foreground = MakeOpaqueColor(0xFFFFFF);
  NativeQuad background = MakeOpaqueColor(0xFFFFFF);
  std::function<NativeQuad()> get_eyedropper_color = GetEyedropperColor;
};

struct ColorPopupEntry {
  ColorChoice choice;
  const char* text = nullptr;
};
std::vector<ColorPopupEntry> ListColorPopupEntries(const ColorPopupOptions& options);

// The value that an entry gives; none for one that asks for a colour. And the entry that stands for a value.
std::optional<int32_t> GetColorPopupValue(ColorChoice choice, const ColorPopupOptions& options);
ColorChoice FindColorChoice(int32_t value, const ColorPopupOptions& options);

class KVXColorPopupButton;
class KVXColorPopupMenu;

// Makes one control of a user item and a menu item: a swatch that opens the colour picker, and ready colours beside it.
// The value is the swatch's integer, and the swatch sends UserChanged for both. Deleting the pair destroys its items.
//
//   ColorPopupPair matte(swatch, arrow, {.offer_none = true});
//   matte.CreateItems();
//   OnUserChange(swatch, [&] { Store(swatch.GetIntValue()); });
class ColorPopupPair {
 public:
  ColorPopupPair(KVXItemRef button_item, KVXItemRef menu_item, const ColorPopupOptions& options);
  ~ColorPopupPair();

  bool CreateItems();  // false when all is well

  NativeQuad GetPairForegroundColor() const { return options_.foreground; }
  NativeQuad GetPairBackgroundColor() const { return options_.background; }

  void ShowValue(int32_t value);      // tells nobody
  void SetColorValue(int32_t value);  // as the user does; the pair may be gone afterwards
  bool ChooseOtherColor();            // true when the user picked one
  void Choose(ColorChoice choice);

 private:
  const KVXItemRef button_item_;
  const KVXItemRef menu_item_;
  const ColorPopupOptions options_;
  std::unique_ptr<KVXColorPopupButton> button_;
  std::unique_ptr<KVXColorPopupMenu> menu_;
};
