#pragma once

#include <cstdint>
#include <string>
#include <string_view>

#include "platform/locale.h"

// Dialogs pass the user's signs; everything else keeps the default.
using NumberFormatInfo = platform::NumberSigns;

// Writes one number by a pattern that looks like one of printf but has rules of its own:
//   % flags width .precision h|l|L conversion
// Flags: "+" or " " before numbers from 0 up; "0" fills up to the width; "-" prevents that; "#" as in printf; "!" drops
// zeros at the end of a fraction; "@" sets thousands apart. A width never pads with blanks. Whole numbers take b, d, i,
// o, u, x, X; others e, E, f, g, G with eight digits unless told otherwise, halves rounded up in the decimal digits.
// Throws an assertion failure for anything else.
class NumberFormatter {
 public:
  explicit NumberFormatter(std::string_view pattern, NumberFormatInfo info = {});

  std::string FormatInteger(int64_t value) const;  // for the conversions of whole numbers
  std::string FormatDouble(double value) const;    // for the others

 private:
  // A number as its decimal digits d.ddd x 10^exponent, without zeros at the end.
  struct Decimal {
    std::string digits;
    int exponent;
  };
  static Decimal Decompose(double magnitude);
  static void Round(Decimal& decimal, int digit_count);

  std::string Fixed(const Decimal& decimal, int decimals) const;
  std::string Scientific(const Decimal& decimal, int decimals, char letter) const;
  std::string General(Decimal decimal) const;
  std::string Fraction(std::string digits) const;  // with its decimal point, or nothing
  std::string WithSign(std::string number, bool is_negative) const;

  NumberFormatInfo info_;
  bool has_plus_ = false;
  bool has_blank_ = false;
  bool is_left_ = false;
  bool fills_zeros_ = false;
  bool is_alternate_ = false;
  bool trims_ = false;
  bool groups_ = false;
  int width_ = 0;
  int precision_ = -1;
  char conversion_ = 0;
};
