#pragma once

#include <string>

#include "foundation/streams/write_stream.h"
#include "html/text/output_charset.h"
#include "html/tree/document_tree.h"
#include "webdoc/output/output_settings.h"

namespace Vireo {

// Writes a tree as markup of any kind, every tag on a line of its own, in the encoding and letter case of the settings.
// A derived class knows a language's exceptions.
class UTreeWriter {
 public:
  explicit UTreeWriter(const TreeWriterSettings& settings);
  virtual ~UTreeWriter() = default;

  // An attribute that holds bytes, a list or a dictionary fails. Finishing the stream is the caller's part.
  void Write(SWriteStream& stream, const UTreeElement& document);

 protected:
  virtual void WriteElement(const UTreeElement& element);
  virtual void WriteAttributes(const UTreeElement& element);
  virtual void WriteData(const std::u16string& text, const UTreeElement& /*parent*/) { WriteText(text); }
  virtual void WriteBinary(const UTreeBinary&) {}

  // The first four are about elements, by their name; the last one is about attributes.
  virtual bool IsPreformatted(std::string_view) const { return true; }  // the start tag isn't indented
  virtual bool IndentsChildren(std::string_view) const { return true; }
  virtual bool ClosesInStartTag(std::string_view) const { return false; }
  virtual bool BreaksBeforeEndTag(std::string_view) const { return true; }
  virtual bool NeedsQuotes(std::string_view name, const Value& value) const;

  void WriteStartTag(const UTreeElement& element);
  void WriteAttribute(std::string_view name, const Value& value);
  void WriteChildren(const UTreeElement& element);
  void WriteEndTag(std::string_view name);
  // Long lines are folded at blanks, but never inside a script's string, where a line break would be an error.
  void WriteText(std::u16string_view text, TextPlace place = TextPlace::kMarkup);
  void WriteWhole(std::u16string_view text, TextPlace place = TextPlace::kMarkup);  // as it stands
  void StartLine(int32_t depth);

  int32_t GetDepth() const { return depth_; }
  const TreeWriterSettings& GetSettings() const { return settings_; }

 private:
  TreeWriterSettings settings_;
  OutputCharset charset_;
  std::u16string line_break_;
  std::string page_;
  int32_t depth_ = 0;
  size_t column_ = 0;  // characters since the last line break
  bool is_first_tag_ = true;
};

}  // namespace Vireo
