#include "api/color_space_suite.h"

#include "host/documents/color_conversion.h"
#include "host/suites/procedures.h"

namespace {

VDError Convert8(int32_t source_space, int32_t destination_space, VDColor8* colors, int64_t count) {
  if (source_space == destination_space) return kVDNoError;
  if (destination_space != kVDColorSpaceRGB || count < 0) return kVDErrorUnimplemented;
  const std::span<uint8_t> bytes(colors->components, size_t(count) * sizeof(VDColor8));
  if (source_space == kVDColorSpaceCMYK) {
    ConvertInks(bytes);
  } else if (source_space == kVDColorSpaceLab) {
    ConvertLab(bytes);
  } else {
    return kVDErrorUnimplemented;
  }
  return kVDNoError;
}

}  // namespace

const VDColorSpaceSuite kColorSpaceSuite = {kSizeOf<VDColorSpaceSuite>, 1, Convert8};
