#pragma once

#include <cstdint>
#include <string_view>

#include "foundation/text/number_format.h"
#include "framework/core/texts/zstring.h"

// Numbers for people. Patterns are those of NumberFormatter; dialogs pass the user's number signs, pages keep the
// default.
ZString FormatDouble(double value, std::string_view pattern = "%!G", const NumberFormatInfo& info = {});
ZString FormatDoublePrecision(double value, int significant_digits, const NumberFormatInfo& info = {});
ZString FormatLong(int32_t value, std::string_view pattern, const NumberFormatInfo& info = {});

// 0.25 is "25%". With 0 significant digits all of them show.
ZString FormatPercent(double fraction, int significant_digits, const NumberFormatInfo& info = {});

// "2047 bytes" below the threshold, then "2K", "1.00M", "3.00G". Kilobytes are rounded to whole ones when asked for.
ZString FormatFileSize(uint64_t byte_count, uint64_t byte_threshold, bool whole_kilobytes, int decimals,
                       const NumberFormatInfo& info = {});

// A size in so many significant digits: "1000 bytes", "1.5K", "120K", "2.35M". With 0 digits every byte is counted.
ZString FormatByteSize(uint64_t byte_count, int significant_digits, const NumberFormatInfo& info = {});
