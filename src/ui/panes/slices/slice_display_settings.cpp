#include "ui/panes/slices/slice_display_settings.h"

#include <algorithm>

#include "foundation/exceptions.h"
#include "framework/core/properties/property_values.h"
#include "ui/panes/slices/line_colors.h"

namespace {

constexpr char kLinesOnlyKey[] = "ShowSliceLinesOnly";
constexpr char kLineColorKey[] = "SliceLineColor";
constexpr char kUserScreenKey[] = "UserSliceScreen";
constexpr char kAutoScreenKey[] = "AutoSliceScreen";
constexpr char kBadgeSizeKey[] = "SliceInfoSize";
constexpr char kBadgeOpacityKey[] = "SliceInfoOpacity";
constexpr const char* kKeys[] = {kLinesOnlyKey,  kLineColorKey, kUserScreenKey,
                                 kAutoScreenKey, kBadgeSizeKey, kBadgeOpacityKey};

uint8_t PercentToByte(int32_t percent) { return uint8_t(std::clamp(percent, 0, 100) * 255 / 100); }

int32_t ReadNumber(Atom key, int32_t missing) {
  try {
    return GetGlobalProperties().GetInteger(key, missing);
  } catch (const NanoTrellis::AssertionFailedException&) {
    return missing;
  }
}

NativeQuad ReadLineColor() {
  NativeQuad color = CLineColors::GetColor(0);
  try {
    GetPixelProperty(GetGlobalProperties(), kLineColorKey, color);
  } catch (const NanoTrellis::AssertionFailedException&) {
  }
  color.alpha = 255;
  return color;
}

}  // namespace

ScreenTable MakeScreenTable(int32_t percent) {
  const int white = PercentToByte(percent);
  ScreenTable table;
  for (int value = 0; value < 256; ++value) table[size_t(value)] = uint8_t(value * (255 - white) / 255 + white);
  return table;
}

CSliceDisplaySettings& CSliceDisplaySettings::Instance() {
  static CSliceDisplaySettings settings;
  return settings;
}

std::span<const char* const> CSliceDisplaySettings::GetPreferenceKeys() { return kKeys; }

CSliceDisplaySettings::CSliceDisplaySettings() { Reload(); }

void CSliceDisplaySettings::Reload() {
  for (const char* key : kKeys) {
    Read(key);
    GetGlobalProperties().AddPropertyListener(key, this);
  }
}

void CSliceDisplaySettings::SetLineColor(NativeQuad color) {
  SetPixelProperty(GetGlobalProperties(), kLineColorKey, color);
  Read(kLineColorKey);
}

void CSliceDisplaySettings::ListenToMessage(MessageId message, void* parameter) {
  if (message == PropertyChangedMessage()) Read(ChangedProperty(parameter));
}

void CSliceDisplaySettings::Read(Atom key) {
  if (key == kLinesOnlyKey) {
    lines_only_ = ReadNumber(key, 0) != 0;
  } else if (key == kLineColorKey) {
    line_color_ = ReadLineColor();
    contrast_color_ = CLineColors::GetContrastColor(CLineColors::FindColor(line_color_, false));
  } else if (key == kUserScreenKey) {
    user_screen_ = MakeScreenTable(ReadNumber(key, 20));
  } else if (key == kAutoScreenKey) {
    auto_screen_ = MakeScreenTable(ReadNumber(key, 40));
  } else if (key == kBadgeSizeKey) {
    const int32_t size = ReadNumber(key, 1);
    badge_size_ = size == 0 ? BadgeSize::kNone : size == 2 ? BadgeSize::kLarge : BadgeSize::kSmall;
  } else if (key == kBadgeOpacityKey) {
    badge_opacity_ = PercentToByte(ReadNumber(key, 100));
  }
}

bool AreSlicesShown() { return ReadNumber(kShowSlicesKey, 0) != 0; }
bool AreAutoSlicesShown() { return ReadNumber(kShowAutoSlicesKey, 1) != 0; }
