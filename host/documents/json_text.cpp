#include "host/documents/json_text.h"

#include "platform/text/text_cutting.h"

namespace {

constexpr std::string_view kBlanks = " \t\r\n\xEF\xBB\xBF";  // also the byte order mark

// Cuts where the separator stands outside of texts and brackets.
std::vector<std::string> Split(std::string_view text, char separator) {
  std::vector<std::string> parts(1);
  bool is_in_text = false;
  int depth = 0;
  for (size_t i = 0; i < text.size(); ++i) {
    const char c = text[i];
    if (c == '"') is_in_text = !is_in_text;
    if (!is_in_text) depth += (c == '{' || c == '[') - (c == '}' || c == ']');
    if (c == separator && depth == 0 && !is_in_text) {
      parts.emplace_back();
      continue;
    }
    parts.back() += c;
    if (c == '\\') parts.back() += text[++i];
  }
  return parts;
}

std::string SkipBlanks(std::string_view text) {
  platform::SkipAny(text, kBlanks);
  return std::string(text);
}

std::string GetBlanks(std::string_view text) {
  return std::string(text.substr(0, std::min(text.find_first_not_of(kBlanks), text.size())));
}

// Writes on one line, as people do.
std::string Write(const JSON& value) {
  std::string line;
  for (char c : value.dump(0))  // a line for each value, and none within texts
    if (c != '\n')
      line += c;
    else if (line.back() == ',')
      line += ' ';
  return line;
}

// An object or a list, with its brackets.
std::string UpdateParts(std::string_view text, const JSON& now) {
  const std::string_view inside = text.substr(1, text.find_last_not_of(kBlanks, text.size() - 2));
  std::vector<std::string> parts = Split(inside, ','), updated;
  if (inside.empty() || (now.is_array() && now.size() < parts.size())) return Write(now);
  // On one line only the first has no blank before it.
  const std::string first = GetBlanks(parts[0]);
  const std::string others = parts.size() > 1 ? GetBlanks(parts[1]) : first.empty() ? " " : first;
  parts[0] = others + SkipBlanks(parts[0]);
  if (now.is_array()) {
    const size_t added = now.size() - parts.size();
    for (size_t i = 0; i < now.size(); ++i) updated.push_back(UpdateText(parts[i < added ? 0 : i - added], now[i]));
  } else {
    JSON added = now;
    for (const std::string& part : parts) {
      const std::string key = Split(part, ':')[0], name = JSON::parse(key);
      if (now.contains(name)) updated.push_back(key + ':' + UpdateText(part.substr(key.size() + 1), now.at(name)));
      added.erase(name);
    }
    for (const auto& [name, value] : added.items()) updated.push_back(others + JSON(name).dump() + ": " + Write(value));
  }
  std::string result(1, text[0]);
  for (const std::string& part : updated) result += result.size() == 1 ? first + SkipBlanks(part) : ',' + part;
  return result + std::string(text.substr(1 + inside.size()));
}

}  // namespace

std::string UpdateText(std::string_view text, const JSON& now) {
  const std::string before = GetBlanks(text);
  const std::string_view value = text.substr(before.size(), text.find_last_not_of(kBlanks) + 1 - before.size());
  if (JSON::parse(value) == now) return std::string(text);
  const bool has_parts = (value[0] == '{' && now.is_object()) || (value[0] == '[' && now.is_array());
  return before + (has_parts ? UpdateParts(value, now) : Write(now)) +
         std::string(text.substr(before.size() + value.size()));
}
