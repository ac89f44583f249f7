/*
 * Writes numbers by a printf-like pattern with the signs and separators of a language. The
 * constructor parses the pattern once into flags, width, precision and conversion, and settles
 * conflicts between them, so the formatting methods can rely on the result. Integers are built
 * directly as digits. A double is split by Decompose into decimal digits and an exponent, cut by
 * Round, laid out by Fixed or Scientific, and given its sign last. The width matters here only for
 * filling with zeros.
 */
#include "foundation/text/number_format.h"

#include <algorithm>
#include <charconv>
#include <cmath>

#include "foundation/exceptions.h"

using NanoTrellis::Require;

namespace {

constexpr int kLongest = 509;
constexpr int kDefaultDecimals = 8;
constexpr int kSignificantDigits = 15;  // what a double holds for certain

bool IsOneOf(std::string_view characters, char character) { return characters.find(character) != characters.npos; }

// Without digits nothing is consumed and the result is 0, so "%d" has width 0 and "%.f" has
// precision 0. A number above kLongest or below 0 is refused.
int TakeNumber(std::string_view& text) {
  int number = 0;
  auto [end, error] = std::from_chars(text.data(), text.data() + text.size(), number);
  Require(error != std::errc::result_out_of_range && number >= 0 && number <= kLongest);
  text.remove_prefix(size_t(end - text.data()));
  return number;
}

int Base(char conversion) {
  switch (conversion) {
    case 'b':
      return 2;
    case 'o':
      return 8;
    case 'x':
    case 'X':
      return 16;
    default:
      return 10;
  }
}

}  // namespace

NumberFormatter::NumberFormatter(std::string_view pattern, NumberFormatInfo info) : info_(std::move(info)) {
  Require(pattern.starts_with('%'));
  pattern.remove_prefix(1);
  // Flags may come in any order and repeat. Since '0' is taken here, "%08d" means filling with
  // zeros to width 8.
  for (; !pattern.empty() && IsOneOf(" !#+-0@", pattern[0]); pattern.remove_prefix(1)) {
    switch (pattern[0]) {
      case ' ':
        has_blank_ = true;
        break;
      case '!':
        trims_ = true;
        break;
      case '#':
        is_alternate_ = true;
        break;
      case '+':
        has_plus_ = true;
        break;
      case '-':
        is_left_ = true;
        break;
      case '0':
        fills_zeros_ = true;
        break;
      case '@':
        groups_ = true;
        break;
    }
  }
  width_ = TakeNumber(pattern);
  if (pattern.starts_with('.')) {
    pattern.remove_prefix(1);
    precision_ = TakeNumber(pattern);
  }
  // The size modifier is checked against the conversion but not kept, as values arrive as int64_t
  // or double anyway.
  char modifier = !pattern.empty() && IsOneOf("hlL", pattern[0]) ? pattern[0] : 0;
  if (modifier) pattern.remove_prefix(1);

  // Exactly the conversion letter may be left, so a pattern with text behind it is refused.
  Require(pattern.size() == 1);
  conversion_ = pattern[0];
  if (IsOneOf("Xbdioux", conversion_)) {
    Require(modifier != 'L');
    // For integers a given precision is the least number of digits and overrules filling: "%08.3d"
    // writes 5 as "005". Below 0 means that none was given.
    if (precision_ >= 0) fills_zeros_ = false;
  } else {
    Require(IsOneOf("EefGg", conversion_) && modifier != 'h' && modifier != 'l');
    if (precision_ < 0) precision_ = kDefaultDecimals;
    // These conversions count significant digits, and there has to be at least one.
    if (IsOneOf("Gg", conversion_)) precision_ = std::max(precision_, 1);
  }
  if (is_left_) fills_zeros_ = false;
}

