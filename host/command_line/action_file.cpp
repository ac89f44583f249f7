#include "host/command_line/action_file.h"

#include <algorithm>
#include <map>
#include <optional>
#include <span>
#include <vector>

#include "api/export_terms.h"
#include "host/actions/term_values.h"
#include "host/actions/text_terms.h"
#include "host/command_line/command_line.h"
#include "host/file_bytes.h"
#include "host/file_saving.h"
#include "host/output_files.h"
#include "platform/text/base64.h"
#include "platform/text/text_bytes.h"
#include "platform/text/text_cutting.h"

namespace {

constexpr std::string_view kFileIntroduction =
    "# A recorded export. Change what you like: Trimwell's docs/files.md says what each setting takes.\n";

// What no plain text can show stands as a stream of its own, under this name.
constexpr std::string_view kRawItem = "item";

bool HasPixels(const EditorDescriptor& action) {
  return action.Find(kTextKeyWidth) != nullptr || action.Find(kTextKeyHeight) != nullptr;
}

// Editors record what follows from other settings; people would have to change both.
bool IsDerived(Key key, const EditorDescriptor& action) {
  switch (key) {
    case kVDKeyDitherStrength:
    case kVDKeyLossyStrength:
    case kVDKeyQualityStrength:
    case kVDKeyDestinationIsFolder:
      return true;
    case kVDKeyHorizontalScale:
    case kVDKeyVerticalScale:
      return HasPixels(action);
    case kVDKeyMatte:
      return !action.Get<bool>(kVDKeyMatte) && DithersTransparency(action);
    default:
      return false;
  }
}

bool IsQuoted(std::string_view text) { return text.size() >= 2 && text.starts_with('"') && text.ends_with('"'); }

std::string Quote(const std::string& text) {
  return platform::TrimLine(text) != text || IsQuoted(text) ? '"' + text + '"' : text;
}

// What editors record as several values, and people write as one, so that an edited line has no others against it.
struct Joined {
  std::string line;
  std::vector<Key> keys;  // that it stands for; it takes the place of the first
};

std::optional<Joined> JoinMatte(const EditorDescriptor& action) {
  const ActionValue* matte = action.Find(kVDKeyMatte);
  Joined joined{"matte = no\n", {kVDKeyMatte, kVDKeyMatteRed, kVDKeyMatteGreen, kVDKeyMatteBlue}};
  uint32_t color = 0;
  for (Key key : std::span(joined.keys).subspan(1)) {
    const auto* component = std::get_if<int32_t>(action.Find(key));
    if (component == nullptr || *component < 0 || *component > 255) return std::nullopt;
    color = color << 8 | uint32_t(*component);
  }
  if (matte == nullptr || !std::holds_alternative<bool>(*matte)) return std::nullopt;
  if (*matte == ActionValue(true)) joined.line = "matte = " + FormatColor(color) + "\n";
  return joined;
}

std::optional<Joined> JoinScale(const EditorDescriptor& action) {
  const ActionValue *across = action.Find(kVDKeyHorizontalScale), *down = action.Find(kVDKeyVerticalScale);
  if (across == nullptr || down == nullptr || *across != *down) return std::nullopt;
  const std::optional<std::string> text = FormatTermValue(*FindTerm(kVDKeyHorizontalScale), *across);
  if (!text) return std::nullopt;
  return Joined{"scale = " + *text + "\n", {kVDKeyHorizontalScale, kVDKeyVerticalScale}};
}

// Editors record the kind that the first picture got.
std::optional<Joined> JoinFormat(const EditorDescriptor& action) {
  if (action.Find(kTextKeyFormat) == nullptr) return std::nullopt;
  return Joined{"format = png\n", {kVDKeyFormat, kTextKeyFormat}};
}

std::string FormatItem(const ActionItem& item) {
  if (const export_terms::Term* term = FindTerm(item.key)) {
    const std::optional<std::string> text = FormatTermValue(*term, item.value);
    if (text && text->find('\n') == text->npos) return std::string(term->name) + " = " + Quote(*text) + "\n";
  }
  EditorDescriptor alone;
  alone.Put(item.key, item.value);
  return std::string(kRawItem) + " = " + platform::EncodeBase64(WriteDescriptor(alone)) + "\n";
}

// Some settings are easier to write as on the command line: "scale = 50", "matte = #fff", "progressive = yes". Returns
// false when there is no such one.
bool ParseAsOption(std::string_view name, std::string_view value, EditorDescriptor& action) {
  const Option* option = FindOption(name);
  if (option == nullptr) return false;
  CommandLine command;
  option->apply(command, value);
  const EditorDescriptor& asked = command.request.settings.GetAsked();
  for (const ActionItem& item : asked) action.Put(item.key, item.value);
  return asked.size() > 0;
}

void ParseLine(std::string_view line, EditorDescriptor& action) {
  const size_t equals = line.find('=');
  if (equals == line.npos)
    throw Failure("'" + std::string(line) + "' isn't a setting and its value with = between them");
  const std::string_view name = platform::TrimLine(line.substr(0, equals));
  std::string_view value = platform::TrimLine(line.substr(equals + 1));
  if (IsQuoted(value)) value = value.substr(1, value.size() - 2);
  if (name == kRawItem) {
    const std::optional<Bytes> bytes = platform::DecodeBase64(value);
    if (!bytes) throw Failure("it isn't Base64");
    for (const ActionItem& item : ReadDescriptor(*bytes)) action.Put(item.key, item.value);
    return;
  }
  const export_terms::Term* term = FindTerm(name);
  try {
    const bool is_easier_as_option = term == nullptr || term->key == kVDKeyMatte || term->key == kVDKeyFormat;
    if (!is_easier_as_option) return action.Put(term->key, ParseTermValue(*term, value));
    if (!ParseAsOption(name, value, action)) throw Failure("there is no setting '" + std::string(name) + "'");
  } catch (const UsageError& error) {
    throw Failure(std::string(name) + " " + error.what());
  }
}

EditorDescriptor MakeEditorForm(EditorDescriptor action) {
  for (const export_terms::Term& term : kTextTerms) action.Remove(term.key);
  const std::string destination = GetPath(action.Get<Alias>(kVDKeyDestination));
  if (!destination.empty()) action.Put(kVDKeyDestination, MakeAlias(std::filesystem::absolute(destination).native()));
  return action;
}

bool IsRecordingOrFree(const std::filesystem::path& path) {
  if (!std::filesystem::exists(path)) return true;
  if (std::filesystem::is_regular_file(path) && std::filesystem::is_empty(path)) return true;
  try {
    return ReadActionFile(path).size() > 0;
  } catch (const Failure&) {
    return false;
  }
}

}  // namespace

