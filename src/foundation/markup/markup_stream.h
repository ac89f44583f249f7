#pragma once

#include <bit>
#include <string>
#include <string_view>

#include "foundation/streams/file_port.h"

namespace Trellis {

// Scans a text character by character. Asking for a character at the end raises ReadOffEndException; the operations on
// runs stop there instead.
class TextReadStream {
 public:
  // One that a reference stood for ("&lt;") is always text: it equals no sign of the markup and belongs to no set.
  struct Character {
    char16_t unit;
    bool from_reference = false;

    bool operator==(char16_t sign) const { return unit == sign && !from_reference; }
    bool IsIn(std::u16string_view set) const { return !from_reference && set.find(unit) != set.npos; }
  };

  static constexpr std::u16string_view kWhitespace = u"\r\n\t ";
  static constexpr std::u16string_view kNameCharacters =
      u"ABCDEFGHIJKLMNOPQRSTUVWXYZabcdefghijklmnopqrstuvwxyz_0123456789";

  explicit TextReadStream(std::u16string text) : text_(std::move(text)) {}
  TextReadStream(FilePort& port, std::endian order, uint64_t start = 0);  // of 16-bit units, from that byte on
  virtual ~TextReadStream() = default;

  size_t GetPosition() const { return position_; }  // in units
  void SetPosition(size_t position);
  bool AtEnd() const { return position_ == text_.size(); }

  Character GetChar();
  void UngetChar() { position_ = last_position_; }  // the one just got
  Character PeekChar();
  bool Accept(std::u16string_view signs);  // passes over them when they stand next, as they are

  // The character that ends a run stays unread.
  std::u16string ReadWhile(std::u16string_view set) { return ReadRun(set, true); }
  std::u16string ReadUntil(std::u16string_view set) { return ReadRun(set, false); }
  std::u16string ReadName() { return ReadWhile(kNameCharacters); }
  void SkipWhile(std::u16string_view set) { ReadWhile(set); }
  void SkipUntil(std::u16string_view set) { ReadUntil(set); }

 protected:
  virtual Character Decode() { return {TakeUnit()}; }

  char16_t TakeUnit();
  std::u16string_view TakeUnitsUntil(std::u16string_view set);
  std::u16string_view GetRest() const { return std::u16string_view(text_).substr(position_); }

 private:
  std::u16string ReadRun(std::u16string_view set, bool inside);

  std::u16string text_;
  size_t position_ = 0;
  size_t last_position_ = 0;
};

// Adds what SGML has inside and around tags: references, texts in quotes, comments and marked sections. It forgives: an
// unknown reference is a blank, and what isn't closed ends with the text. Only "&#" without a decimal number fails.
class SGMLParserStream : public TextReadStream {
 public:
  using TextReadStream::TextReadStream;

  void SetDecoding(bool decodes_references) { decodes_ = decodes_references; }

  // A comment runs from "--" to "--".
  std::u16string ReadWhitespaceAndComments();
  void SkipWhitespaceAndComments() { ReadWhitespaceAndComments(); }

  // Reads from the next character to its like. For ReadQuoted, anything but a double quote opens like an apostrophe.
  std::u16string ReadQuoted();
  void SkipQuoted() { ReadUpTo(GetChar().unit); }

  void SkipToTagEnd();       // and over the ">"; one in double quotes or in a comment doesn't count
  void SkipMarkedSection();  // from behind its "[" to behind its "]]>", with those inside it
  bool AtMarkedSectionEnd() { return Accept(u"]>"); }  // behind a "]"; passes over the rest when it is

 protected:
  Character Decode() override;

 private:
  std::u16string ReadUpTo(char16_t closing);
  void SkipOneThing();

  bool decodes_ = true;
};

}  // namespace Trellis
