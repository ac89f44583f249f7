#include "host/actions/term_values.h"

#include <algorithm>
#include <array>
#include <bit>
#include <charconv>
#include <cmath>

#include "api/descriptor_suite.h"
#include "host/actions/text_terms.h"
#include "platform/text/ascii.h"
#include "platform/text/text_cutting.h"

using namespace export_terms;

namespace {

struct FileEnding {
  std::string_view extension, format;
};

constexpr std::string_view kAnyPNG = "png";

// The first row of a format or of an extension is the one that counts.
constexpr FileEnding kFileEndings[] = {{".gif", "gif"},   {".jpg", "jpeg"},  {".jpeg", "jpeg"}, {".jpe", "jpeg"},
                                       {".jfif", "jpeg"}, {".png", kAnyPNG}, {".png", "png-8"}, {".png", "png-24"},
                                       {".wbm", "wbmp"},  {".wbmp", "wbmp"}};

ActionList ListPNGFormats() { return {int32_t(kVDFormatPNG8), int32_t(kVDFormatPNG24)}; }

}  // namespace

std::string_view GetExtensionOfFormat(std::string_view format) {
  const auto* found = std::ranges::find(kFileEndings, format, &FileEnding::format);
  return found != std::end(kFileEndings) ? found->extension : "";
}

std::string_view GetFormatOfExtension(std::string_view extension) {
  const auto* found = std::ranges::find(kFileEndings, extension, &FileEnding::extension);
  return found != std::end(kFileEndings) ? found->format : "";
}

std::optional<double> ParseNumber(std::string_view text) {
  double value;
  const auto [end, error] = std::from_chars(text.data(), text.data() + text.size(), value);
  if (error != std::errc() || end != text.data() + text.size() || !std::isfinite(value)) return std::nullopt;
  return value;
}

namespace {

template <typename Number>
std::string FormatShortly(Number value) {
  std::array<char, 32> text;
  return std::string(text.data(), std::to_chars(text.begin(), text.end(), value).ptr);
}

}  // namespace

std::string FormatNumber(double value) { return FormatShortly(value); }

namespace {

constexpr uint32_t kOpaque = 0xFF000000;

// Reads a colour with the opacity in the highest byte. As in CSS it is told by two more digits at the end.
std::optional<uint32_t> ParsePaletteColor(std::string_view text) {
  if (text.starts_with('#')) text.remove_prefix(1);
  uint32_t value;
  const auto [end, error] = std::from_chars(text.data(), text.data() + text.size(), value, 16);
  if (error != std::errc() || end != text.data() + text.size()) return std::nullopt;
  if (text.size() == 8) return std::rotr(value, 8);
  if (text.size() == 6) return value | kOpaque;
  if (text.size() != 3) return std::nullopt;
  return (value >> 8 & 15) * 0x110000 | (value >> 4 & 15) * 0x1100 | (value & 15) * 0x11 | kOpaque;
}

}  // namespace

std::optional<uint32_t> ParseColor(std::string_view text) {
  const std::optional<uint32_t> color = ParsePaletteColor(text);
  return color && *color >= kOpaque ? std::optional(*color - kOpaque) : std::nullopt;
}

namespace {

// The last digits of a number, the highest first.
std::string FormatDigits(uint32_t value, int count) {
  constexpr char kDigits[] = "0123456789abcdef";
  std::string text;
  for (int shift = 4 * (count - 1); shift >= 0; shift -= 4) text += kDigits[value >> shift & 15];
  return text;
}

}  // namespace

std::string FormatColor(uint32_t color) { return '#' + FormatDigits(color, 6); }

