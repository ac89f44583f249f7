// What the readers of both layouts of an animation have in common.
#pragma once

#include <functional>
#include <vector>

#include "foundation/streams/read_stream.h"
#include "imaging/core/animation/animation.h"

namespace Tamarind {

// An animation as a file gives it: nothing says that the parts fit together.
struct StoredAnimation {
  Animation::Frames frames = {};
  Animation::FrameSets frame_sets = {};
  Animation::CurrentFrames current_frames = {};
  FrameSetID current_set = kDocumentFrameSet;
};

// Makes it the image's animation, without what doesn't fit. The pending layer states have served then.
void InstallAnimation(CImage& image, StoredAnimation stored);
// Leaves the image one frame when `read` fails.
void ReadOrResetAnimation(CImage& image, const std::function<void()>& read);
// Brings the frames in line with what other programs have done to the layers.
void ReconcileFramesWithLayers(CImage& image, bool show_new_layers);

[[noreturn]] void ThrowObsoleteFrameInfo();

// The bytes behind a 32-bit length, which must end within the stream, as a stream of their own.
class FrameInfoPart {
 public:
  explicit FrameInfoPart(SReadStream& parent);

  SReadStream& GetStream() { return stream_; }

 private:
  std::vector<uint8_t> bytes_;
  SReadStream stream_;
};

}  // namespace Tamarind
