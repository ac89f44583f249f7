#include "ui/panels/optimize/number_fields.h"

#include "foundation/text/languages.h"
#include "framework/dialogs/popup_list.h"

namespace {

std::string GetAutoText() { return KVXText("$$$/OptimizePalette/Auto=Auto").UTF8(); }

}  // namespace

ColorCountField::ColorCountField(KVXItemRef item) : BaseKVXItem(item) {
  SetRange(2, kAutoColors);
  for (int count = 2; count <= ColorTable::kMaxCount; count *= 2) {
    const std::string text = std::to_string(count);
    AppendPopupEntry(*this, ZString::FromKey("$$$/OptimizePalette/" + text + "=" + text), 0);
  }
}

void ColorCountField::ShowCount(const ColorCountDisplay& display) {
  is_auto_ = display.count == kAutoColors;
  SetMaxIntValue(display.maximum);
  display.count ? SetIntValue(*display.count) : SetUnknown();
}

std::optional<double> ColorCountField::TextToNumber(const std::string& text) {
  const std::optional<double> number = text == GetAutoText() ? GetMaxIntValue() : DefaultTextToNumber(text);
  if (number) is_auto_ = text == GetAutoText();
  return number;
}

std::optional<std::string> ColorCountField::NumberToText(double number) {
  return IsAuto(number) ? GetAutoText() : DefaultNumberToText(number);
}

std::string BlurValueToText(double hundredths) {
  constexpr double kFloatError = 0.0005;  // the setting has 32 bits: 1.15 comes as 114.999997
  const int whole = int(hundredths + kFloatError);
  return std::to_string(whole / 100) + GetNumberFormatInfo().decimal_point + char('0' + whole / 10 % 10) +
         char('0' + whole % 10);
}

BlurField::BlurField(KVXItemRef item) : BaseKVXItem(item) {
  SetRange(0, 200);
  SetSmallIncrement(10);
  SetLargeIncrement(50);
}

std::optional<double> BlurField::TextToNumber(const std::string& text) {
  const std::optional<double> pixels = DefaultTextToNumber(text);
  return pixels ? std::optional(*pixels * 100) : std::nullopt;
}