std::string NumberFormatter::FormatInteger(int64_t value) const {
  Require(IsOneOf("Xbdioux", conversion_));
  bool is_signed = IsOneOf("di", conversion_);
  // Only d and i have a sign. The magnitude is negated as unsigned, which also holds for the
  // smallest int64_t; "%x" writes -1 as "ffffffff".
  bool is_negative = is_signed && value < 0;
  // Numbers below 0 show their 32 bits where there is no sign.
  uint64_t magnitude = is_negative ? 0 - uint64_t(value) : value < 0 ? uint32_t(value) : uint64_t(value);
  // Zero with precision 0 is written as nothing, without even a sign. Only "%#.0o" still gives
  // "0".
  if (magnitude == 0 && precision_ == 0 && !(conversion_ == 'o' && is_alternate_)) return {};

  // Base 2 needs up to 64 digits, and to_chars adds no terminator.
  char buffer[64];
  std::string digits(buffer, std::to_chars(buffer, std::end(buffer), magnitude, Base(conversion_)).ptr);
  if (conversion_ == 'X')
    std::transform(digits.begin(), digits.end(), digits.begin(), [](char c) { return c >= 'a' ? char(c - 32) : c; });
  if (conversion_ == 'o' && is_alternate_ && digits[0] != '0') digits.insert(0, 1, '0');

  std::string prefix = is_alternate_ && Base(conversion_) == 16 ? std::string("0") + conversion_ : "";
  int digit_count = precision_;
  if (fills_zeros_) {
    bool shows_sign = is_negative || (is_signed && (has_plus_ || has_blank_));
    // Prefix and sign take their share of the width: "%+08d" leaves 7 digits for 42 and gives
    // "+0000042".
    digit_count = width_ - int(prefix.size()) - shows_sign;
  }
  if (digit_count > int(digits.size())) digits.insert(0, size_t(digit_count) - digits.size(), '0');
  return is_signed ? WithSign(prefix + digits, is_negative) : prefix + digits;
}

std::string NumberFormatter::FormatDouble(double value) const {
  Require(IsOneOf("EefGg", conversion_));
  // These texts skip width, plus and the language's signs.
  if (std::isnan(value)) return "NaN";
  if (std::isinf(value)) return value < 0 ? "-Inf" : "Inf";
  Decimal decimal = Decompose(std::abs(value));
  std::string number;
  switch (conversion_) {
    case 'f':
      // Keeps the digits before the point and the decimals: 1234.5 has exponent 3, so two decimals
      // make 6 digits. For 0.006 the count is 0, and Round still lifts it to 0.01.
      Round(decimal, decimal.exponent + 1 + precision_);
      number = Fixed(decimal, precision_);
      break;
    case 'e':
    case 'E':
      Round(decimal, precision_ + 1);
      number = Scientific(decimal, precision_, conversion_);
      break;
    default:
      number = General(decimal);
  }
  // The sign follows the value before rounding, so -0.001 with two decimals is "-0.00".
  bool shows_sign = value < 0 || has_plus_ || has_blank_;
  if (int length = width_ - shows_sign; fills_zeros_ && length > int(number.size())) {
    // The zeros go in front of the finished number and get no thousands separators.
    number.insert(0, size_t(length) - number.size(), '0');
  }
  return WithSign(number, value < 0);
}

// Gives the digits without point or trailing zeros, and the power of ten of the first one: 1250
// becomes "125" and 3. Zero is handled apart because trimming would leave it no digits.
NumberFormatter::Decimal NumberFormatter::Decompose(double magnitude) {
  if (magnitude == 0) return {"0", 0};
  char buffer[32];
  auto [end, error] =
      std::to_chars(buffer, std::end(buffer), magnitude, std::chars_format::scientific, kSignificantDigits - 1);
  std::string_view text(buffer, size_t(end - buffer));  // d.dddde+dd
  size_t letter = text.find('e');
  std::string digits(text.substr(0, letter));
  digits.erase(1, 1);
  digits.resize(digits.find_last_not_of('0') + 1);
  int exponent = 0;
  // Starts behind the sign, since from_chars accepts no plus.
  std::from_chars(text.data() + letter + 2, end, exponent);
  return {digits, text[letter + 1] == '-' ? -exponent : exponent};
}

