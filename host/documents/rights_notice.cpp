#include "host/documents/rights_notice.h"

#include <algorithm>

#include "host/big_endian.h"
#include "host/documents/exif_block.h"
#include "platform/text/xml_reader.h"

namespace {

const platform::XmlElement* FindRights(const platform::XmlElement& element) {
  if (element.name_space == "http://purl.org/dc/elements/1.1/" && element.name == "rights") return &element;
  for (const platform::XmlElement& child : element.children)
    if (const platform::XmlElement* found = FindRights(child)) return found;
  return nullptr;
}

// A text of its own, or a list with one for each language, the main one first.
std::string GetFirstText(const platform::XmlElement& element) {
  std::string text = MakePictureText(element.text);
  for (auto child = element.children.begin(); text.empty() && child != element.children.end(); ++child)
    text = GetFirstText(*child);
  return text;
}

std::string ReadIptcRecord(BigEndianReader record) {
  constexpr uint16_t kCopyrightNotice = 2 << 8 | 116;  // record and dataset
  while (true) {
    record.Get8();  // the mark that begins a dataset
    const uint16_t dataset = record.Get16();
    const std::string data = record.GetText(record.Get16());
    if (dataset == kCopyrightNotice) return MakePictureText(data);
  }
}

}  // namespace

std::string ReadXmpCopyright(std::string_view packet) {
  const std::optional<platform::XmlElement> xmp = platform::ReadXml(packet);
  const platform::XmlElement* rights = xmp ? FindRights(*xmp) : nullptr;
  return rights ? GetFirstText(*rights) : std::string();
}

std::string ReadIptcCopyright(std::span<const uint8_t> segment) {
  constexpr uint16_t kIptcRecord = 0x0404;
  BigEndianReader records(segment);
  try {
    while (records.Get8() != 0) continue;  // the editor's name
    while (true) {
      records.Get32();  // a signature
      const uint16_t id = records.Get16();
      const uint8_t name_length = records.Get8();
      records.GetBytes(name_length | 1);  // the length and the name fill whole pairs of bytes
      const uint32_t length = records.Get32();
      const std::span<const uint8_t> data = records.GetBytes(length);
      if (id == kIptcRecord) return ReadIptcRecord(BigEndianReader(data));
      records.GetBytes(length % 2);
    }
  } catch (const Failure&) {
    return {};
  }
}
