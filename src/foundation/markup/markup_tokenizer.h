#pragma once

#include <string>

#include "foundation/markup/markup_stream.h"

namespace Trellis {

// Cuts SGML-like markup into its pieces and hands each to a handler; those here skip what they get. Nothing checks the
// structure: end tags aren't matched, and what isn't understood is passed over. Names hold letters, digits and "_".
class SGMLTokenizer {
 public:
  explicit SGMLTokenizer(SGMLParserStream& stream, bool skips_text = false)
      : stream_(stream), skips_text_(skips_text) {}
  virtual ~SGMLTokenizer() = default;

  void Parse();  // to the end of the stream

 protected:
  // Every run between markup, blank ones too. Inside a CDATA or INCLUDE section, "<" and "&" within a run are text.
  virtual void HandleText(const std::u16string& /*text*/) {}
  virtual void HandleComment(const std::u16string& /*with_its_dashes*/) {}

  // The stream stands behind the name; these read the rest of the tag. The last two get the name in capitals.
  virtual void HandleStartTag(const std::u16string& /*name*/) { stream_.SkipToTagEnd(); }
  virtual void HandleEndTag(const std::u16string& /*name*/) { stream_.SkipToTagEnd(); }
  virtual void HandleDeclaration(const std::u16string& /*name*/) { stream_.SkipToTagEnd(); }
  virtual void HandleProcessingInstruction(const std::u16string& /*name*/) { stream_.SkipToTagEnd(); }

  SGMLParserStream& GetStream() { return stream_; }

 private:
  void ParseText();
  void ParseMarkup();
  void ParseDeclaration();
  void ParseMarkedSection();
  bool AcceptSectionEnd();
  std::u16string ReadTagName();

  SGMLParserStream& stream_;
  bool skips_text_;
  size_t open_sections_ = 0;
};

}  // namespace Trellis
