/*
 * Puts animation data that was read from a file into an image. InstallAnimation repairs the maps,
 * replaces those of the animation, drops pending layer states, sees to it that the document's set
 * has a frame, and loads patterns. ReadOrResetAnimation runs a reader and, if it throws, installs
 * an empty animation before passing the exception on. ReconcileFramesWithLayers belongs after the
 * install, since it fits the installed frames to the layers.
 */
#include "imaging/persistence/frames/stored_animation.h"

#include <algorithm>

#include "imaging/core/image/image.h"
#include "imaging/persistence/frames/frame_layer_records.h"
#include "imaging/persistence/layer_extra_data.h"

namespace Tamarind {

namespace {

// A frame goes to the first set that names it, once; one that no set names is lost.
StoredAnimation Repair(StoredAnimation stored) {
  StoredAnimation sound;
  stored.frames.erase(kNoFrame);
  stored.frame_sets.try_emplace(kDocumentFrameSet);
  for (const auto& [id, frame_set] : stored.frame_sets) {
    if (id < kDocumentFrameSet) continue;  // it would stand for the current one
    CFrameSet& kept = sound.frame_sets[id] = {.loop_count = frame_set.loop_count};
    // Extracting takes the frame out of the stored map, so a second mention gives an empty node,
    // which isn't inserted. A set of 5, 7, 5 becomes 5, 7.
    for (const FrameID frame : frame_set.frames)
      if (sound.frames.insert(stored.frames.extract(frame)).inserted) kept.frames.push_back(frame);
    // In a set of 3 frames, 9 becomes 2. In an empty set the inner minimum is at most -1, and the
    // result is 0.
    sound.current_frames[id] = std::max(0, std::min(stored.current_frames[id], int32_t(kept.frames.size()) - 1));
    if (id == stored.current_set && !kept.frames.empty()) sound.current_set = id;
  }
  return sound;
}

// Frames name the place of a path, and the path's record holds it only roughly, or was changed.
void FollowVectorMask(Animation& animation, const CLayer& layer) {
  const CFrameInfo& current = animation.GetCurrentFrameRecord();
  if (!layer.HasVectorMask() || !current.HasLayer(layer.GetLayerID())) return;
  const GPoint stored = animation.GetEffectiveLayerSettings(current, layer.GetLayerID()).VectorMaskOffset();
  // Both places are clamped before the subtraction, so it can't overflow. If the frame has (10, 0)
  // and the layer (14, 0), the other records move by (4, 0).
  const GPoint offset = OffsetStoredPlace(layer.GetVectorMaskOffset()) - OffsetStoredPlace(stored);
  if (offset == GPoint{}) return;
  animation.ModifyLayerIn(Animation::Records::kOtherFrames, layer.GetLayerID(),
                          [&](const CFrameInfo&, CLayerSettings& settings) {
                            settings.SetVectorMaskOffset(OffsetStoredPlace(settings.VectorMaskOffset(), offset));
                          });
}

std::vector<uint8_t> ReadPart(SReadStream& parent) {
  const uint32_t length = parent.ReadULong();
  if (length > parent.GetRemaining()) ThrowObsoleteFrameInfo();
  return parent.ReadBlock(length);
}

}  // namespace

void InstallAnimation(CImage& image, StoredAnimation stored) {
  StoredAnimation sound = Repair(std::move(stored));
  Animation& animation = GetAnimation(image);
  animation.SetFrameMaps(std::move(sound.frames), std::move(sound.frame_sets), std::move(sound.current_frames),
                         sound.current_set);
  animation.GetPendingLayerStates().clear();
  if (animation.GetFrameCount(kDocumentFrameSet) == 0) animation.InsertNewFrame(0, kDocumentFrameSet);
  LoadFramePatterns(image);
}

void ReadOrResetAnimation(CImage& image, const std::function<void()>& read) {
  try {
    read();
  } catch (...) {
    InstallAnimation(image, {});
    throw;
  }
}

void ReconcileFramesWithLayers(CImage& image, bool show_new_layers) {
  Animation& animation = GetAnimation(image);
  for (int32_t position = 0; position < image.GetLayerCount(); ++position) {
    CLayer& layer = image.GetLayer(position);
    FollowVectorMask(animation, layer);
    const LayerExtraData* extra = LayerExtraData::Find(layer);
    if (!extra || !extra->HasFrameData()) animation.ImageDidAddLayer(layer, show_new_layers || layer.IsBackground());
  }
}

void ThrowObsoleteFrameInfo() {
  NanoTrellis::ThrowOperationFailedText(
      "$$$/Err/Coppice/TargetSettings/BadInternalVersionFrameInfo=The animation settings are in an obsolete format.");
}

// Takes the whole part from the parent at once. The stream reads from bytes_, so it is usable just
// as long as this object lives.
FrameInfoPart::FrameInfoPart(SReadStream& parent) : bytes_(ReadPart(parent)), stream_(bytes_, parent.GetByteOrder()) {}

}  // namespace Tamarind
