#include "metadata/xmp/xmp_packet.h"

#include <algorithm>
#include <map>

#include "foundation/text/native_text.h"
#include "metadata/xmp/xmp_aliases.h"
#include "metadata/xmp/xmp_namespaces.h"
#include "platform/lookup.h"
#include "platform/text/code_units.h"
#include "platform/text/xml_reader.h"

using platform::XmlElement;

namespace {

struct ListForm {
  XmpForm form;
  std::string_view element;
};
constexpr ListForm kListForms[] = {
    {XmpForm::kList, "Bag"}, {XmpForm::kOrderedList, "Seq"}, {XmpForm::kAlternatives, "Alt"}};

// For elements and attributes; the latter would lose tabs and line ends that aren't written as numbers.
std::string Escape(std::string_view text) {
  constexpr std::pair<char32_t, const char*> kReferences[] = {
      {'&', "&amp;"}, {'<', "&lt;"}, {'>', "&gt;"}, {'"', "&quot;"}, {'\t', "&#9;"}, {'\n', "&#10;"}, {'\r', "&#13;"}};
  const std::u16string units = NativeToWString(text);  // where halves of a pair come together
  std::string escaped;
  for (std::u16string_view rest = units; !rest.empty();) {
    const char32_t character = platform::TakeCharacter(rest);
    if (const char* reference = platform::LookUp(kReferences, character)) {
      escaped += reference;
    } else {
      const bool is_forbidden = platform::IsSurrogate(character) || platform::IsForbiddenInMarkup(character);
      platform::AppendCharacter(escaped, is_forbidden ? U'\uFFFD' : character);
    }
  }
  return escaped;
}

std::string MakeAttribute(std::string_view name, std::string_view value) {
  return " " + std::string(name) + "=\"" + Escape(value) + '"';
}

std::string MakeElement(std::string_view name, std::string_view attributes, std::string_view content) {
  std::string element = "<" + std::string(name) + std::string(attributes);
  if (content.empty()) return element + "/>";
  return element + ">" + std::string(content) + "</" + std::string(name) + ">";
}

class PacketWriter {
 public:
  std::string Write(const XmpObject& xmp) {
    const std::string description = MakeDescription(xmp, MakeAttribute("rdf:about", ""));
    std::string namespaces = MakeAttribute("xmlns:rdf", XmpSchema::kRDF);
    for (const auto& [schema, prefix] : prefixes_) namespaces += MakeAttribute("xmlns:" + prefix, schema);
    // The host knows our files by this beginning.
    return "<?xpacket begin=\"\uFEFF\" id=\"W5M0MpCehiHzreSzNTczkc9d\"?>" +
           MakeElement("x:xmpmeta", MakeAttribute("xmlns:x", "adobe:ns:meta/"),
                       MakeElement("rdf:RDF", namespaces, description)) +
           "<?xpacket end=\"w\"?>";
  }

 private:
  // Simple texts take the least space as attributes.
  std::string MakeDescription(const XmpObject& fields, std::string attributes) {
    std::string elements;
    for (const XmpProperty& property : fields.GetProperties()) {
      const std::string name = GetPrefix(property.schema) + ":" + property.name;
      if (property.value.form == XmpForm::kText && property.value.language.empty()) {
        attributes += MakeAttribute(name, property.value.text);
      } else {
        elements += MakeValue(name, property.value);
      }
    }
    return MakeElement("rdf:Description", attributes, elements);
  }

  std::string MakeValue(std::string_view name, const XmpValue& value) {
    return MakeElement(name, value.language.empty() ? "" : MakeAttribute("xml:lang", value.language),
                       MakeContent(value));
  }

  std::string MakeContent(const XmpValue& value) {
    if (value.form == XmpForm::kText) return Escape(value.text);
    if (value.form == XmpForm::kStructure) return MakeDescription(value.fields, {});
    std::string items;
    for (const XmpValue& item : value.items) items += MakeValue("rdf:li", item);
    const ListForm& list = *std::ranges::find(kListForms, value.form, &ListForm::form);
    return MakeElement("rdf:" + std::string(list.element), {}, items);
  }

