/*
 * Turns numbers, fractions and byte counts into texts for display. Rounding to significant digits
 * is done by one helper, which precision, percentages and byte sizes share. Percentages and sizes
 * then go as ^1 into a template looked up by key. The size functions test the largest unit first
 * and take the first one that the count reaches.
 */
#include "framework/core/texts/number_texts.h"

#include <algorithm>
#include <cmath>
#include <string>

namespace {

constexpr uint64_t kKilobyte = 1 << 10;
constexpr uint64_t kMegabyte = 1 << 20;
constexpr uint64_t kGigabyte = 1 << 30;

// Never with an exponent, which few people read. Digits before the point that aren't significant are rounded from the
// whole part alone.
ZString FormatSignificant(double value, int digits, const NumberFormatInfo& info) {
  const double magnitude = std::abs(value);
  const auto whole = int64_t(magnitude);
  // A whole part of 0 counts as no digits, so 0.5 with 2 digits gets two decimals.
  const int whole_digits = whole == 0 ? 0 : int(std::to_string(whole).size());
  if (whole_digits > digits) {
    // 12345 with 3 digits has step 100: (12345 + 50) / 100 * 100 is 12300. The sum works on the
    // magnitude, so copysign puts the sign back.
    const auto step = int64_t(std::pow(10, whole_digits - digits));
    value = std::copysign(double((whole + step / 2) / step * step), value);
  }
  // Counts the zeros between the point and the first other digit: 0.00123 has 2, so 3 digits need
  // 5 decimals. Zero itself is kept out because its logarithm is minus infinity.
  const int zeros = whole == 0 && magnitude > 0 ? -1 - int(std::floor(std::log10(magnitude))) : 0;
  constexpr int kMostDecimals = 20;
  // The difference is negative when the whole part has more digits than asked for; that gives no
  // decimals.
  const int decimals = std::clamp(zeros + digits - whole_digits, 0, kMostDecimals);
  return FormatDouble(value, "%!." + std::to_string(decimals) + "f", info);
}

}  // namespace

ZString FormatDouble(double value, std::string_view pattern, const NumberFormatInfo& info) {
  return ZString::FromNativeBytes(NumberFormatter(pattern, info).FormatDouble(value));
}

ZString FormatDoublePrecision(double value, int significant_digits, const NumberFormatInfo& info) {
  // A count of 0 or less is raised to one digit.
  return FormatSignificant(value, std::max(significant_digits, 1), info);
}

ZString FormatLong(int32_t value, std::string_view pattern, const NumberFormatInfo& info) {
  return ZString::FromNativeBytes(NumberFormatter(pattern, info).FormatInteger(value));
}

ZString FormatPercent(double fraction, int significant_digits, const NumberFormatInfo& info) {
  double percent = fraction * 100;
  // Only exactly 0 shows all digits; a negative count goes on to FormatDoublePrecision and shows
  // one.
  return ZString::FromKey("$$$/Trellis/PercentTemplate=^1%",
                          {significant_digits == 0 ? FormatDouble(percent, "%!f", info)
                                                   : FormatDoublePrecision(percent, significant_digits, info)});
}

ZString FormatFileSize(uint64_t byte_count, uint64_t byte_threshold, bool whole_kilobytes, int decimals,
                       const NumberFormatInfo& info) {
  // The threshold comes before the units, so a high one shows even megabytes in bytes, and a
  // threshold of 0 shows no count in bytes.
  if (byte_count < byte_threshold) {
    return ZString::FromKey("$$$/Trellis/inFileSize/Bytes=^1 bytes", {ZString::FromInteger(int64_t(byte_count))});
  }
  auto count = [&](uint64_t unit) {
    // `decimals` shapes megabytes and gigabytes only; kilobytes have their own rule below.
    return FormatDouble(double(byte_count) / double(unit), "%." + std::to_string(decimals) + "f", info);
  };
  if (byte_count >= kGigabyte) return ZString::FromKey("$$$/Trellis/inFileSize/Gbytes=^1G", {count(kGigabyte)});
  if (byte_count >= kMegabyte) return ZString::FromKey("$$$/Trellis/inFileSize/Mbytes=^1M", {count(kMegabyte)});
  // Adding half a kilobyte rounds to the nearest: 1535 bytes give 1K and 1536 give 2K.
  return ZString::FromKey("$$$/Trellis/inFileSize/Kbytes=^1K",
                          {whole_kilobytes ? ZString::FromInteger(int64_t((byte_count + kKilobyte / 2) / kKilobyte))
                                           : FormatDouble(double(byte_count) / double(kKilobyte), "%!G", info)});
}

ZString FormatByteSize(uint64_t byte_count, int significant_digits, const NumberFormatInfo& info) {
  const char* const kBytes = "$$$/ImageWindow/InfoPopup/SizeTemplateB=^1 bytes";
  if (byte_count == 0) return ZString::FromKey(kBytes, {ZString::FromInteger(0)});
  if (significant_digits <= 0) return ZString::FromKey(kBytes, {FormatDouble(double(byte_count), "%@!G", info)});
  const auto count = [&](uint64_t unit) {
    return FormatSignificant(double(byte_count) / double(unit), significant_digits, info);
  };
  // The unit follows from the exact count, before rounding: 1048575 bytes with 3 digits give
  // 1020K, not 1.00M.
  if (byte_count >= kGigabyte)
    return ZString::FromKey("$$$/ImageWindow/InfoPopup/SizeTemplateG=^1G", {count(kGigabyte)});
  if (byte_count >= kMegabyte)
    return ZString::FromKey("$$$/ImageWindow/InfoPopup/SizeTemplateM=^1M", {count(kMegabyte)});
  if (byte_count >= kKilobyte)
    return ZString::FromKey("$$$/ImageWindow/InfoPopup/SizeTemplateK=^1K", {count(kKilobyte)});
  // Bytes are rounded as well: 999 with 2 digits becomes 1000.
  return ZString::FromKey(kBytes, {count(1)});
}
