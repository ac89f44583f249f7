#include "target_settings/settings_names.h"

#include "foundation/values/descriptor.h"

namespace {

constexpr EnumCode kFileFormatNames[] = {{0, "GIF"}, {1, "JPEG"}, {2, "PNG8"}, {3, "PNG24"},
                                         {7, "SWF"}, {8, "SVG"},  {9, "WBMP"}};
constexpr EnumCode kDitherNames[] = {{0, "none"}, {1, "diffusion"}, {2, "pattern"}, {4, "noise"}, {5, "fastDiffusion"}};
constexpr EnumCode kReductionNames[] = {{0, "adaptive"},        {1, "selective"},     {2, "perceptual"},
                                        {3, "macintoshSystem"}, {4, "windowsSystem"}, {5, "web"},
                                        {6, "custom"},          {7, "fileBased"},     {11, "fast"}};

template <class Enum>
Atom NameOf(Enum code) {
  for (const EnumCode& row : GetNames(code).codes)
    if (row.code == int32_t(code)) return MakeDescriptorKey(row.value);
  return {};
}

template <class Enum>
Enum CodeOf(Atom name) {
  for (const EnumCode& row : GetNames(Enum()).codes)
    if (DescriptorKeysEqual(row.value, name)) return Enum(row.code);
  return Enum(0);
}

}  // namespace

EnumCodeTable GetNames(FileFormat) { return {"FileFormat", kFileFormatNames}; }
EnumCodeTable GetNames(DitherAlgorithm) { return {"DitherAlgorithm", kDitherNames}; }
EnumCodeTable GetNames(ReductionAlgorithm) { return {"ReductionAlgorithm", kReductionNames}; }

Atom FileFormatName(FileFormat format) { return NameOf(format); }
Atom DitherAlgorithmName(DitherAlgorithm algorithm) { return NameOf(algorithm); }
Atom ReductionAlgorithmName(ReductionAlgorithm algorithm) { return NameOf(algorithm); }

FileFormat FileFormatFromName(Atom name) { return CodeOf<FileFormat>(name); }
DitherAlgorithm DitherAlgorithmFromName(Atom name) { return CodeOf<DitherAlgorithm>(name); }
ReductionAlgorithm ReductionAlgorithmFromName(Atom name) { return CodeOf<ReductionAlgorithm>(name); }

void SetDitherAlgorithmEnum(ValueDictionary& descriptor, Atom key, DitherAlgorithm algorithm) {
  SetDescriptorEnum(descriptor, key, GetNames(algorithm), int32_t(algorithm));
}

void SetReductionAlgorithmEnum(ValueDictionary& descriptor, Atom key, ReductionAlgorithm algorithm) {
  SetDescriptorEnum(descriptor, key, GetNames(algorithm), int32_t(algorithm));
}