  const std::string& GetPrefix(std::string_view schema) {
    std::string& prefix = prefixes_[std::string(schema)];
    if (prefix.empty()) {
      const auto* known = std::ranges::find(XmpSchema::kPrefixes, schema, &XmpSchema::Prefix::schema);
      prefix = known != std::end(XmpSchema::kPrefixes) ? std::string(known->prefix)
                                                       : "ns" + std::to_string(prefixes_.size());
    }
    return prefix;
  }

  std::map<std::string, std::string> prefixes_;  // of the schemas in use
};

bool IsRDF(const XmlElement& element, std::string_view name) {
  return element.name_space == XmpSchema::kRDF && element.name == name;
}

const std::string* FindAttribute(const XmlElement& element, std::string_view name_space, std::string_view name) {
  for (const platform::XmlAttribute& attribute : element.attributes)
    if (attribute.name_space == name_space && attribute.name == name) return &attribute.value;
  return nullptr;
}

bool IsSchema(std::string_view name_space) {
  return !name_space.empty() && name_space != XmpSchema::kRDF && name_space != XmpSchema::kXML;
}

XmpValue ReadValue(const XmlElement& element);

// When a property stands under both of its names, the value under its own counts.
void AddField(XmpObject& fields, std::string_view schema, std::string_view name, XmpValue value) {
  if (!FindXmpAlias(schema, name) || !fields.Has(schema, name)) fields.Set(schema, name, std::move(value));
}

void ReadFields(const XmlElement& resource, XmpObject& fields) {
  for (const platform::XmlAttribute& attribute : resource.attributes)
    if (IsSchema(attribute.name_space))
      AddField(fields, attribute.name_space, attribute.name, XmpValue(attribute.value));
  for (const XmlElement& child : resource.children)
    if (IsSchema(child.name_space)) AddField(fields, child.name_space, child.name, ReadValue(child));
}

// A structure, or a value with notes about it, of which we keep the value alone.
XmpValue ReadResource(const XmlElement& resource) {
  if (const std::string* value = FindAttribute(resource, XmpSchema::kRDF, "value")) return XmpValue(*value);
  for (const XmlElement& child : resource.children)
    if (IsRDF(child, "value")) return ReadValue(child);
  XmpObject fields;
  ReadFields(resource, fields);
  return XmpValue(std::move(fields));
}

XmpValue ReadContent(const XmlElement& element) {
  const std::string* parse_type = FindAttribute(element, XmpSchema::kRDF, "parseType");
  if (parse_type && *parse_type == "Resource") return ReadResource(element);
  if (const std::string* address = FindAttribute(element, XmpSchema::kRDF, "resource")) return XmpValue(*address);
  if (element.children.empty()) {
    const bool is_structure = std::ranges::any_of(
        element.attributes, [](const platform::XmlAttribute& attribute) { return IsSchema(attribute.name_space); });
    return is_structure ? ReadResource(element) : XmpValue(element.text);
  }
  const XmlElement& content = element.children.front();
  for (const ListForm& list : kListForms) {
    if (!IsRDF(content, list.element)) continue;
    std::vector<XmpValue> items;
    for (const XmlElement& item : content.children) items.push_back(ReadValue(item));
    return XmpValue(list.form, std::move(items));
  }
  return ReadResource(content);
}

XmpValue ReadValue(const XmlElement& element) {
  XmpValue value = ReadContent(element);
  if (const std::string* language = FindAttribute(element, XmpSchema::kXML, "lang")) value.language = *language;
  return value;
}

}  // namespace

std::string WriteXmpPacket(const XmpObject& xmp) { return PacketWriter().Write(xmp); }

std::optional<XmpObject> ReadXmpPacket(std::string_view packet) {
  const std::optional<XmlElement> root = platform::ReadXml(packet);
  if (!root) return std::nullopt;
  const XmlElement* rdf = &*root;  // the element around it may be missing
  if (!IsRDF(*rdf, "RDF") && !rdf->children.empty()) rdf = &rdf->children.front();
  if (!IsRDF(*rdf, "RDF")) return std::nullopt;
  XmpObject xmp;
  for (const XmlElement& description : rdf->children) ReadFields(description, xmp);
  return xmp;
}
