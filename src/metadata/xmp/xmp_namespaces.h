#pragma once

#include <string_view>

// The schemas of XMP properties, each known by its address.
namespace XmpSchema {

inline constexpr std::string_view kBasic = "http://ns.adobe.com/xap/1.0/";
inline constexpr std::string_view kThumbnails = "http://ns.adobe.com/xap/1.0/g/img/";
inline constexpr std::string_view kMedia = "http://ns.adobe.com/xap/1.0/mm/";  // identifiers and versions
inline constexpr std::string_view kResource = "http://ns.adobe.com/xap/1.0/sType/ResourceRef#";
inline constexpr std::string_view kRights = "http://ns.adobe.com/xap/1.0/rights/";
inline constexpr std::string_view kDublinCore = "http://purl.org/dc/elements/1.1/";
inline constexpr std::string_view kTIFF = "http://ns.adobe.com/tiff/1.0/";
inline constexpr std::string_view kEXIF = "http://ns.adobe.com/exif/1.0/";

// Our own: what the editor knows about a document, and what an export for the web adds.
inline constexpr std::string_view kEditor = "http://ns.trimwell.example/editor/1.0/";
inline constexpr std::string_view kWeb = "http://ns.trimwell.example/web/1.0/";

// What packets are made of.
inline constexpr std::string_view kRDF = "http://www.w3.org/1999/02/22-rdf-syntax-ns#";
inline constexpr std::string_view kXML = "http://www.w3.org/XML/1998/namespace";

struct Prefix {
  std::string_view schema;
  std::string_view prefix;
};

// The usual abbreviations.
inline constexpr Prefix kPrefixes[] = {
    {kBasic, "xmp"}, {kThumbnails, "xmpGImg"}, {kMedia, "xmpMM"},   {kResource, "stRef"}, {kDublinCore, "dc"},
    {kTIFF, "tiff"}, {kEXIF, "exif"},          {kEditor, "vandel"}, {kWeb, "coppice"},    {kRDF, "rdf"},
    {kXML, "xml"},   {kRights, "xmpRights"},
};

}  // namespace XmpSchema