namespace {

std::string Join(std::span<const EnumTerm> values) {
  std::string text;
  for (size_t i = 0; i < values.size(); ++i) {
    if (i > 0) text += i + 1 == values.size() ? " or " : ", ";
    text += values[i].name;
  }
  return text;
}

std::optional<bool> ParseFlag(std::string_view text) {
  if (text == "yes" || text == "true" || text == "on" || text == "1") return true;
  if (text == "no" || text == "false" || text == "off" || text == "0") return false;
  return std::nullopt;
}

// Colours separated by blanks, as a colour table of a recording.
std::optional<Bytes> ParsePalette(std::string_view text) {
  std::vector<uint32_t> colors;
  while (true) {
    const size_t start = text.find_first_not_of(" ,\t\r\n");
    if (start == text.npos) break;
    text.remove_prefix(start);
    const std::string_view word = text.substr(0, text.find_first_of(" ,\t\r\n"));
    text.remove_prefix(word.size());
    const std::optional<uint32_t> color = ParsePaletteColor(word);
    if (!color || colors.size() == 256) return std::nullopt;
    colors.push_back(*color);
  }
  if (colors.empty()) return std::nullopt;
  BigEndianWriter out;
  out.Put32(uint32_t(colors.size()));
  colors.resize(256);
  for (uint32_t color : colors) out.Put32(color);
  out.Put8(0);
  return out.Take();
}

// The last byte says whether the picture had no more colours, which is nothing to other pictures.
std::optional<std::string> FormatPalette(const Bytes& bytes) {
  if (bytes.size() != kVDCustomPaletteBytes) return std::nullopt;
  BigEndianReader in(bytes);
  const uint32_t count = in.Get32();
  if (count == 0 || count > 256) return std::nullopt;
  std::string text;
  for (uint32_t i = 0; i < count; ++i) {
    const uint32_t color = in.Get32();
    text += (i == 0 ? "" : " ") + FormatColor(color);
    if (color < kOpaque) text += FormatDigits(color >> 24, 2);
  }
  return text;
}

std::optional<ActionList> ParseList(std::string_view text) {
  ActionList list;
  while (!text.empty()) {
    const std::optional<double> number = ParseNumber(platform::TakeUpTo(text, ','));
    if (!number || *number != std::floor(*number) || std::abs(*number) > INT32_MAX) return std::nullopt;
    list.emplace_back(int32_t(*number));
  }
  return list;
}

std::optional<std::string> FormatList(const ActionList& list) {
  std::string text;
  for (const ActionValue& value : list) {
    const int32_t* number = std::get_if<int32_t>(&value);
    if (number == nullptr) return std::nullopt;
    text += (text.empty() ? "" : ",") + std::to_string(*number);
  }
  return text;
}

bool ReadNumber(const Term& term, std::string_view text, ActionValue& value) {
  if (term.type == ValueType::kPercent && text.ends_with('%')) text.remove_suffix(1);
  const double number = ParseNumber(text).value_or(NAN);
  if (!(number >= term.smallest && number <= term.largest)) return false;
  if (term.type == ValueType::kInteger && number != std::floor(number)) return false;
  if (term.type == ValueType::kInteger) value.emplace<int32_t>(int32_t(number));
  if (term.type == ValueType::kFloat) value.emplace<double>(number);
  if (term.type == ValueType::kPercent) value = UnitNumber{kVDUnitPercent, number};
  return true;
}

bool ReadEnumerated(const Term& term, std::string_view text, ActionValue& value) {
  const std::string name = platform::ToLowerASCII(text);
  if (term.key == kVDKeyFormat && name == kAnyPNG) {
    value = ListPNGFormats();
    return true;
  }
  for (const EnumTerm& row : term.enumeration.values) {
    if (row.name != name) continue;
    value = Enumerated{term.enumeration.type, row.id};
    return true;
  }
  return false;
}

template <typename T>
bool Take(std::optional<T> read, ActionValue& value) {
  if (read) value.emplace<T>(std::move(*read));
  return read.has_value();
}

bool ReadValue(const Term& term, std::string_view text, ActionValue& value) {
  switch (term.type) {
    case ValueType::kEnumerated:
      return ReadEnumerated(term, text, value);
    case ValueType::kBoolean:
      return Take(ParseFlag(text), value);
    case ValueType::kInteger:
    case ValueType::kFloat:
    case ValueType::kPercent:
      return ReadNumber(term, text, value);
    case ValueType::kText:
      value.emplace<std::string>(text);
      return true;
    case ValueType::kAlias:
      value.emplace<Alias>(MakeAlias(text));
      return true;
    case ValueType::kData:
      return Take(ParsePalette(text), value);
    case ValueType::kList:
      return Take(ParseList(text), value);
  }
  return false;
}

}  // namespace

