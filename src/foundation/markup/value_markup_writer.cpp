/*
 * Writes a tree of values as lines of markup by recursion. WriteNamedValueXML picks the form by
 * the value's type, and the list and dictionary writers call it again for nested values, one level
 * deeper. A single value becomes an attribute, which WriteDictionary puts inside a start tag that
 * it holds open. Lines go straight to the stream, so an exception leaves the earlier ones written.
 */
#include "foundation/markup/value_markup_writer.h"

#include <algorithm>

#include "foundation/exceptions.h"
#include "foundation/markup/value_text_form.h"

namespace {

constexpr size_t kIndentWidth = 4;
constexpr size_t kMostFlatEntries = 4;

// Names are looked up while a line is being built, so a line with a null name never reaches the
// stream in part.
const std::string& NameOf(Atom name) {
  if (!name) NanoTrellis::ThrowNullPointerException();
  return name.GetText();
}

std::string Attribute(Atom name, const Value& value) {
  return NameOf(name) + "=\"" + EscapeMarkup(ValueToNarrowText(value)) + '"';
}

void WriteLine(const std::string& text, SWriteStream& stream, int level) {
  stream.WriteCString(std::string(size_t(level) * kIndentWidth, ' ') + text + '\n');
}

void WriteList(Atom name, const ValueList& list, SWriteStream& stream, int level) {
  WriteLine('<' + NameOf(name) + '>', stream, level);
  for (const Value& element : list) WriteNamedValueXML("OBJECT", element, stream, level + 1);
  WriteLine("</" + NameOf(name) + '>', stream, level);
}

void WriteFlatDictionary(Atom name, const ValueDictionary& dictionary, SWriteStream& stream, int level) {
  std::string line = '<' + NameOf(name) + "   ";
  for (const auto& [key, value] : dictionary) line += Attribute(key, value) + ' ';
  WriteLine(line + "  />", stream, level);
}

void WriteDictionary(Atom name, const ValueDictionary& dictionary, SWriteStream& stream, int level) {
  if (IsFlatValueDictionary(dictionary)) return WriteFlatDictionary(name, dictionary, stream, level);
  // Two passes over the same entries: single values must come before the bracket that closes the
  // start tag, nested ones after it. Each pass keeps the dictionary's order.
  const auto write_entries = [&](bool scalars) {
    for (const auto& [key, value] : dictionary) {
      if (IsScalarValue(value) == scalars) WriteNamedValueXML(key, value, stream, level + 1);
    }
  };
  // The bracket is left off here and follows on a line of its own after the attributes.
  WriteLine('<' + NameOf(name), stream, level);
  write_entries(true);
  WriteLine(">", stream, level + 1);
  write_entries(false);
  WriteLine("</" + NameOf(name) + '>', stream, level);
}

}  // namespace

void WriteValueXML(const Value& value, SWriteStream& stream) { WriteNamedValueXML("XMLREANIMATE", value, stream); }

void WriteNamedValueXML(Atom name, const Value& value, SWriteStream& stream, int level) {
  if (value.GetType() == ValueType::kList) return WriteList(name, value.GetList(), stream, level);
  if (value.GetType() == ValueType::kDictionary) return WriteDictionary(name, value.GetDictionary(), stream, level);
  WriteLine(Attribute(name, value), stream, level);
}

// Rests on the order of ValueType: kList and kDictionary must stay behind the single types.
bool IsScalarValue(const Value& value) { return value.GetType() < ValueType::kList; }

bool IsFlatValueDictionary(const ValueDictionary& dictionary) {
  // An empty dictionary passes as well and becomes one line without attributes.
  return dictionary.GetCount() <= kMostFlatEntries && std::ranges::all_of(dictionary, [](const auto& entry) {
           return entry.second.GetType() <= ValueType::kDouble;
         });
}

// Looks at each character of the input once, so the ampersands that it inserts aren't escaped
// again. The bytes of longer UTF-8 sequences pass unchanged.
std::string EscapeMarkup(std::string_view plain) {
  std::string text;
  for (char character : plain) {
    switch (character) {
      case '&':
        text += "&amp;";
        break;
      case '<':
        text += "&lt;";
        break;
      case '>':
        text += "&gt;";
        break;
      case '"':
        text += "&quot;";
        break;
      default:
        text += character;
    }
  }
  return text;
}
