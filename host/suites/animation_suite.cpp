#include "api/animation_suite.h"

#include "host/suites/procedures.h"

namespace {

const Frame* FindFrame(int32_t index) {
  const std::vector<Frame>& frames = CurrentSession().document.frames;
  return index >= 0 && size_t(index) < frames.size() ? &frames[size_t(index)] : nullptr;
}

int32_t CountFrames() { return int32_t(CurrentSession().document.frames.size()); }
int32_t GetCurrentFrame() { return 0; }
int32_t GetLoopCount() { return CurrentSession().document.loops; }

VDError GetFrameDelay(int32_t index, int32_t* hundredths) {
  const Frame* frame = FindFrame(index);
  if (frame == nullptr) return kVDErrorBadParameter;
  *hundredths = frame->delay;
  return kVDNoError;
}

VDError GetFrameDisposal(int32_t index, uint8_t* disposal) {
  const Frame* frame = FindFrame(index);
  if (frame == nullptr) return kVDErrorBadParameter;
  *disposal = uint8_t(frame->disposal);
  return kVDNoError;
}

VDError ReadFramePixels(int32_t index, int32_t channel_type, const VDRect* area, const VDPixelMemory* memory,
                        VDRect* written) {
  *written = {};
  const Session& session = CurrentSession();
  if (session.is_canceled()) return kVDErrorFrameStop;
  const Frame* frame = FindFrame(index);
  const bool is_transparency = channel_type == kVDChannelTransparency;
  const bool is_color = channel_type >= kVDChannelRed && channel_type <= kVDChannelBlue;
  if (frame == nullptr || (!is_color && !is_transparency)) return kVDErrorBadParameter;
  if (is_transparency && !session.document.has_transparency) return kVDNoError;
  return ReadSamples(MakePort(frame->picture, channel_type), *area, *memory, written);
}

}  // namespace

const VDAnimationSuite kAnimationSuite = {kSizeOf<VDAnimationSuite>,
                                          1,
                                          CountFrames,
                                          GetCurrentFrame,
                                          GetLoopCount,
                                          GetFrameDelay,
                                          GetFrameDisposal,
                                          ReadFramePixels};