std::string FormatAction(const EditorDescriptor& action) {
  std::map<Key, std::string> joined;
  for (const std::optional<Joined>& one : {JoinMatte(action), JoinScale(action), JoinFormat(action)})
    for (size_t i = 0; one && i < one->keys.size(); ++i) joined[one->keys[i]] = i == 0 ? one->line : "";
  std::string text(kFileIntroduction);
  for (const ActionItem& item : action) {
    const auto found = joined.find(item.key);
    if (!IsDerived(item.key, action)) text += found == joined.end() ? FormatItem(item) : found->second;
  }
  return text;
}

EditorDescriptor ParseAction(std::string_view text) {
  platform::TakePrefix(text, platform::kByteOrderMark);
  EditorDescriptor action;
  for (int number = 1; !text.empty(); ++number) {
    const std::string_view line = platform::TakeUpTo(text, '\n');
    const std::string_view content = platform::TrimLine(line);
    if (content.empty() || content.starts_with('#')) continue;
    try {
      ParseLine(content, action);
    } catch (const Failure& failure) {
      throw Failure("line " + std::to_string(number) + ": " + failure.what());
    }
  }
  return action;
}

EditorDescriptor ReadActionFile(const std::filesystem::path& path) {
  constexpr uint64_t kEnoughToTell = 512;  // a film from a text
  const Bytes beginning = ReadFile(path, kEnoughToTell);
  const bool is_stream = IsDescriptor(beginning);
  try {
    if (!is_stream && std::ranges::count(beginning, 0) > 0) throw Failure("it isn't a recorded action");
    const Bytes bytes = ReadFile(path);
    return is_stream ? ReadDescriptor(bytes) : ParseAction(platform::AsText(bytes));
  } catch (const Failure& failure) {
    throw Failure(path.string() + ": " + failure.what());
  }
}

void RequireMayRecord(const std::filesystem::path& path) {
  if (!IsRecordingOrFree(path))
    throw UsageError("--record would replace " + path.string() + ", which is no recorded export");
  if (path == "-" || !GetFormatOfExtension(GetLowerExtension(path)).empty())
    throw UsageError("--record takes the name of a text file, not '" + path.string() + "'");
}

std::string WriteActionFile(const std::filesystem::path& path, const EditorDescriptor& action) {
  if (path.extension() == ".bin") {
    WriteFile(path, WriteDescriptor(MakeEditorForm(action)));
    if (HasPixels(action)) return "it holds the size in percent: only recordings in text keep pixels";
    return action.Find(kTextKeyFormat) != nullptr ? "it holds one kind of PNG: only recordings in text keep both" : "";
  }
  const std::string text = FormatAction(action);
  WriteFile(path, platform::AsBytes(text));
  return "";
}
