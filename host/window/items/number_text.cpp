#include "host/window/items/number_text.h"

#include <QLocale>
#include <QRegularExpression>
#include <algorithm>
#include <cmath>

namespace window {
namespace {

struct Unit {
  int32_t number;
  const char16_t* suffix;
  double points;  // 0: it is no length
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
    {kKVXPercentUnits, u"%", 0},
    {kKVXDegreeUnits, u"°", 0},
    {kKVXTimeUnits, u" s", 0},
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
    for (double value = Product();;) {
      if (TakeOperator(u"+")) {
        value += Product();
      } else if (TakeOperator(u"-")) {
        value -= Product();
      } else {
        return value;
      }
    }
  }

  double Product() {
    for (double value = Factor();;) {
      if (TakeOperator(u"*")) {
        value *= Factor();
      } else if (TakeOperator(u"/")) {
        value /= Factor();
      } else {
        return value;
      }
    }
  }

  double Factor() {
    const double sign = Take(u"-") ? -1 : (Take(u"+"), 1);
    if (!TakeOperator(u"(")) return sign * WithUnit(Digits());
    if (++depth_ > kDeepestNesting) return NAN;
    const double value = Sum();
    --depth_;
    return Take(u")") ? sign * value : NAN;
  }

  double Digits() {
    const bool hex = format_.units == kKVXBase16Units;
    if (hex) Take(u"#");
    const QStringView allowed = hex ? QStringView(u"0123456789abcdefABCDEF") : QStringView(u"0123456789.,");
    qsizetype length = 0;
    while (length < rest_.size() && allowed.contains(rest_[length])) ++length;
    const QString digits = rest_.left(length).toString().replace(',', '.');
    rest_ = rest_.mid(length).trimmed();
    bool valid = false;
    const double value = hex ? double(digits.toLongLong(&valid, 16)) : digits.toDouble(&valid);
    return valid ? value : NAN;
  }

  double WithUnit(double value) {
    const Unit* own = FindUnit(format_.units);
    if (own == nullptr) return value;
    // What the field shows can always be typed.
    if ((format_.allow_units || format_.show_units) && Take(QStringView(own->suffix).trimmed())) return value;
    if (!format_.allow_units || own->points == 0) return value;
    for (const Unit& unit : kUnits) {
      if (unit.points != 0 && Take(QStringView(unit.suffix).trimmed())) return value * unit.points / own->points;
    }
    return value;
  }

  QStringView rest_;
  const KVXNumberFormat& format_;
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

std::optional<double> ParseNumber(const QString& typed, const KVXNumberFormat& format) {
  QString text = typed.simplified();
  text.replace("pixels", "px", Qt::CaseInsensitive).replace("percent", "%", Qt::CaseInsensitive);
  // Of a whole number people type fractions only below 1000, and in "1.125 in" or "1.125 * 800". Pixels have none.
  static const QRegularExpression thousands("^[1-9]\\d{0,2}([ ,.'’])\\d{3}(\\1\\d{3})* ?(px|%)?$",
                                            QRegularExpression::CaseInsensitiveOption);
  const bool may_have_thousands = format.units == kKVXPixelUnits || format.maximum >= 1000;
  const QRegularExpressionMatch match = thousands.match(text);
  if (Decimals(format) == 0 && may_have_thousands && match.hasMatch()) text.remove(match.captured(1));
  const double value = Parser(text, format).Whole();
  return std::isfinite(value) ? std::optional(value) : std::nullopt;
}

double Resolution(const KVXNumberFormat& format) { return std::pow(10.0, -Decimals(format)); }

}  // namespace window
