#pragma once

#include <string_view>

#include "metadata/xmp/xmp_namespaces.h"
#include "metadata/xmp/xmp_object.h"

// A second name for a property, or for the main item of one that is a list. Only the property itself is stored.
struct XmpAlias {
  std::string_view schema;
  std::string_view name;
  std::string_view actual_schema;
  std::string_view actual_name;
  XmpForm actual_form;
};

inline constexpr XmpAlias kXmpAliases[] = {
    {XmpSchema::kEditor, "Copyright", XmpSchema::kDublinCore, "rights", XmpForm::kAlternatives},
    {XmpSchema::kEditor, "Caption", XmpSchema::kDublinCore, "description", XmpForm::kAlternatives},
    {XmpSchema::kEditor, "Author", XmpSchema::kDublinCore, "creator", XmpForm::kOrderedList},
    {XmpSchema::kEditor, "Title", XmpSchema::kDublinCore, "title", XmpForm::kAlternatives},
};
