/*
 * Writes numbers, percentages and file sizes as ZStrings. NumberFormatter makes the digits from a
 * pattern and the format info; percentages and sizes then go through Place(), which puts them into
 * a localized template at ^1.
 */
#include "framework/core/number_texts.h"

#include <string>

namespace {

constexpr uint64_t kKilobyte = 1 << 10;
constexpr uint64_t kMegabyte = 1 << 20;
constexpr uint64_t kGigabyte = 1 << 30;

ZString Place(const ZString& number, std::string_view key) {
  ZString text = ZString::FromKey(key);
  text.ReplaceParam(1, number);
  return text;
}

}  // namespace

ZString FormatDouble(double value, std::string_view pattern, const NumberFormatInfo& info) {
  return ZString::FromNativeBytes(NumberFormatter(pattern, info).FormatDouble(value));
}

// Three digits make the pattern "%!.3G".
ZString FormatDoublePrecision(double value, int significant_digits, const NumberFormatInfo& info) {
  return FormatDouble(value, "%!." + std::to_string(significant_digits) + "G", info);
}

ZString FormatLong(int32_t value, std::string_view pattern, const NumberFormatInfo& info) {
  return ZString::FromNativeBytes(NumberFormatter(pattern, info).FormatInteger(value));
}

// A fraction of 0.25 is written as 25. Zero digits mean a pattern without a precision, not a
// precision of zero.
ZString FormatPercent(double fraction, int significant_digits, const NumberFormatInfo& info) {
  double percent = fraction * 100;
  return Place(significant_digits == 0 ? FormatDouble(percent, "%!G", info)
                                       : FormatDoublePrecision(percent, significant_digits, info),
               "$$$/Trellis/PercentTemplate=^1%");
}

// The threshold comes first: any size below it is written in bytes, even one of megabytes.
// Otherwise the largest unit that fits is taken. The decimals apply to G and M only.
ZString FormatFileSize(uint64_t byte_count, uint64_t byte_threshold, bool whole_kilobytes, int decimals,
                       const NumberFormatInfo& info) {
  if (byte_count < byte_threshold) {
    return Place(ZString::FromInteger(int64_t(byte_count)), "$$$/Trellis/inFileSize/Bytes=^1 bytes");
  }
  auto count = [&](uint64_t unit) {
    return FormatDouble(double(byte_count) / double(unit), "%." + std::to_string(decimals) + "f", info);
  };
  if (byte_count >= kGigabyte) return Place(count(kGigabyte), "$$$/Trellis/inFileSize/Gbytes=^1G");
  if (byte_count >= kMegabyte) return Place(count(kMegabyte), "$$$/Trellis/inFileSize/Mbytes=^1M");
  // Adding half a unit rounds to the nearest: 1536 bytes give (1536 + 512) / 1024 = 2, or 1.5 when
  // not whole. The unit is chosen before rounding, so 1048575 bytes become 1024K.
  return Place(whole_kilobytes ? ZString::FromInteger(int64_t((byte_count + kKilobyte / 2) / kKilobyte))
                               : FormatDouble(double(byte_count) / double(kKilobyte), "%!G", info),
               "$$$/Trellis/inFileSize/Kbytes=^1K");
}
