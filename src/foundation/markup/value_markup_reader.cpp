/*
 * Turns markup bytes into a tree of values. The tokenizer calls back at start tags, end tags and
 * text; a stack holds the values of the elements still open, and a closed element moves into the
 * one below it or becomes the result when none is left. The two subclasses decide what value an
 * element starts as and how a child goes into it, and the second also keeps text. The Lom
 * functions further down read and extend the dictionaries that the second builds, through the same
 * two reserved keys.
 */
#include "foundation/markup/value_markup_reader.h"

#include <vector>

#include "foundation/exceptions.h"
#include "foundation/markup/markup_tokenizer.h"
#include "foundation/markup/value_text_form.h"
#include "foundation/text/native_text.h"

namespace {

constexpr size_t kMaxDepth = 100;  // values are destroyed recursively
// The leading spaces keep these keys apart from attribute names, since whitespace is skipped
// before a name is read.
const char* const kTagNameKey = "  tagName";
const char* const kChildrenKey = "  children";

// Keeps the open elements; a subclass says what each becomes and how it goes into its parent.
class ElementParser : public Trellis::SGMLTokenizer {
 public:
  using SGMLTokenizer::SGMLTokenizer;

  const Value& GetResult() const { return result_; }

 protected:
  virtual Value BeginElementValue(const std::string& name, ValueDictionary attributes) const = 0;
  virtual void AddChild(Value& parent, const std::string& name, Value child) const = 0;

  // Null outside of any element. The pointer holds only until open_ is next pushed or popped.
  Value* GetInnermost() { return open_.empty() ? nullptr : &open_.back().value; }

 private:
  struct Element {
    std::string name;
    Value value;
  };

  void HandleStartTag(const std::u16string& wide_name) override {
    // Checked before the push, so 100 elements may be open and the start tag of one more throws.
    if (open_.size() == kMaxDepth) NanoTrellis::ThrowOperationFailed(NanoTrellis::GetUnknownErrorKey());
    const std::string name = WStringToNativeString(wide_name);
    open_.push_back({name, BeginElementValue(name, ReadAttributes())});
    // Must be peeked before SkipToTagEnd passes it. An element closed by a slash gets no end tag,
    // so it ends here.
    const bool is_empty = GetStream().PeekChar() == u'/';
    GetStream().SkipToTagEnd();
    if (is_empty) EndElement();
  }

  void HandleEndTag(const std::u16string&) override {
    GetStream().SkipToTagEnd();
    // An end tag with nothing open is ignored.
    if (!open_.empty()) EndElement();
  }

  ValueDictionary ReadAttributes() {
    Trellis::SGMLParserStream& stream = GetStream();
    ValueDictionary attributes;
    while (true) {
      stream.SkipWhitespaceAndComments();
      const std::string name = WStringToNativeString(stream.ReadName());
      // What is no name, such as the slash or the closing bracket, ends the loop and stays in the
      // stream for HandleStartTag to look at.
      if (name.empty()) return attributes;
      stream.SkipWhitespaceAndComments();
      stream.GetChar();  // the equals sign
      stream.SkipWhitespaceAndComments();
      attributes.Set(Atom(name), ParseValueText(WStringToNativeString(stream.ReadQuoted())));
    }
  }

  void EndElement() {
    // Moved out before the pop destroys it; after the pop, back() is the parent.
    Element element = std::move(open_.back());
    open_.pop_back();
    if (open_.empty()) {
      result_ = std::move(element.value);
    } else {
      AddChild(open_.back().value, element.name, std::move(element.value));
    }
  }

  std::vector<Element> open_;
  Value result_;
};

class XMLToValueParser : public ElementParser {
 public:
  explicit XMLToValueParser(Trellis::SGMLParserStream& stream) : ElementParser(stream, true) {}

 private:
  Value BeginElementValue(const std::string& name, ValueDictionary attributes) const override {
    // Decided at the start tag, before any child is seen, so an "entries" element without content
    // is an empty list, not an empty dictionary.
    const bool is_list = attributes.GetCount() == 0 && (IsListTagName(name) || name == "XMLREANIMATE");
    return is_list ? Value(ValueList()) : Value(std::move(attributes));
  }

  void AddChild(Value& parent, const std::string& name, Value child) const override {
    // A list drops the child's name. In a dictionary the name is the key, among the same keys as
    // the attributes.
    if (parent.GetType() == ValueType::kList) return parent.GetList().Append(std::move(child));
    parent.GetDictionary().Set(Atom(name), std::move(child));
  }
};

class LomXMLToValueParser : public ElementParser {
 public:
  using ElementParser::ElementParser;

 private:
  Value BeginElementValue(const std::string& name, ValueDictionary attributes) const override {
    attributes.Set(kTagNameKey, name);
    return attributes;
  }

  void AddChild(Value& parent, const std::string&, Value child) const override {
    AddLomChild(parent.GetDictionary(), std::move(child));
  }

  void HandleText(const std::u16string& text) override {
    // Text before the first element or after the last has no parent and is dropped.
    if (Value* element = GetInnermost()) AddLomChild(element->GetDictionary(), NanoTrellis::UnicodeString(text));
  }
};

template <class Parser>
Value Read(std::span<const uint8_t> bytes) {
  Trellis::SGMLParserStream stream(NativeToWString(std::string(bytes.begin(), bytes.end())));
  Parser parser(stream);
  parser.Parse();
  return parser.GetResult();
}

}  // namespace

Value ReadXMLValue(std::span<const uint8_t> bytes) { return Read<XMLToValueParser>(bytes); }
Value ReadLomXMLValue(std::span<const uint8_t> bytes) { return Read<LomXMLToValueParser>(bytes); }

std::string GetLomTagName(const ValueDictionary& element) {
  const Value& name = element.Get(kTagNameKey);
  return name.GetType() == ValueType::kStdString ? name.GetStdString() : "";
}

ValueDictionary GetLomAttributes(const ValueDictionary& element) {
  ValueDictionary attributes = element;
  attributes.Remove(kTagNameKey);
  attributes.Remove(kChildrenKey);
  return attributes;
}

ValueList GetLomChildren(const ValueDictionary& element) {
  const Value& children = element.Get(kChildrenKey);
  return children.GetType() == ValueType::kList ? children.GetList() : ValueList();
}

bool GetLomChild(const ValueDictionary& element, size_t index, Value& child) {
  // The caller's child stays untouched when the index is out of range.
  if (index >= CountLomChildren(element)) return false;
  child = GetLomChildren(element).Get(index);
  return true;
}

bool FindLomChild(const ValueDictionary& element, std::string_view tag_name, Value& child) {
  for (const Value& each : GetLomChildren(element)) {
    // Texts are children too, so the type is tested before GetDictionary is called.
    if (each.GetType() != ValueType::kDictionary || GetLomTagName(each.GetDictionary()) != tag_name) continue;
    child = each;
    return true;
  }
  return false;
}

void AddLomChild(ValueDictionary& element, Value child) {
  // Whatever else stands under the key gives way to an empty list, so that the next line finds a
  // list that it can append to in place.
  if (element.Get(kChildrenKey).GetType() != ValueType::kList) element.Set(kChildrenKey, ValueList());
  element.Lookup(kChildrenKey)->GetList().Append(std::move(child));
}

bool IsListTagName(std::string_view name) { return name == "children" || name == "entries" || name == "itemGroups"; }
