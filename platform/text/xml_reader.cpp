#include "platform/text/xml_reader.h"

#include <libxml/xmlreader.h>

#include <climits>
#include <memory>
#include <stdexcept>

#include "platform/late_library.h"

namespace platform {
namespace {

constexpr size_t kMaxDepth = 100;

// With the Unicode tables that it brings along, it would take a fifth of a small export's time.
void* GetXmlLibrary() {
  constexpr const char* kFileName = LIBXML_VERSION < 21400 ? "libxml2.so.2" : "libxml2.so.16";
  static void* const library = LoadLateLibrary(kFileName);
  if (!library) throw std::runtime_error(std::string(kFileName) + " could not be loaded.");
  return library;
}

// Each place looks its function up once.
#define LIBXML(name)                                                        \
  [] {                                                                      \
    static const auto function = LATE_FUNCTION(GetXmlLibrary(), xml##name); \
    return function;                                                        \
  }()

std::string ToString(const xmlChar* text) { return text ? reinterpret_cast<const char*>(text) : std::string(); }

XmlElement ReadStartTag(xmlTextReader* reader) {
  XmlElement element;
  element.name_space = ToString(LIBXML(TextReaderConstNamespaceUri)(reader));
  element.name = ToString(LIBXML(TextReaderConstLocalName)(reader));
  while (LIBXML(TextReaderMoveToNextAttribute)(reader) == 1) {
    if (LIBXML(TextReaderIsNamespaceDecl)(reader) == 1) continue;
    element.attributes.push_back({ToString(LIBXML(TextReaderConstNamespaceUri)(reader)),
                                  ToString(LIBXML(TextReaderConstLocalName)(reader)),
                                  ToString(LIBXML(TextReaderConstValue)(reader))});
  }
  LIBXML(TextReaderMoveToElement)(reader);
  return element;
}

}  // namespace

std::optional<XmlElement> ReadXml(std::string_view text) {
  if (text.size() > INT_MAX) return std::nullopt;
  const std::unique_ptr<xmlTextReader, void (*)(xmlTextReader*)> reader(
      LIBXML(ReaderForMemory)(text.data(), int(text.size()), nullptr, nullptr,
                              XML_PARSE_NONET | XML_PARSE_NOERROR | XML_PARSE_NOWARNING),
      LIBXML(FreeTextReader));
  if (!reader) return std::nullopt;

  XmlElement document;
  std::vector<XmlElement*> open = {&document};
  int status;
  while ((status = LIBXML(TextReaderRead)(reader.get())) == 1) {
    switch (LIBXML(TextReaderNodeType)(reader.get())) {
      case XML_READER_TYPE_ELEMENT: {
        if (open.size() > kMaxDepth) return std::nullopt;
        const bool is_empty = LIBXML(TextReaderIsEmptyElement)(reader.get()) == 1;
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
        open.back()->text += ToString(LIBXML(TextReaderConstValue)(reader.get()));
        break;
      case XML_READER_TYPE_DOCUMENT_TYPE:
        return std::nullopt;
    }
  }
  if (status != 0 || document.children.empty()) return std::nullopt;
  return std::move(document.children.front());
}

}  // namespace platform
