#include "platform/xml_reader.h"

#include <libxml/xmlreader.h>

#include <climits>
#include <memory>

namespace platform {
namespace {

constexpr size_t kMaxDepth = 100;

std::string ToString(const xmlChar* text) { return text ? reinterpret_cast<const char*>(text) : std::string(); }

XmlElement ReadStartTag(xmlTextReader* reader) {
  XmlElement element;
  element.name_space = ToString(xmlTextReaderConstNamespaceUri(reader));
  element.name = ToString(xmlTextReaderConstLocalName(reader));
  while (xmlTextReaderMoveToNextAttribute(reader) == 1) {
    if (xmlTextReaderIsNamespaceDecl(reader) == 1) continue;
    element.attributes.push_back({ToString(xmlTextReaderConstNamespaceUri(reader)),
                                  ToString(xmlTextReaderConstLocalName(reader)),
                                  ToString(xmlTextReaderConstValue(reader))});
  }
  xmlTextReaderMoveToElement(reader);
  return element;
}

}  // namespace

std::optional<XmlElement> ReadXml(std::string_view text) {
  if (text.size() > INT_MAX) return std::nullopt;
  const std::unique_ptr<xmlTextReader, void (*)(xmlTextReader*)> reader(
      xmlReaderForMemory(text.data(), int(text.size()), nullptr, nullptr,
                         XML_PARSE_NONET | XML_PARSE_NOERROR | XML_PARSE_NOWARNING),
      xmlFreeTextReader);
  if (!reader) return std::nullopt;

  XmlElement document;
  std::vector<XmlElement*> open = {&document};
  int status;
  while ((status = xmlTextReaderRead(reader.get())) == 1) {
    switch (xmlTextReaderNodeType(reader.get())) {
      case XML_READER_TYPE_ELEMENT: {
        if (open.size() > kMaxDepth) return std::nullopt;
        const bool is_empty = xmlTextReaderIsEmptyElement(reader.get()) == 1;
        XmlElement& element = open.back()->children.emplace_back(ReadStartTag(reader.get()));
        if (!is_empty) open.push_back(&element);
        break;
      }
      case XML_READER_TYPE_END_ELEMENT:
        open.pop_back();
        break;
      case XML_READER_TYPE_TEXT:
      case XML_READER_TYPE_CDATA:
      case XML_READER_TYPE_SIGNIFICANT_WHITESPACE:
        open.back()->text += ToString(xmlTextReaderConstValue(reader.get()));
        break;
      case XML_READER_TYPE_DOCUMENT_TYPE:
        return std::nullopt;
    }
  }
  if (status != 0 || document.children.empty()) return std::nullopt;
  return std::move(document.children.front());
}

}  // namespace platform
