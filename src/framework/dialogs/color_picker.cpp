/*
 * Shows the dialog manager's colour dialog and keeps its custom colours between uses. PickColour
 * guards against a nested choice and asks the current handler. The handler here loads the custom
 * colours from the global properties, runs the dialog on copies, and stores colours and result
 * only once the user has accepted.
 */
#include "framework/dialogs/color_picker.h"

#include <array>

#include "foundation/value_restorer.h"
#include "framework/core/properties/property_scope.h"
#include "framework/dialogs/kvx_suites.h"
#include "framework/dialogs/kvx_values.h"
#include "framework/dialogs/modal_state.h"

namespace {

using CustomColors = std::array<KVXColor, kKVXCustomColorCount>;

// Preferences hold a custom colour as 0x02BBGGRR.
constexpr int32_t kStoredColorMark = 0x02000000;
constexpr int32_t kStoredWhite = kStoredColorMark | 0xFFFFFF;

Atom CustomColorKey(int index) { return Atom("Custom_Color_" + std::to_string(index)); }

CustomColors LoadCustomColors() {
  CustomColors colors;
  for (int index = 0; index < kKVXCustomColorCount; ++index) {
    const Value stored = GetGlobalProperties().GetValue(CustomColorKey(index));
    // A missing entry, or one that is not a whole number, reads as white.
    const int32_t number = stored.GetType() == ValueType::kLong ? stored.GetLong() : kStoredWhite;
    // Red is in the lowest byte: 0x020000FF is pure red. The casts to uint8_t also drop the mark
    // in the top byte.
    colors[index] = {uint8_t(number), uint8_t(number >> 8), uint8_t(number >> 16)};
  }
  return colors;
}

void StoreCustomColors(const CustomColors& colors) {
  for (int index = 0; index < kKVXCustomColorCount; ++index) {
    const auto [red, green, blue] = colors[index];
    GetGlobalProperties().SetInteger(CustomColorKey(index), kStoredColorMark | blue << 16 | green << 8 | red);
  }
}

}  // namespace

bool STrellisColorPickerHandler::ChooseColor(const ZString& prompt, const RGBColor& initial, RGBColor& chosen) {
  KVXColor color = ToKVX(initial);
  CustomColors custom = LoadCustomColors();
  // Lasts until the function returns, and so covers the whole time the dialog is open.
  const StModalState modal(/*platform_dialog=*/true);
  if (!KVXBasic().ChooseColor(prompt.ToNativeString().c_str(), &color, custom.data())) return false;
  chosen = FromKVX(color);
  StoreCustomColors(custom);
  return true;
}

void RegisterTrellisColorPicker() {
  RegisterDefaultColorPicker(
      []() -> std::unique_ptr<SColorPickerHandler> { return std::make_unique<STrellisColorPickerHandler>(); });
}

bool PickColour(const NanoTrellis::UnicodeString& prompt, const RGBColor& initial, RGBColor& chosen) {
  static bool picking = false;
  if (picking) return false;
  // Restores the flag on every way out, an exception included; otherwise later choices would all
  // be refused.
  const StValueRestorer now_picking(picking, true);
  return ThrowIfNull(GetColorPickerHandler())->ChooseColor(ZString(prompt), initial, chosen);
}
