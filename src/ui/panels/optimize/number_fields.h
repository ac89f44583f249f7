// The two fields of the optimise panel whose text isn't simply their number.
#pragma once

#include "framework/widgets/custom_item.h"
#include "ui/panels/optimize/optimize_rules.h"

// The number of colours, or "Auto", which lies at the top of its range.
class ColorCountField : public Trellis::BaseKVXItem {
 public:
  explicit ColorCountField(KVXItemRef item);

  void ShowCount(const ColorCountDisplay& display);
  int32_t GetCount() const { return IsAuto(GetFloatValue()) ? kAutoColors : GetIntValue(); }

 private:
  std::optional<double> TextToNumber(const std::string& text) override;
  std::optional<std::string> NumberToText(double number) override;
  bool IsAuto(double number) const { return number == kAutoColors || (is_auto_ && number == GetMaxIntValue()); }

  bool is_auto_ = false;  // a custom palette ends the range below kAutoColors
};

std::string BlurValueToText(double hundredths);  // two decimals, cut

// Holds hundredths of a pixel, and reads and writes pixels.
class BlurField : public Trellis::BaseKVXItem {
 public:
  explicit BlurField(KVXItemRef item);

 private:
  std::optional<double> TextToNumber(const std::string& text) override;
  std::optional<std::string> NumberToText(double number) override { return BlurValueToText(number); }
};