// Halves go up, also where the double lies a trace below the half that its digits show.
void NumberFormatter::Round(Decimal& decimal, int digit_count) {
  // A negative count means that the value lies more than one place below the last digit kept, so
  // it becomes 0.
  if (digit_count >= int(decimal.digits.size())) return;
  bool goes_up = digit_count >= 0 && decimal.digits[size_t(digit_count)] >= '5';
  decimal.digits.resize(size_t(std::max(digit_count, 0)));
  if (goes_up) {
    while (!decimal.digits.empty() && decimal.digits.back() == '9') decimal.digits.pop_back();
    // All kept digits were nines, or none was kept, so the number moves up a power of ten: 9.996
    // to three digits becomes "1" with exponent 1, which is 10.00.
    if (decimal.digits.empty()) {
      decimal.digits = "1";
      ++decimal.exponent;
      return;
    }
    ++decimal.digits.back();
  }
  // Restores the form without trailing zeros, on which General's digit count relies.
  decimal.digits.resize(decimal.digits.find_last_not_of('0') + 1);
  if (decimal.digits.empty()) decimal = {"0", 0};
}

// With '!' 2.50 becomes 2.5 and 2.00 becomes 2. The point goes when no digits follow, unless '#'
// asks for it and '!' doesn't.
std::string NumberFormatter::Fraction(std::string digits) const {
  if (trims_) digits.resize(digits.find_last_not_of('0') + 1);
  return digits.empty() && (!is_alternate_ || trims_) ? "" : info_.decimal_point + digits;
}

std::string NumberFormatter::Fixed(const Decimal& decimal, int decimals) const {
  std::string digits = decimal.digits;
  int whole_count = decimal.exponent + 1;
  // Values below 1 need leading zeros: 0.05 is "5" with exponent -2, becomes "005", and is split
  // after the first digit.
  if (whole_count < 1) {
    digits.insert(0, size_t(1 - whole_count), '0');
    whole_count = 1;
  }
  // This only fills up with zeros as long as the digits are already rounded to fit; otherwise it
  // would cut them.
  digits.resize(size_t(whole_count + decimals), '0');
  std::string whole = digits.substr(0, size_t(whole_count));
  // Goes from right to left so that the positions still to come stay valid: 1234567 gets
  // separators at 4 and then at 1.
  for (int at = whole_count - 3; groups_ && at > 0; at -= 3) whole.insert(size_t(at), info_.thousands_separator);
  return whole + Fraction(digits.substr(size_t(whole_count)));
}

std::string NumberFormatter::Scientific(const Decimal& decimal, int decimals, char letter) const {
  std::string fraction = decimal.digits.substr(1);
  fraction.resize(size_t(decimals), '0');
  std::string exponent = std::to_string(std::abs(decimal.exponent));
  // The exponent has at least two digits, as in "1e+05".
  if (exponent.size() < 2) exponent.insert(0, 1, '0');
  return decimal.digits[0] + Fraction(fraction) + letter + (decimal.exponent < 0 ? '-' : '+') + exponent;
}

std::string NumberFormatter::General(Decimal decimal) const {
  // Rounding comes before the choice of form because it can raise the exponent. With precision 6,
  // 999999.5 becomes "1" with exponent 6 and is written "1e+06".
  Round(decimal, precision_);
  int digit_count = is_alternate_ ? precision_ : int(decimal.digits.size());
  if (decimal.exponent < -4 || decimal.exponent >= precision_) {
    return Scientific(decimal, digit_count - 1, conversion_ == 'G' ? 'E' : 'e');
  }
  // A whole number such as 1200 has digits "12" and exponent 3, which would give -2 decimals; the
  // maximum makes that 0.
  return Fixed(decimal, std::max(digit_count - 1 - decimal.exponent, 0));
}

std::string NumberFormatter::WithSign(std::string number, bool is_negative) const {
  if (is_negative) return info_.negative_sign + number;
  // A plus overrules a blank.
  return has_plus_ ? info_.positive_sign + number : has_blank_ ? " " + number : number;
}
