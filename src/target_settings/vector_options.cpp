#include "target_settings/vector_options.h"

#include <algorithm>

#include "foundation/exceptions.h"
#include "foundation/values/descriptor.h"

namespace {

constexpr EnumCode kFontSubsetting[] = {{1, "none"},
                                        {2, "glyphsOnly"},
                                        {3, "commonEnglishOnly"},
                                        {4, "glyphsPlusEnglish"},
                                        {5, "commonRomanOnly"},
                                        {6, "glyphsPlusCommonRoman"},
                                        {7, "entireFont"}};
constexpr EnumCode kSVGDTD[] = {{-1, "svg10"},        {0, "svg11"},      {1, "svgtiny11"},
                                {2, "svgtinyplus11"}, {3, "svgbasic11"}, {4, "svgtiny12"}};
constexpr EnumCode kSVGFontType[] = {{0, "fontcef"}, {1, "fontsvg"}, {2, "fontout"}};
constexpr EnumCode kImageLocation[] = {{1, "embed"}, {2, "link"}};
constexpr EnumCode kSVGEncoding[] = {{1, "iso8859"}, {2, "utf8"}, {3, "utf16"}};
constexpr EnumCode kSVGStyleType[] = {{1, "inLine"}, {2, "entity"}, {3, "css"}, {4, "presentation"}};
constexpr EnumCode kLayerExport[] = {{1, "wholeFile"}, {2, "layersToFrames"}};

void ReadChoice(const ValueDictionary& options, Atom key, const EnumCodeTable& table, int32_t& code) {
  if (DescriptorHasKey(options, key)) code = GetDescriptorEnumCode(options, key, table);
}

}  // namespace

constexpr EnumCodeTable kFontSubsettingCodes = {"FontSubsetting", kFontSubsetting};
constexpr EnumCodeTable kSVGDTDCodes = {"SVGDTD", kSVGDTD};
constexpr EnumCodeTable kSVGFontTypeCodes = {"SVGFontType", kSVGFontType};
constexpr EnumCodeTable kImageLocationCodes = {"ImageLocation", kImageLocation};
constexpr EnumCodeTable kSVGEncodingCodes = {"SVGEncoding", kSVGEncoding};
constexpr EnumCodeTable kSVGStyleTypeCodes = {"SVGStyleType", kSVGStyleType};
constexpr EnumCodeTable kLayerExportCodes = {"LayerExport", kLayerExport};

Atom GetEnumTypeKey(const EnumCodeTable& table) { return MakeDescriptorKey(table.type); }

Atom GetEnumValueKey(const EnumCodeTable& table, int32_t code) {
  const auto entry = std::ranges::find(table.codes, code, &EnumCode::code);
  return entry != table.codes.end() ? MakeDescriptorKey(entry->value) : Atom();
}

int32_t GetEnumCodeOfKey(const EnumCodeTable& table, Atom key) {
  for (const EnumCode& entry : table.codes)
    if (DescriptorKeysEqual(entry.value, key)) return entry.code;
  return 0;
}

SVGExportOptions::SVGExportOptions(const ValueDictionary& extra_options) {
  try {
    ReadChoice(extra_options, "svgFontSubsetting", kFontSubsettingCodes, font_subsetting);
    ReadChoice(extra_options, "svgDTD", kSVGDTDCodes, dtd);
    ReadChoice(extra_options, "svgFontType", kSVGFontTypeCodes, font_type);
    ReadChoice(extra_options, "svgImageLocation", kImageLocationCodes, image_location);
    ReadChoice(extra_options, "svgEncoding", kSVGEncodingCodes, encoding);
    ReadChoice(extra_options, "svgStyleType", kSVGStyleTypeCodes, style_type);
    ReadDescriptorKey(extra_options, "svgCompress", compress);
    ReadDescriptorKey(extra_options, "svgDecimals", decimals);
    ReadDescriptorKey(extra_options, "svgOptimize", optimize);
  } catch (const NanoTrellis::StringException&) {  // the rest keeps its defaults
  }
}

SWFExportOptions::SWFExportOptions(const ValueDictionary& extra_options) {
  try {
    ReadChoice(extra_options, "swfLayerExport", kLayerExportCodes, layer_export);
    ReadDescriptorKey(extra_options, "swfFrameRate", frame_rate);
    ReadDescriptorKey(extra_options, "swfLoop", loop);
    ReadDescriptorKey(extra_options, "swfReadOnly", read_only);
    ReadDescriptorKey(extra_options, "swfCurveQuality", curve_quality);
    ReadDescriptorKey(extra_options, "swfAppearance", appearance);
    ReadDescriptorKey(extra_options, "swfCompress", compress);
    ReadDescriptorKey(extra_options, "swfOutlineText", outline_text);
    ReadDescriptorKey(extra_options, "swfPlayerVersion", player_version);
  } catch (const NanoTrellis::StringException&) {  // the rest keeps its defaults
  }
}
