#pragma once

#include <cstdint>
#include <functional>
#include <span>
#include <string>
#include <string_view>
#include <vector>

#include "foundation/values/value.h"

// A layout resource is a text in the layout language, or a document that wraps one and adds what the language can't
// say: the entries of a popup, the attachments of an item. A view names its extra data with `xml_data: 'id'`.
//
//   <LOMREANIMATE>
//     <LOMDESCRIPTION><![CDATA[ … ]]></LOMDESCRIPTION>
//     <EXTRADATA id="sizes"><entries><ENTRYITEM value="1" title="…"/></entries></EXTRADATA>
//   </LOMREANIMATE>
//
// The text may hold // and /* */ comments, which begin inside quotes too, and #include "Name.lom".
struct LayoutDocument {
  std::string text;                         // without comments, with what it includes
  std::vector<ValueDictionary> extra_data;  // each with its "id"; those of included documents first
};

using LayoutLoader = std::function<std::span<const uint8_t>(std::string_view name)>;
std::span<const uint8_t> LoadLayoutResource(std::string_view name);

bool IsReanimationDocument(std::span<const uint8_t> resource);

// A layout that includes itself, or more than any dialog needs, fails an assertion.
LayoutDocument PreprocessLayout(std::span<const uint8_t> resource, const LayoutLoader& load = LoadLayoutResource);

// The attributes of an element. "children", "entries" and "itemGroups" below it become lists of dictionaries under
// these names; any other element's attributes are merged in.
ValueDictionary ExtraDataToDictionary(const ValueDictionary& element);
