#include "html/tree/html_writer.h"

#include <algorithm>
#include <utility>
#include <vector>

#include "html/tree/code_style.h"
#include "html/tree/element_names.h"
#include "html/tree/output_charset.h"
#include "html/tree/script_layout.h"
#include "html/tree/value_text.h"

namespace Vireo {

namespace {

using Names = std::initializer_list<std::string_view>;

constexpr Names kEmptyElements = {Tag::kImg, Tag::kMeta};
constexpr Names kIndentingElements = {Tag::kTable, Tag::kTr, Tag::kTd, Tag::kA, Tag::kDiv};
// A line break before these end tags would show: as a gap under an image, or as a blank.
constexpr Names kClosedOnTheSpot = {Tag::kTd, Tag::kTitle, Tag::kA};

constexpr Names kEventHandlers = {Attribute::kOnMouseOver, Attribute::kOnMouseOut};
constexpr Names kUnquotedTexts = {Attribute::kBgColor, Attribute::kAlign, Attribute::kVAlign};
// All others follow in the order of their names.
constexpr Names kAttributeOrder = {
    Attribute::kId,          Attribute::kSrc,         Attribute::kWidth,       Attribute::kHeight,
    Attribute::kBorder,      Attribute::kCellPadding, Attribute::kCellSpacing, Attribute::kColSpan,
    Attribute::kRowSpan,     Attribute::kAlt,         Attribute::kHref,        Attribute::kTarget,
    Attribute::kOnMouseOver, Attribute::kOnMouseOut,  Attribute::kNoWrap,      Attribute::kAlign,
    Attribute::kVAlign,      Attribute::kBgColor,     Attribute::kHttpEquiv,   Attribute::kContent,
    Attribute::kLeftMargin,  Attribute::kTopMargin,   Attribute::kMarginWidth, Attribute::kMarginHeight,
    Attribute::kType,
};

bool IsOneOf(std::string_view name, Names names) { return std::ranges::find(names, name) != names.end(); }

class HtmlWriter {
 public:
  explicit HtmlWriter(const HTMLSettings& settings);

  void WriteElement(const UTreeElement& element);
  const std::u16string& GetPage() const { return page_; }

 private:
  void WriteStartTag(const UTreeElement& element);
  void WriteAttributes(const UTreeElement::Attributes& attributes);
  void WriteAttribute(std::string_view name, const Value& value);
  void WriteChildren(const UTreeElement& element);
  void WriteEndTag(std::string_view name);
  void StartLine();
  void WriteText(std::u16string_view text);

  HTMLSettings settings_;
  std::u16string line_break_;
  std::u16string page_;
  int32_t depth_ = 0;
  size_t column_ = 0;  // characters since the last line break
  bool is_first_tag_ = true;
};

HtmlWriter::HtmlWriter(const HTMLSettings& settings)
    : settings_(settings), line_break_(MakeLineBreak(settings.line_endings)) {
  if (!settings.output_xhtml) return;
  settings_.close_all_tags = settings_.quote_all_attributes = true;
  settings_.tag_case = settings_.attribute_case = LetterCase::kLower;
}

void HtmlWriter::WriteElement(const UTreeElement& element) {
  const std::string& name = element.GetName();
  if (name.empty()) return WriteChildren(element);
  if (name == Tag::kStyle && element.GetChildren().empty()) return;
  WriteStartTag(element);
  WriteChildren(element);
  if (!IsOneOf(name, kEmptyElements)) WriteEndTag(name);
}

void HtmlWriter::WriteStartTag(const UTreeElement& element) {
  const std::string& name = element.GetName();
  if (!std::exchange(is_first_tag_, false)) StartLine();
  if (IsOneOf(name, kIndentingElements)) depth_++;
  WriteText(u"<" + ApplyCase(name, settings_.tag_case));
  WriteAttributes(element.GetAttributes());
  WriteText(settings_.close_all_tags && IsOneOf(name, kEmptyElements) ? u" />" : u">");
}

void HtmlWriter::WriteAttributes(const UTreeElement::Attributes& attributes) {
  std::vector<const UTreeElement::Attributes::value_type*> sorted;
  for (const auto& attribute : attributes) sorted.push_back(&attribute);
  std::ranges::stable_sort(sorted, {}, [](const auto* attribute) {
    return std::ranges::find(kAttributeOrder, std::string_view(attribute->first)) - kAttributeOrder.begin();
  });
  for (const auto* attribute : sorted) WriteAttribute(attribute->first, attribute->second);
}

void HtmlWriter::WriteAttribute(std::string_view name, const Value& value) {
  IsOneOf(name, kEventHandlers) ? StartLine() : WriteText(u" ");
  std::u16string written_name = ApplyCase(name, settings_.attribute_case);
  WriteText(written_name);
  if (value.IsVoid()) {
    if (settings_.output_xhtml) WriteText(u"=\"" + written_name + u"\"");
    return;
  }
  bool is_number = value.GetType() == ValueType::kLong || value.GetType() == ValueType::kDouble;
  bool needs_quotes = settings_.quote_all_attributes || !(is_number || IsOneOf(name, kUnquotedTexts));
  std::u16string_view quote = needs_quotes ? u"\"" : u"";
  WriteText(u"=");
  WriteText(quote);
  WriteText(ValueToText(value));
  WriteText(quote);
}

void HtmlWriter::WriteChildren(const UTreeElement& element) {
  for (const UTreeNode& child : element.GetChildren()) {
    const std::u16string* text = child.AsText();
    if (!text)
      WriteElement(*child.AsElement());
    else if (element.GetName() == Tag::kScript)
      WriteText(FormatScript(*text, settings_));
    else if (element.GetName() == Tag::kStyle)
      WriteText(FormatStyle(*text, settings_));
    else
      WriteText(*text);
  }
}

void HtmlWriter::WriteEndTag(std::string_view name) {
  if (IsOneOf(name, kIndentingElements)) depth_--;
  if (!IsOneOf(name, kClosedOnTheSpot)) StartLine();
  WriteText(u"</" + ApplyCase(name, settings_.tag_case) + u">");
}

void HtmlWriter::StartLine() { WriteText(line_break_ + MakeIndent(depth_, settings_.indent)); }

// Long lines are folded at blanks, but never inside a script's string, where a line break would be an error.
void HtmlWriter::WriteText(std::u16string_view text) {
  constexpr size_t kFoldingColumn = 320;
  bool in_string = false, after_backslash = false;
  for (char16_t unit : text) {
    if (unit == u'\'' && !after_backslash) in_string = !in_string;
    after_backslash = unit == u'\\' && !after_backslash;
    if (unit == u'\r' || unit == u'\n') column_ = 0;
    if (unit == u' ' && column_ > kFoldingColumn && !in_string) {
      page_ += line_break_;
      column_ = 0;
    } else {
      page_ += unit;
      column_++;
    }
  }
}

}  // namespace

void WriteHtml(SWriteStream& stream, const UTreeElement& page, const HTMLSettings& settings) {
  HtmlWriter writer(settings);
  writer.WriteElement(page);
  stream.WriteCString(GetOutputCharset(settings).Encode(writer.GetPage()));
}

}  // namespace Vireo
