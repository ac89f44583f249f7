#include "foundation/markup/markup_stream.h"

#include <algorithm>

#include "foundation/file_exceptions.h"
#include "foundation/streams/read_stream.h"
#include "foundation/text/number_parsing.h"
#include "foundation/value_restorer.h"

namespace Trellis {
namespace {

char16_t ResolveReference(std::u16string_view name) {
  if (name.starts_with(u'#')) return char16_t(StringToLong(name.substr(1)));
  if (name == u"gt") return u'>';
  if (name == u"lt") return u'<';
  if (name == u"amp") return u'&';
  if (name == u"quot") return u'"';
  return u' ';
}

}  // namespace

TextReadStream::TextReadStream(FilePort& port, std::endian order, uint64_t start) {
  for (SReadStream stream(port, order, start); stream.GetRemaining() >= 2;) text_ += char16_t(stream.ReadUShort());
}

void TextReadStream::SetPosition(size_t position) {
  if (position > text_.size()) throw ReadOffEndException();
  position_ = last_position_ = position;
}

TextReadStream::Character TextReadStream::GetChar() {
  last_position_ = position_;
  return Decode();
}

TextReadStream::Character TextReadStream::PeekChar() {
  const Character next = GetChar();
  UngetChar();
  return next;
}

bool TextReadStream::Accept(std::u16string_view signs) {
  if (!GetRest().starts_with(signs)) return false;
  position_ += signs.size();
  return true;
}

char16_t TextReadStream::TakeUnit() {
  if (AtEnd()) throw ReadOffEndException();
  return text_[position_++];
}

std::u16string_view TextReadStream::TakeUnitsUntil(std::u16string_view set) {
  const std::u16string_view units = GetRest().substr(0, GetRest().find_first_of(set));
  position_ += units.size();
  return units;
}

std::u16string TextReadStream::ReadRun(std::u16string_view set, bool inside) {
  std::u16string run;
  while (!AtEnd()) {
    const Character next = GetChar();
    if (next.IsIn(set) != inside) {
      UngetChar();
      break;
    }
    run += next.unit;
  }
  return run;
}

TextReadStream::Character SGMLParserStream::Decode() {
  const char16_t unit = TakeUnit();
  if (!decodes_ || unit != u'&' || AtEnd() || GetRest().front() == u' ' || GetRest().front() == u'<') return {unit};
  const std::u16string_view name = TakeUnitsUntil(u"<>; ");
  Accept(u";");
  return {ResolveReference(name), true};
}

std::u16string SGMLParserStream::ReadWhitespaceAndComments() {
  const std::u16string_view rest = GetRest();
  size_t end = 0;
  while (true) {
    end = std::min(rest.find_first_not_of(kWhitespace, end), rest.size());
    if (!rest.substr(end).starts_with(u"--")) break;
    end = std::min(rest.find(u"--", end + 2), rest.size() - 2) + 2;
  }
  SetPosition(GetPosition() + end);
  return std::u16string(rest.substr(0, end));
}

std::u16string SGMLParserStream::ReadQuoted() { return ReadUpTo(GetChar() == u'"' ? u'"' : u'\''); }

std::u16string SGMLParserStream::ReadUpTo(char16_t closing) {
  const StValueRestorer<bool> decoding(decodes_, true);
  std::u16string text = ReadUntil({&closing, 1});
  Accept({&closing, 1});
  return text;
}

// A comment, a text in double quotes, or one character.
void SGMLParserStream::SkipOneThing() {
  if (GetRest().starts_with(u"--")) {
    SkipWhitespaceAndComments();
  } else if (GetRest().starts_with(u'"')) {
    SkipQuoted();
  } else {
    TakeUnit();
  }
}

void SGMLParserStream::SkipToTagEnd() {
  while (!AtEnd() && !Accept(u">")) {
    if (Accept(u"<[")) {
      SkipMarkedSection();
    } else if (Accept(u"<")) {
      if (!AtEnd()) TakeUnit();
    } else {
      SkipOneThing();
    }
  }
}

void SGMLParserStream::SkipMarkedSection() {
  for (size_t open = 1; open > 0 && !AtEnd();) {
    if (Accept(u"<![") || Accept(u"<[")) {
      ++open;
    } else if (Accept(u"]]>")) {
      --open;
    } else {
      SkipOneThing();
    }
  }
}

}  // namespace Trellis
