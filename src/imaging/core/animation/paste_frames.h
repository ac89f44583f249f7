// Copies frames from one animation to another, or within one.
#pragma once

#include <memory>

#include "imaging/core/animation/frame_edit_scope.h"
#include "imaging/core/image_ids.h"

class CImage;

// Some frames of an image. With a copy of its own it outlasts changes of the image, as a clipboard must.
class CImageFramesRef {
 public:
  CImageFramesRef(CImage& image, FrameSetID frame_set, FrameIndexes frames, bool make_copy = false);
  ~CImageFramesRef();

  CImage& GetImage() const { return copy_ ? *copy_ : *original_; }
  FrameSetID GetFrameSet() const { return frame_set_; }
  const FrameIndexes& GetFrames() const { return frames_; }
  bool IsOfSameImage(const CImageFramesRef& other) const { return original_ == other.original_; }

 private:
  CImage* original_;
  std::unique_ptr<CImage> copy_;
  FrameSetID frame_set_;
  FrameIndexes frames_;
};

namespace Tamarind {

// Where frames go among the selected ones. Those that find no frame to go over or to replace are inserted behind them.
enum class PasteMode : int32_t {
  kOver = 0,  // layers that the source doesn't know keep their look, and the frames their timing
  kBefore = 1,
  kAfter = 2,
  kReplace = 3,  // selected frames that are left over are deleted
};

struct PasteOptions {
  PasteMode mode = PasteMode::kOver;
  bool as_new_layers = false;   // else only layers that the destination has under the same ID take part
  bool one_link_group = false;  // the new layers are linked all together, not as in the source
};

// Answers where the frames have gone. Nothing happens when a frame set is missing or only one of the images is indexed,
// and a failure leaves the destination as it was.
FrameIndexes PasteFrames(const CImageFramesRef& source, const CImageFramesRef& destination,
                         const PasteOptions& options);

}  // namespace Tamarind
