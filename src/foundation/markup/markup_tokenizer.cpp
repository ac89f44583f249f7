#include "foundation/markup/markup_tokenizer.h"

#include "foundation/text/text_editing.h"

namespace Trellis {

void SGMLTokenizer::Parse() {
  while (!stream_.AtEnd()) {
    if (AcceptSectionEnd()) continue;
    stream_.Accept(u"<") ? ParseMarkup() : ParseText();
  }
}

bool SGMLTokenizer::AcceptSectionEnd() {
  if (open_sections_ == 0 || !stream_.Accept(u"]]>")) return false;
  --open_sections_;
  return true;
}

void SGMLTokenizer::ParseText() {
  std::u16string text;
  while (!stream_.AtEnd()) {
    if (AcceptSectionEnd()) continue;
    stream_.SetDecoding(open_sections_ == 0);
    const TextReadStream::Character next = stream_.GetChar();
    if (next == u'<' && open_sections_ == 0) {
      stream_.UngetChar();
      break;
    }
    if (!skips_text_) text += next.unit;
  }
  stream_.SetDecoding(true);
  if (!skips_text_) HandleText(text);
}

void SGMLTokenizer::ParseMarkup() {
  stream_.SkipWhitespaceAndComments();
  const TextReadStream::Character first = stream_.GetChar();
  if (first == u'!') return ParseDeclaration();
  if (first == u'/') return HandleEndTag(ReadTagName());
  if (first == u'?') return HandleProcessingInstruction(ToUpperString(ReadTagName()));
  stream_.UngetChar();
  HandleStartTag(stream_.ReadName());
}

void SGMLTokenizer::ParseDeclaration() {
  const std::u16string comments = stream_.ReadWhitespaceAndComments();
  const TextReadStream::Character first = stream_.GetChar();
  if (first == u'[') return ParseMarkedSection();
  if (first == u'>') return HandleComment(comments);
  HandleDeclaration(ToUpperString(first.unit + stream_.ReadName()));
}

void SGMLTokenizer::ParseMarkedSection() {
  bool is_included = false;
  while (!stream_.Accept(u"[")) {
    const std::u16string keyword = ToUpperString(ReadTagName());
    is_included |= keyword == u"INCLUDE" || keyword == u"CDATA";
    if (stream_.AtEnd()) return;
    if (keyword.empty() && stream_.PeekChar() != u'[') stream_.GetChar();
  }
  if (is_included) {
    ++open_sections_;
  } else {
    stream_.SkipMarkedSection();
  }
}

std::u16string SGMLTokenizer::ReadTagName() {
  stream_.SkipWhitespaceAndComments();
  return stream_.ReadName();
}

}  // namespace Trellis
