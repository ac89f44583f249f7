// What the editor reads of the plug-in without running it: the property list, and the names of what a recording holds.
// The compiler puts both together; api/entry_point.h has their form.
#include <array>
#include <cstdint>
#include <span>
#include <string_view>

#include "api/entry_point.h"
#include "api/export_terms.h"

using namespace export_terms;
using namespace std::string_view_literals;

namespace {

constexpr uint32_t kExportClass = Code("EWeb");
constexpr uint16_t kTerminologyID = 16000;

class ResourceWriter {
 public:
  constexpr void PutByte(size_t byte) { bytes[size++] = uint8_t(byte); }
  constexpr void PutShort(size_t number) {
    PutByte(number);
    PutByte(number >> 8);
  }
  constexpr void PutLong(uint32_t number) {
    PutShort(number);
    PutShort(number >> 16);
  }
  constexpr void PutText(std::string_view text) {
    for (char letter : text) PutByte(uint8_t(letter));
  }
  constexpr void PutCounted(std::string_view text, std::string_view more = {}) {
    PutByte(text.size() + more.size());
    PutText(text);
    PutText(more);
  }

  std::array<uint8_t, 8192> bytes{};
  size_t size = 0;
};

template <void (*kWrite)(ResourceWriter&)>
consteval auto MakeResource() {
  constexpr ResourceWriter kWritten = [] {
    ResourceWriter out;
    kWrite(out);
    return out;
  }();
  std::array<uint8_t, kWritten.size> bytes{};
  for (size_t i = 0; i < bytes.size(); ++i) bytes[i] = kWritten.bytes[i];
  return bytes;
}

// A property takes `length` bytes: what its data leave of them is zero, which also ends a text.
constexpr void PutProperty(ResourceWriter& out, uint32_t key, uint32_t length, const auto& put_data) {
  for (uint32_t number : {kVDSignature, key, 0u, length}) out.PutLong(number);
  const size_t end = out.size + length;
  put_data();
  if (out.size > end) throw "a property is longer than it says";
  out.size = end;
}

constexpr void WritePropertyList(ResourceWriter& out) {
  constexpr uint32_t kCount = 10, kInterfaceVersion = 4 << 16, kExportFlags = 0x80;
  constexpr std::string_view kModes = "\xF8\xC0";  // from the highest bit on: modes 0 to 4, 8 and 9
  out.PutShort(1);
  out.PutLong(0);
  out.PutLong(kCount);
  PutProperty(out, Code("kind"), 4, [&] { out.PutLong(Code("7QEM")); });
  PutProperty(out, kVDPluginNameProperty, 20, [&] { out.PutCounted("Trimwell..."); });
  PutProperty(out, Code("znam"), 44, [&] { out.PutCounted("$$$/PluginName/Trimwell=Trimwell..."); });
  PutProperty(out, kVDPluginCategoryProperty, 24, [&] { out.PutCounted("** Export For Web **"); });
  PutProperty(out, Code("vers"), 4, [&] { out.PutLong(kInterfaceVersion); });
  PutProperty(out, kVDPluginEntryProperty, 12, [&] { out.PutText(kVDEntryPointName); });
  PutProperty(out, kVDPluginModesProperty, 4, [&] { out.PutText(kModes); });
  PutProperty(out, Code("hstm"), 28, [&] {
    for (uint32_t number : {0u, kExportClass, Code("null")}) out.PutLong(number);
    out.PutShort(kTerminologyID);
    out.PutText("Trimwell");
  });
  PutProperty(out, Code("enbl"), 140, [&] {
    out.PutText(
        "in (VNDEL_ImageMode, GrayScaleMode, Gray16Mode, DuotoneMode, IndexedMode, RGBMode, RGB48Mode, CMYKMode, "
        "CMYK64Mode, LabMode, Lab48Mode)");
  });
  PutProperty(out, Code("expf"), 4, [&] { out.PutLong(kExportFlags); });
}

// Names are keys of translations; here stands what follows this beginning.
constexpr std::string_view kNamePrefix = "$$$/TMW/Automation/";
constexpr uint32_t kText = Code("TEXT"), kBoolean = Code("bool"), kInteger = Code("long");

constexpr struct {
  uint32_t key;
  uint32_t type;
  std::string_view name;
} kKeys[] = {
    {kVDKeyOperation, kVDTypeOperation, "keyOperation=Operation"},
    {kVDKeyFormat, kVDTypeFormat, "keyFormat=Format"},
    {kVDKeyDither, kVDTypeDither, "keyDither=Dither Algorithm"},
    {kVDKeyReduction, kVDTypeReduction, "keyReduction=Reduction Algorithm"},
    {kVDKeyReductionChannel, kText, "keyReductionModChannelName=Reduction Modification Channel Name"},
    {kVDKeyReductionEmphasizeText, kBoolean, "keyReductionEmphasizeTextLayers=Reduction Channel Text Layers"},
    {kVDKeyReductionEmphasizeVectors, kBoolean, "keyReductionEmphasizeVectorLayers=Reduction Channel Vector Layers"},
    {kVDKeyNamedPalette, kText, "keyFileBasedPalette=File-based Colors"},
    {kVDKeyCustomPalette, Code("tdta"), "keyKQCustomPalette=Custom Colors"},
    {kVDKeyTransparency, kBoolean, "keyTransparency=Transparency"},
    {kVDKeyTransparencyDither, kVDTypeDither, "keyTransparencyDither=Transparency Dither Algorithm"},
    {kVDKeyTransparencyDitherAmount, kInteger, "keyTransparencyDitherAmount=Transparency Dither Amount"},
    {kVDKeyInterlaced, kBoolean, "keyInterlace=Interlaced"},
    {kVDKeyMatte, kBoolean, "keyMatte=Matte"},
    {kVDKeyAutoReduce, kBoolean, "keyAutoReduce=Auto Reduce"},
    {kVDKeyOptimized, kBoolean, "keyOptimized=Optimized"},
    {kVDKeyWebShift, kInteger, "keyWebShift=Web Shift"},
    {kVDKeyColors, kInteger, "keyNumberOfColors=Number Of Colors"},
    {kVDKeyQuality, kInteger, "keyQuality=Quality"},
    {kVDKeyQualityChannel, kText, "keyQualityModChannelName=Quality Modification Channel Name"},
    {kVDKeyQualityStrength, kInteger, "keyQualityModChannelStrengthUI=Quality Modification Channel Strength"},
    {kVDKeyQualityEmphasizeText, kBoolean, "keyQualityEmphasizeTextLayers=Quality Channel Text Layers"},
    {kVDKeyQualityEmphasizeVectors, kBoolean, "keyQualityEmphasizeVectorLayers=Quality Channel Vector Layers"},
    {kVDKeyDitherAmount, kInteger, "keyDitherAmount=Dither Amount"},
    {kVDKeyDitherChannel, kText, "keyDitherModChannelName=Dither Modification Channel Name"},
    {kVDKeyDitherStrength, kInteger, "keyDitherModChannelStrengthUI=Dither Modification Channel Strength"},
    {kVDKeyDitherEmphasizeText, kBoolean, "keyDitherEmphasizeTextLayers=Dither Channel Text Layers"},
    {kVDKeyDitherEmphasizeVectors, kBoolean, "keyDitherEmphasizeVectorLayers=Dither Channel Vector Layers"},
    {Code("Cmpr"), kInteger, "keyCompression=Compression"},
    {kVDKeyLossy, kInteger, "keyLoss=Lossy"},
    {kVDKeyLossyChannel, kText, "keyLossyModChannelName=Lossy Modification Channel Name"},
    {kVDKeyLossyStrength, kInteger, "keyLossyModChannelStrengthUI=Lossy Modification Channel Strength"},
    {kVDKeyLossyEmphasizeText, kBoolean, "keyLossyEmphasizeTextLayers=Lossy Channel Text Layers"},
    {kVDKeyLossyEmphasizeVectors, kBoolean, "keyLossyEmphasizeVectorLayers=Lossy Channel Vector Layers"},
    {kVDKeyPasses, kInteger, "keyNumberOfPasses=Number Of Passes"},
    {kVDKeyBlur, Code("doub"), "keyBlur=Blur"},
    {kVDKeyEmbedProfile, kBoolean, "keyEmbedICCProfile=Embed ICC Profile"},
    {kVDKeyMatteRed, kInteger, "keyMatteColorRed=Matte Color Red"},
    {kVDKeyMatteGreen, kInteger, "keyMatteColorGreen=Matte Color Green"},
    {kVDKeyMatteBlue, kInteger, "keyMatteColorBlue=Matte Color Blue"},
    {kVDKeyHorizontalScale, Code("UntF"), "keyHorizontalScaling=Horizontal Scaling"},
    {kVDKeyVerticalScale, Code("UntF"), "keyVerticalScaling=Vertical Scaling"},
    {kVDKeySaveHTML, kBoolean, "keySaveHTML=Save HTML File"},
    {kVDKeySaveImages, kBoolean, "keySaveImages=Save Image Files"},
    {kVDKeyDestination, Code("Pth "), "keyIn=In"},
};

// In the order of the enumerations' values.
constexpr std::array kFormatNames = {"GIF89a=GIF89a"sv, "JPEG=JPEG"sv, "PNG8=PNG-8"sv, "PNG24=PNG-24"sv, "WBMP=WBMP"sv};
constexpr std::array kDitherNames = {"None=None"sv, "Diffusion=Diffusion"sv, "Pattern=Pattern"sv,
                                     "WhiteNoise=White Noise"sv, "BlueNoise=Blue Noise"sv};
constexpr std::array kReductionNames = {"Adaptive=Adaptive"sv,
                                        "Selective=Selective"sv,
                                        "Perceptual=Perceptual"sv,
                                        "MacintoshSystem=Macintosh System"sv,
                                        "WindowsSystem=Windows System"sv,
                                        "Web=Web"sv,
                                        "Custom=Custom"sv,
                                        "FileBased=File-based"sv};
constexpr std::array kOperationNames = {"Save=Save"sv, "Remember=Remember"sv};
static_assert(kFormatNames.size() == kFormats.size());
static_assert(kDitherNames.size() == kDithers.size());
static_assert(kReductionNames.size() == kReductions.size());
static_assert(kOperationNames.size() == kOperations.size());

// What follows the name of a key.
constexpr void PutKey(ResourceWriter& out, uint32_t key, uint32_t type, std::string_view description) {
  constexpr uint16_t kReadAndWrite = 0x1000;
  out.PutLong(key);
  out.PutLong(type);
  out.PutCounted(description);
  out.PutShort(kReadAndWrite);
}

constexpr void PutClass(ResourceWriter& out) {
  out.PutCounted("Trimwell");
  out.PutLong(kExportClass);
  out.PutCounted("");
  out.PutShort(1 + std::size(kKeys));
  out.PutCounted("<Inheritance>");
  PutKey(out, Code("c@#^"), Code("Expr"), "parent class export");
  for (const auto& [key, type, name] : kKeys) {
    out.PutCounted(kNamePrefix, name);
    PutKey(out, key, type, "");
  }
  out.PutShort(0);  // elements
}

constexpr void PutEnumeration(ResourceWriter& out, const EnumType& enumeration,
                              std::span<const std::string_view> names) {
  out.PutLong(enumeration.type);
  out.PutShort(enumeration.values.size());
  for (size_t i = 0; i < enumeration.values.size(); ++i) {
    out.PutCounted(kNamePrefix, names[i]);
    out.PutLong(enumeration.values[i].id);
    out.PutCounted("");
  }
}

constexpr void WriteTerminology(ResourceWriter& out) {
  out.PutShort(1);
  for (size_t version : {1, 0}) out.PutByte(version);
  for (size_t number : {0, 0, 1}) out.PutShort(number);  // language, script, suites
  out.PutCounted("Orvane");
  out.PutCounted("");
  out.PutLong(kExportClass);
  for (size_t number : {1, 1, 0, 1}) out.PutShort(number);  // level, version, events, classes
  PutClass(out);
  for (size_t number : {0, 4}) out.PutShort(number);  // comparisons, enumerations
  PutEnumeration(out, kFormatValues, kFormatNames);
  PutEnumeration(out, kDitherValues, kDitherNames);
  PutEnumeration(out, kReductionValues, kReductionNames);
  PutEnumeration(out, kOperationValues, kOperationNames);
}

}  // namespace

// No code refers to them: the linker is told their names, and the compiler that they are used, or link-time
// optimisation would leave them out.
extern "C" {
[[gnu::used, gnu::section(kVDPropertyListSection)]] extern constexpr auto kPluginPropertyList =
    MakeResource<WritePropertyList>();
[[gnu::used, gnu::section(kVDTerminologySection)]] extern constexpr auto kPluginTerminology =
    MakeResource<WriteTerminology>();
}
