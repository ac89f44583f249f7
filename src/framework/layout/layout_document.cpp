/*
 * Turns the bytes of a layout resource into one text without comments, plus the extra data met on
 * the way. PreprocessLayout runs a single Preprocessor, in which AddResource and AddText call each
 * other: a resource yields text, and a directive in that text yields another resource, whose text
 * lands where the directive stood. Every level appends to the same document and shares one include
 * counter.
 */
#include "framework/layout/layout_document.h"

#include <algorithm>
#include <optional>

#include "foundation/exceptions.h"
#include "foundation/markup/value_markup_reader.h"
#include "foundation/text/four_char_code.h"
#include "framework/core/resource_data.h"
#include "framework/layout/layout_cursor.h"

namespace {

// Counts the includes of a whole run, not their depth: the 101st fails, which is also what ends a
// layout that includes itself.
constexpr int kMaxIncludes = 100;

std::vector<ValueDictionary> ElementsIn(const ValueDictionary& element) {
  std::vector<ValueDictionary> elements;
  for (const Value& child : GetLomChildren(element)) {
    if (child.GetType() == ValueType::kDictionary) elements.push_back(child.GetDictionary());
  }
  return elements;
}

std::string FindLayoutText(const ValueDictionary& root) {
  Value description;
  if (!FindLomChild(root, "LOMDESCRIPTION", description)) return {};
  // Blank pieces are passed over, so line breaks around a CDATA section aren't taken for the
  // layout. Pieces after the first one with content are ignored.
  for (const Value& piece : GetLomChildren(description.GetDictionary())) {
    if (piece.GetType() != ValueType::kString) continue;
    const std::string& text = piece.GetString().UTF8();
    if (text.find_first_not_of(kLayoutBlanks) != text.npos) return text;
  }
  return {};
}

void SkipTo(std::string_view& text, size_t position) { text.remove_prefix(std::min(position, text.size())); }

// An unclosed comment ends with the text.
bool SkipComment(std::string_view& text) {
  if (text.starts_with("//")) {
    // The line break itself stays in the text. If there is none, SkipTo clamps npos to the end.
    SkipTo(text, text.find_first_of("\r\n"));
  } else if (text.starts_with("/*")) {
    SkipTo(text, std::min(text.find("*/", 2), text.size()) + 2);
  } else {
    return false;
  }
  return true;
}

// A directive without a name in quotes stays in the text, which then isn't a layout.
std::optional<std::string_view> ReadInclude(std::string_view& text) {
  constexpr std::string_view kDirective = "#include";
  if (!text.starts_with(kDirective)) return {};
  const size_t opening = text.find_first_not_of(kLayoutBlanks, kDirective.size());
  if (opening == text.npos || text[opening] != '"') return {};
  const size_t closing = text.find('"', opening + 1);
  if (closing == text.npos) return {};
  const std::string_view name = text.substr(opening + 1, closing - opening - 1);
  SkipTo(text, closing + 1);
  return name;
}

class Preprocessor {
 public:
  explicit Preprocessor(const LayoutLoader& load) : load_(load) {}

  void AddResource(std::span<const uint8_t> resource) {
    if (!IsReanimationDocument(resource)) return AddText(std::string(resource.begin(), resource.end()));
    const Value root = ReadLomXMLValue(resource);
    if (root.IsVoid()) return;
    // The text goes first because its includes add their extra data while it is being read.
    AddText(FindLayoutText(root.GetDictionary()));
    for (const ValueDictionary& element : ElementsIn(root.GetDictionary())) {
      if (GetLomTagName(element) == "EXTRADATA") document.extra_data.push_back(ExtraDataToDictionary(element));
    }
  }

  LayoutDocument document;

 private:
  void AddText(std::string_view text) {
    while (!text.empty()) {
      if (SkipComment(text)) continue;
      if (const std::optional<std::string_view> name = ReadInclude(text)) {
        NanoTrellis::Require(++includes_ <= kMaxIncludes);
        AddResource(load_(*name));
      } else {
        document.text += text.front();
        text.remove_prefix(1);
      }
    }
  }

  const LayoutLoader& load_;
  int includes_ = 0;
};

}  // namespace

std::span<const uint8_t> LoadLayoutResource(std::string_view name) { return LoadResourceData(FourCC("LOMf"), name); }

bool IsReanimationDocument(std::span<const uint8_t> resource) { return ContainsBytes(resource, "<LOMREANIMATE"); }

LayoutDocument PreprocessLayout(std::span<const uint8_t> resource, const LayoutLoader& load) {
  Preprocessor preprocessor(load);
  preprocessor.AddResource(resource);
  return std::move(preprocessor.document);
}

// In the header's example the entries element returns a dictionary whose "entries" is a list of
// one, and EXTRADATA merges that beside its own id.
ValueDictionary ExtraDataToDictionary(const ValueDictionary& element) {
  ValueDictionary dictionary = GetLomAttributes(element);
  const std::string tag_name = GetLomTagName(element);
  if (IsListTagName(tag_name)) {
    ValueList list;
    for (const ValueDictionary& child : ElementsIn(element)) list.Append(ExtraDataToDictionary(child));
    dictionary.Set(Atom(tag_name), std::move(list));
  } else {
    for (const ValueDictionary& child : ElementsIn(element)) dictionary.Merge(ExtraDataToDictionary(child));
  }
  return dictionary;
}
