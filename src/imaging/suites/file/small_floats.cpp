/*
 * Converts rectangles of samples between single floats and doubles, 16-bit halves or 24-bit
 * floats. SmallFloat derives the layout of a narrow format from its two field widths and does what
 * the formats have in common: Widen is complete, while Narrow leaves finite values to a function
 * of the format, which decides on rounding and on tiny values. The macro at the end wraps each
 * conversion of a sample in a loop over rows and steps.
 */
#include <algorithm>
#include <bit>

#include "imaging/suites/file/file_suite.h"
#include "imaging/suites/stepped_loops.h"

namespace FileSuite {
namespace {

constexpr int kMantissaBits = 23;
constexpr uint32_t kLeadingOne = 1u << kMantissaBits;
constexpr int kTopExponent = 255;  // of infinities and NaNs

// A float with fewer bits, laid out like a single one.
template <int kExponentBits, int kFractionBits>
struct SmallFloat {
  static constexpr int kTop = (1 << kExponentBits) - 1;
  static constexpr int kRebias = 127 - kTop / 2;
  static constexpr int kDropped = kMantissaBits - kFractionBits;
  static constexpr int kSignShift = kExponentBits + kFractionBits;
  static constexpr uint32_t kInfinity = uint32_t{kTop} << kFractionBits;

  static float Widen(uint32_t bits) {
    int exponent = int(bits >> kFractionBits) & kTop;
    uint32_t mantissa = bits << kDropped & (kLeadingOne - 1);
    if (exponent == kTop) {
      exponent = kTopExponent;
    } else if (exponent != 0) {
      exponent += kRebias;
    } else if (mantissa != 0) {
      // A value below the normal range has no implied leading one, so the mantissa moves up until
      // it has one, which is then removed. The half 0x0001 starts as 1 << 13 with exponent 113 and
      // takes 10 steps to 103, that is 2 to the power of -24.
      for (exponent = 1 + kRebias; mantissa < kLeadingOne; mantissa <<= 1) --exponent;
      mantissa -= kLeadingOne;
    }
    return std::bit_cast<float>(bits >> kSignShift << 31 | uint32_t(exponent) << kMantissaBits | mantissa);
  }

  // `finite(exponent, mantissa)` gets the exponent in our bias, and answers the bits but for the sign.
  template <class Finite>
  static uint32_t Narrow(float value, const Finite& finite) {
    const auto bits = std::bit_cast<uint32_t>(value);
    const uint32_t sign = bits >> 31 << kSignShift, mantissa = bits & (kLeadingOne - 1);
    const int exponent = int(bits >> kMantissaBits) & kTopExponent;
    // Too large an exponent gives bits above those of infinity, so the minimum turns overflow into
    // infinity and keeps it out of the sign.
    if (exponent != kTopExponent) return sign | std::min<uint32_t>(finite(exponent - kRebias, mantissa), kInfinity);
    const uint32_t payload = mantissa >> kDropped;
    // A NaN whose set bits are all dropped would turn into infinity, so one fraction bit is set
    // for it.
    const bool would_lose_nan = mantissa != 0 && payload == 0;
    return sign | kInfinity | (would_lose_nan ? 1u << (kFractionBits - 1) : payload);
  }
};

using Half = SmallFloat<5, 10>;
using Triple = SmallFloat<7, 16>;

float FromDouble(double value) { return float(value); }

uint16_t ToHalf(float value) {
  return uint16_t(Half::Narrow(value, [](int exponent, uint32_t mantissa) -> uint32_t {
    // Exponent -10 starts at half of the smallest step and still rounds up to it; anything below
    // is nearer to 0. This also keeps the shift below at 11 or less.
    if (exponent < -10) return 0;
    const uint32_t wide =
        exponent > 0 ? uint32_t(exponent) << kMantissaBits | mantissa : (mantissa | kLeadingOne) >> (1 - exponent);
    // Adding half of the last kept bit rounds to nearest, with ties away from 0. So 65520 carries
    // from exponent 30 into 31 and becomes infinity.
    return (wide + (1u << (Half::kDropped - 1))) >> Half::kDropped;  // a carry runs on into the exponent
  }));
}

float FromFloat24(Float24 value) {
  return Triple::Widen(uint32_t(value.bytes[2] << 16 | value.bytes[1] << 8 | value.bytes[0]));
}

// The low 7 bits are cut off, not rounded. 1.0 has exponent 127 - 64 = 63, which gives 0x3F0000
// and, with the lowest byte first, 00 00 3F.
Float24 ToFloat24(float value) {
  const uint32_t bits = Triple::Narrow(value, [](int exponent, uint32_t mantissa) -> uint32_t {
    return exponent < 0 ? 0 : (uint32_t(exponent) << kMantissaBits | mantissa) >> Triple::kDropped;
  });
  return {{uint8_t(bits), uint8_t(bits >> 8), uint8_t(bits >> 16)}};
}

}  // namespace

// The conversion is a template argument of ConvertStepped, so it has to be a function; this is why
// even the plain cast has one.
#define DEFINE_CONVERSION(Name, Source, Destination, convert)                                                          \
  void Name(const Source* source, Destination* destination, int32_t rows, int32_t columns, ptrdiff_t source_row_bytes, \
            ptrdiff_t destination_row_bytes, ptrdiff_t source_step, ptrdiff_t destination_step) {                      \
    ConvertStepped<convert>(source, destination, rows, columns, source_row_bytes, destination_row_bytes, source_step,  \
                            destination_step);                                                                         \
  }
DEFINE_CONVERSION(DoubleToFloatRect, double, float, FromDouble)
DEFINE_CONVERSION(HalfToFloatRect, uint16_t, float, Half::Widen)
DEFINE_CONVERSION(FloatToHalfRect, float, uint16_t, ToHalf)
DEFINE_CONVERSION(Float24ToFloatRect, Float24, float, FromFloat24)
DEFINE_CONVERSION(FloatToFloat24Rect, float, Float24, ToFloat24)
#undef DEFINE_CONVERSION

}  // namespace FileSuite