ActionValue ParseTermValue(const Term& term, std::string_view text) {
  ActionValue value;
  if (ReadValue(term, text, value)) return value;
  throw UsageError("takes " + DescribeTerm(term) + ", not '" + std::string(text) + "'");
}

std::optional<std::string> FormatTermValue(const Term& term, const ActionValue& value) {
  if (term.key == kVDKeyFormat && value == ActionValue(ListPNGFormats())) return std::string(kAnyPNG);
  if (value.index() != DefaultValue(term, 0).index()) return std::nullopt;
  switch (term.type) {
    case ValueType::kEnumerated:
      for (const EnumTerm& row : term.enumeration.values)
        if (std::get<Enumerated>(value) == Enumerated{term.enumeration.type, row.id}) return std::string(row.name);
      return std::nullopt;
    case ValueType::kBoolean:
      return std::get<bool>(value) ? "yes" : "no";
    case ValueType::kInteger:
      return std::to_string(std::get<int32_t>(value));
    case ValueType::kFloat:
      return FormatShortly(float(std::get<double>(value)));  // settings hold no more digits of 0.20000000298023224
    case ValueType::kPercent:
      if (std::get<UnitNumber>(value).unit != kVDUnitPercent) return std::nullopt;
      return FormatNumber(std::get<UnitNumber>(value).value) + "%";
    case ValueType::kText:
      return std::get<std::string>(value);
    case ValueType::kAlias:
      return GetPath(std::get<Alias>(value));
    case ValueType::kData:
      return FormatPalette(std::get<Bytes>(value));
    case ValueType::kList:
      return FormatList(std::get<ActionList>(value));
  }
  return std::nullopt;
}

std::string DescribeTerm(const Term& term) {
  switch (term.type) {
    case ValueType::kEnumerated:
      return Join(term.enumeration.values);
    case ValueType::kBoolean:
      return "yes or no";
    case ValueType::kInteger:
      return "a whole number from " + FormatNumber(term.smallest) + " to " + FormatNumber(term.largest);
    case ValueType::kFloat:
      return "a number from " + FormatNumber(term.smallest) + " to " + FormatNumber(term.largest);
    case ValueType::kPercent:
      return "percent from " + FormatNumber(term.smallest) + " to " + FormatNumber(term.largest);
    case ValueType::kText:
      return "a text";
    case ValueType::kData:
      return "1 to 256 colours like #ff8000";
    case ValueType::kAlias:
      return "a file or folder";
    case ValueType::kList:
      return "whole numbers with commas between them";
  }
  return "";
}

ActionValue DefaultValue(const Term& term, size_t format_row) {
  const double value = term.defaults[format_row];
  switch (term.type) {
    case ValueType::kEnumerated:
      return Enumerated{term.enumeration.type, LookupEnumID(term.enumeration.values, int32_t(value), 0)};
    case ValueType::kBoolean:
      return value != 0;
    case ValueType::kInteger:
      return int32_t(value);
    case ValueType::kFloat:
      return value;
    case ValueType::kPercent:
      return UnitNumber{kVDUnitPercent, value};
    case ValueType::kText:
      return std::string();
    case ValueType::kData:
      return Bytes();
    case ValueType::kAlias:
      return Alias{};
    case ValueType::kList:
      return ActionList();
  }
  return 0;
}

namespace {

template <typename Value>
const Term* FindTermWith(Value Term::*field, Value value) {
  using Terms = std::span<const Term>;
  for (const Terms terms : {Terms(kSettings), Terms(kSaveTerms), Terms(kTextTerms)})
    if (const auto found = std::ranges::find(terms, value, field); found != terms.end()) return &*found;
  return nullptr;
}

}  // namespace

const Term* FindTerm(Key key) { return FindTermWith(&Term::key, key); }
const Term* FindTerm(std::string_view name) { return FindTermWith(&Term::name, name); }
