#include "host/documents/picture_texts.h"

#include "host/big_endian.h"
#include "host/documents/caption_property.h"
#include "host/documents/exif_block.h"
#include "platform/text/xml_reader.h"

namespace {

const platform::XmlElement* FindProperty(const platform::XmlElement& element, std::string_view name) {
  if (element.name_space == "http://purl.org/dc/elements/1.1/" && element.name == name) return &element;
  for (const platform::XmlElement& child : element.children)
    if (const platform::XmlElement* found = FindProperty(child, name)) return found;
  return nullptr;
}

// A text of its own, or a list with one for each language, the main one first.
std::string GetFirstText(const platform::XmlElement& element) {
  std::string text = MakePictureText(element.text);
  for (auto child = element.children.begin(); text.empty() && child != element.children.end(); ++child)
    text = GetFirstText(*child);
  return text;
}

// Several are joined as EXIF has them.
void AddAuthor(std::string& authors, const std::string& author) {
  if (!authors.empty() && !author.empty()) authors += "; ";
  authors += author;
}

void AddAuthors(std::string& authors, const platform::XmlElement& list) {
  AddAuthor(authors, MakePictureText(list.text));
  for (const platform::XmlElement& child : list.children) AddAuthors(authors, child);
}

void ReadIptcRecord(BigEndianReader record, PictureTexts& texts) {
  while (!record.AtEnd()) {
    record.Get8();  // the mark that begins a dataset
    const bool is_known = record.Get8() == kIptcApplicationRecord;
    const uint8_t dataset = record.Get8();
    const std::string text = MakePictureText(record.GetText(record.Get16()));
    if (!is_known) continue;
    if (dataset == kIptcAuthor) AddAuthor(texts.author, text);
    if (dataset == kIptcCopyright) texts.copyright = text;
    if (dataset == kIptcCaption) texts.caption = text;
  }
}

}  // namespace

PictureTexts ReadXmpTexts(std::string_view packet) {
  PictureTexts texts;
  const std::optional<platform::XmlElement> xmp = platform::ReadXml(packet);
  if (!xmp) return texts;
  if (const platform::XmlElement* caption = FindProperty(*xmp, "description")) texts.caption = GetFirstText(*caption);
  if (const platform::XmlElement* authors = FindProperty(*xmp, "creator")) AddAuthors(texts.author, *authors);
  if (const platform::XmlElement* rights = FindProperty(*xmp, "rights")) texts.copyright = GetFirstText(*rights);
  return texts;
}

PictureTexts ReadIptcTexts(std::span<const uint8_t> editor_records) {
  constexpr uint16_t kIptcRecord = 0x0404;
  PictureTexts texts;
  BigEndianReader records(editor_records);
  try {
    while (!records.AtEnd()) {
      records.Get32();  // a signature
      const uint16_t id = records.Get16();
      const uint8_t name_length = records.Get8();
      records.GetBytes(name_length | 1);  // the length and the name fill whole pairs of bytes
      const uint32_t length = records.Get32();
      const std::span<const uint8_t> data = records.GetBytes(length);
      if (id == kIptcRecord) ReadIptcRecord(BigEndianReader(data), texts);
      records.GetBytes(length % 2);
    }
  } catch (const Failure&) {  // what came before the damage counts
  }
  return texts;
}

void FillInTexts(PictureTexts& texts, const PictureTexts& others) {
  for (std::string PictureTexts::*text : {&PictureTexts::caption, &PictureTexts::author, &PictureTexts::copyright})
    if ((texts.*text).empty()) texts.*text = others.*text;
}
