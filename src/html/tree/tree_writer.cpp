#include "html/tree/tree_writer.h"

#include <utility>

#include "foundation/exceptions.h"
#include "html/tree/code_style.h"
#include "html/tree/value_text.h"

namespace Vireo {

UTreeWriter::UTreeWriter(const TreeWriterSettings& settings)
    : settings_(settings), charset_(GetOutputCharset(settings)), line_break_(MakeLineBreak(settings.line_endings)) {}

void UTreeWriter::Write(SWriteStream& stream, const UTreeElement& document) {
  page_.clear();
  depth_ = 0;
  column_ = 0;
  is_first_tag_ = true;
  document.GetName().empty() ? WriteChildren(document) : WriteElement(document);
  stream.WriteCString(page_);
}

void UTreeWriter::WriteElement(const UTreeElement& element) {
  WriteStartTag(element);
  WriteChildren(element);
  WriteEndTag(element.GetName());
}

void UTreeWriter::WriteStartTag(const UTreeElement& element) {
  const std::string& name = element.GetName();
  if (!std::exchange(is_first_tag_, false)) StartLine(IsPreformatted(name) ? 0 : depth_);
  if (IndentsChildren(name)) depth_++;
  WriteText(u"<" + ApplyCase(name, settings_.tag_case));
  WriteAttributes(element);
  WriteText(ClosesInStartTag(name) ? u" />" : u">");
}

void UTreeWriter::WriteAttributes(const UTreeElement& element) {
  for (const auto& [name, value] : element.GetAttributes()) {
    WriteText(u" ");
    WriteAttribute(name, value);
  }
}

bool UTreeWriter::NeedsQuotes(std::string_view, const Value& value) const {
  return value.GetType() != ValueType::kLong && value.GetType() != ValueType::kDouble;
}

void UTreeWriter::WriteAttribute(std::string_view name, const Value& value) {
  if (value.GetType() == ValueType::kBytes) throw NanoTrellis::UnknownException();
  WriteText(ApplyCase(name, settings_.attribute_case));
  if (value.IsVoid()) return;
  const std::u16string_view quote = settings_.quote_all_attributes || NeedsQuotes(name, value) ? u"\"" : u"";
  WriteWhole(u"=");
  WriteWhole(quote);
  WriteWhole(ValueToText(value));
  WriteWhole(quote);
}

void UTreeWriter::WriteChildren(const UTreeElement& element) {
  for (const UTreeNode& child : element.GetChildren()) {
    if (const UTreeElement* inner = child.AsElement())
      inner->GetName().empty() ? WriteChildren(*inner) : WriteElement(*inner);
    else if (const std::u16string* text = child.AsText())
      WriteData(*text, element);
    else
      WriteBinary(std::get<UTreeBinary>(child.content));
  }
}

void UTreeWriter::WriteEndTag(std::string_view name) {
  if (IndentsChildren(name)) depth_--;
  if (BreaksBeforeEndTag(name)) StartLine(depth_);
  WriteText(u"</" + ApplyCase(name, settings_.tag_case) + u">");
}

void UTreeWriter::StartLine(int32_t depth) { WriteText(line_break_ + MakeIndent(depth, settings_.indent)); }

void UTreeWriter::WriteText(std::u16string_view text, TextPlace place) {
  constexpr size_t kFoldingColumn = 320;
  std::u16string folded;
  size_t column = column_;
  bool in_string = false, after_backslash = false;
  for (char16_t unit : text) {
    if (unit == u'\'' && !after_backslash) in_string = !in_string;
    after_backslash = unit == u'\\' && !after_backslash;
    const bool folds = unit == u' ' && column > kFoldingColumn && !in_string;
    column = folds || unit == u'\r' || unit == u'\n' ? 0 : column + 1;
    folds ? folded += line_break_ : folded += unit;
  }
  WriteWhole(folded, place);
}

void UTreeWriter::WriteWhole(std::u16string_view text, TextPlace place) {
  const size_t last_break = text.find_last_of(u"\r\n");
  column_ = last_break == text.npos ? column_ + text.size() : text.size() - last_break - 1;
  page_ += charset_.Encode(text, place);
}

}  // namespace Vireo
