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
    {XmpSchema::kTIFF, "Copyright", XmpSchema::kDublinCore, "rights", XmpForm::kAlternatives},
    {XmpSchema::kTIFF, "ImageDescription", XmpSchema::kDublinCore, "description", XmpForm::kAlternatives},
    {XmpSchema::kTIFF, "Artist", XmpSchema::kDublinCore, "creator", XmpForm::kOrderedList},
    {XmpSchema::kTIFF, "Software", XmpSchema::kBasic, "CreatorTool", XmpForm::kText},
    {XmpSchema::kTIFF, "DateTime", XmpSchema::kBasic, "ModifyDate", XmpForm::kText},
    {XmpSchema::kEXIF, "DateTimeDigitized", XmpSchema::kBasic, "CreateDate", XmpForm::kText},
};

// Null for a name that stands for itself.
constexpr const XmpAlias* FindXmpAlias(std::string_view schema, std::string_view name) {
  for (const XmpAlias& alias : kXmpAliases)
    if (alias.name == name && alias.schema == schema) return &alias;
  return nullptr;
}
