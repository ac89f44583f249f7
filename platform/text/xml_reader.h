#pragma once

#include <optional>
#include <string>
#include <string_view>
#include <vector>

namespace platform {

// Names come without prefix, with the address of their namespace instead.
struct XmlAttribute {
  std::string name_space;
  std::string name;
  std::string value;
};

struct XmlElement {
  std::string name_space;
  std::string name;
  std::vector<XmlAttribute> attributes;  // without the declarations of namespaces
  std::vector<XmlElement> children;
  std::string text;  // its own, without that of its children
};

// The root element of an XML document. There is none when the text isn't well-formed, has a document type (the place
// for entities, which could lead to other files) or nests too deeply.
std::optional<XmlElement> ReadXml(std::string_view text);

}  // namespace platform
