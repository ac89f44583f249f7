#include "host/window/items/number_text.h"

#include <QLocale>
#include <algorithm>
#include <cmath>

namespace window {
namespace {

struct Unit {
  int32_t number;
  const char16_t* suffix;  // the first of a unit is shown
  double points = NAN;     // of lengths
};

constexpr double kMillimetre = 72 / 25.4;
constexpr Unit kUnits[] = {
    {kKVXPointUnits, u" pt", 1},
    {kKVXInchUnits, u" in", 72},
    {kKVXMillimeterUnits, u" mm", kMillimetre},
    {kKVXCentimeterUnits, u" cm", 10 * kMillimetre},
    {kKVXPicaUnits, u" pc", 12},
    {kKVXQUnits, u" Q", kMillimetre / 4},
    {kKVXPixelUnits, u" px", 1},
    {kKVXPixelUnits, u" pixels", 1},
    {kKVXPixelUnits, u" pixel", 1},
    {kKVXPercentUnits, u"%"},
    {kKVXPercentUnits, u" percent"},
    {kKVXDegreeUnits, u"°"},
    {kKVXTimeUnits, u" s"},
};

const Unit* FindUnit(int32_t number) {
  const Unit* unit = std::ranges::find(kUnits, number, &Unit::number);
  return unit == std::end(kUnits) ? nullptr : unit;
}

int Decimals(const KVXNumberFormat& format) { return std::clamp(format.decimals, 0, 10); }

// A fault makes the result NaN, which every further step keeps.
class Parser {
 public:
  Parser(QStringView text, const KVXNumberFormat& format) : rest_(text.trimmed()), format_(format) {}

  double Whole() {
    const double value = Sum();
    return rest_.isEmpty() ? value : NAN;
  }

 private:
  static constexpr int kDeepestNesting = 32;

  bool Take(QStringView word) {
    if (!rest_.startsWith(word, Qt::CaseInsensitive)) return false;
    rest_ = rest_.mid(word.size()).trimmed();
    return true;
  }
  bool TakeOperator(QStringView word) { return format_.allow_math && Take(word); }

  double Sum() {
    double value = Product();
    while (const int sign = TakeOperator(u"+") ? 1 : TakeOperator(u"-") ? -1 : 0) value += sign * Product();
    return value;
  }

  double Product() {
    double value = Factor();
    while (const int power = TakeOperator(u"*") ? 1 : TakeOperator(u"/") ? -1 : 0)
      value = power > 0 ? value * Factor() : value / Factor();
    return value;
  }

  double Factor() {
    const double sign = Take(u"-") ? -1 : (Take(u"+"), 1);
    if (!TakeOperator(u"(")) return sign * Number();
    if (++depth_ > kDeepestNesting) return NAN;
    const double value = Sum();
    --depth_;
    return Take(u")") ? sign * value : NAN;
  }

  // A mark parts thousands or begins decimals, as U+066B does in Arabic. "1,200" can be read in both ways, most other
  // numbers in one.
  double Number() {
    const bool hex = format_.units == kKVXBase16Units;
    if (hex) Take(u"#");
    const QStringView allowed = hex ? QStringView(u"abcdefABCDEF") : QStringView(u".,\u066B'’ \u00A0\u202F");
    qsizetype length = 0;
    while (length < rest_.size() && (rest_[length].isDigit() || allowed.contains(rest_[length]))) ++length;
    const QString typed = rest_.left(length).trimmed().toString();
    rest_ = rest_.mid(length).trimmed();
    const double scale = TakeUnit();
    double value = NAN;
    for (const char16_t point : {u'.', u',', u'\u066B'}) {
      QString text = typed;
      for (QChar& c : text) c = c.isDigit() ? QChar('0' + c.digitValue()) : QChar(c == point ? '.' : ',');
      bool valid = false;
      const double reading =
          hex ? double(typed.toLongLong(&valid, 16)) : QLocale(QLocale::English).toDouble(text, &valid);
      if (valid) value = is_whole_ && scale == 1 ? std::fmax(value, reading) : std::fmin(value, reading);
    }
    return value * scale;
  }

  // How many of the field's own unit one of the typed unit is.
  double TakeUnit() {
    const Unit* own = FindUnit(format_.units);
    for (const Unit& unit : kUnits) {
      const bool is_own = unit.number == format_.units;  // what the field shows can always be typed
      if ((format_.allow_units || (is_own && format_.show_units)) && Take(QStringView(unit.suffix).trimmed()))
        return is_own ? 1 : unit.points / (own ? own->points : NAN);
    }
    return 1;
  }

  QStringView rest_;
  const KVXNumberFormat& format_;
  // Whether "1,200" is a whole number. In "1.125 * 800" a fraction is meant.
  const bool is_whole_ =
      Decimals(format_) == 0 && format_.maximum >= 1000 && !rest_.contains('*') && !rest_.contains('/');
  int depth_ = 0;
};

}  // namespace

QString FormatNumber(double number, const KVXNumberFormat& format) {
  if (format.units == kKVXBase16Units) return QString::number(std::llround(number), 16).toUpper();
  QString text = QString::number(number, 'f', Decimals(format));
  while (text.contains('.') && (text.endsWith('0') || text.endsWith('.'))) text.chop(1);
  if (text == "-0") text = "0";
  text.replace('.', QLocale::system().decimalPoint());  // numbers are read with either
  const Unit* unit = FindUnit(format.units);
  return unit && format.show_units ? text + QString::fromUtf16(unit->suffix) : text;
}

std::optional<double> ParseNumber(const QString& text, const KVXNumberFormat& format) {
  const double value = Parser(text, format).Whole();
  return std::isfinite(value) ? std::optional(value) : std::nullopt;
}

double Resolution(const KVXNumberFormat& format) { return std::pow(10.0, -Decimals(format)); }

}  // namespace window
