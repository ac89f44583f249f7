#include "api/channel_procedures.h"

#include <algorithm>
#include <cstring>

#include "host/suites/procedures.h"

namespace {

void CopyRow(uint8_t* out, int out_step, const uint8_t* in, int in_step, int count) {
  if (out_step == 1 && in_step == 1) {
    std::memcpy(out, in, size_t(count));
  } else if (out_step == 1 && in_step == 4) {
    for (int x = 0; x < count; ++x) out[x] = in[x * 4];
  } else {
    for (int x = 0; x < count; ++x, out += out_step, in += in_step) *out = *in;
  }
}

// The editor never scales here: plug-ins ask for the same rectangle twice.
VDError ReadPixels(VDChannelPort port, const VDScaling* scaling, const VDRect* area, const VDPixelMemory* memory,
                   VDRect* written) {
  if (port == nullptr || std::memcmp(&scaling->source, &scaling->destination, sizeof(VDRect)) != 0)
    return kVDErrorBadParameter;
  return ReadSamples(*port, *area, *memory, written);
}

}  // namespace

VDChannelPortBody MakePort(const Picture& picture, int32_t channel_type) {
  constexpr int kBytesOfPixel = 4;
  const int component = channel_type == kVDChannelTransparency ? 3 : channel_type - kVDChannelRed;
  return {picture.rgba.data() + component, kBytesOfPixel};
}

VDError ReadSamples(const VDChannelPortBody& port, const VDRect& area, const VDPixelMemory& memory, VDRect* written) {
  constexpr int kBitsOfSample = 8;
  const Document& document = CurrentSession().document;
  *written = {std::max(area.top, 0), std::max(area.left, 0), std::min(area.bottom, document.height),
              std::min(area.right, document.width)};
  const int64_t offset = memory.bit_offset;
  if (memory.depth != kBitsOfSample || (memory.row_bits | memory.column_bits | offset) % kBitsOfSample != 0)
    return kVDErrorBadParameter;
  if (written->left >= written->right || written->top >= written->bottom) {
    *written = {};
    return kVDNoError;
  }
  auto* out = static_cast<uint8_t*>(memory.data) + offset / kBitsOfSample;
  out += (written->left - area.left) * int64_t(memory.column_bits / kBitsOfSample);
  for (int y = written->top; y < written->bottom; ++y) {
    const uint8_t* in = port.samples + (int64_t(y) * document.width + written->left) * port.step;
    CopyRow(out + (y - area.top) * (memory.row_bits / kBitsOfSample), memory.column_bits / kBitsOfSample, in, port.step,
            written->right - written->left);
  }
  return kVDNoError;
}

const VDChannelProcs kChannelProcs = {kSizeOf<VDChannelProcs>, 1, ReadPixels};
