#include "imaging/pixels/patterns/pattern.h"

#include <algorithm>
#include <mutex>

#include "foundation/values/uuid_generator.h"
#include "imaging/pixels/colors/rgb_color_space.h"
#include "imaging/pixels/tiles/channel_buffer.h"
#include "imaging/pixels/tiles/image_tile_array.h"
#include "imaging/pixels/tiles/tile_walk.h"
#include "imaging/suites/blend/blend_suite.h"

namespace Tamarind {
namespace {

Channel MakeLuminance(const ImageTileArray& pixels) {
  Channel luminance(pixels.GetBounds());
  StScratchBuffer memory(kTileBytes);
  pixels.ProcessTilesConst(pixels.GetBounds(), [&](const ImageTile& tile) {
    ChannelBuffer gray(tile.GetBounds(), memory.data(), kTileRowBytes);
    pixels.GetColorSpace()->ExtractGray(tile, gray);
    luminance.WriteBuffer(gray);
    return true;
  });
  return luminance;
}

Channel MatteWithWhite(Channel gray, const Channel& alpha) {
  StScratchBuffer weights(kTileBytes);
  gray.ProcessTiles(gray.GetBounds(), [&](const GRect& piece, uint8_t* pixels, ptrdiff_t row_bytes) {
    alpha.ReadPixels(piece, weights.data(), kTileRowBytes);
    BlendSuite::ScaleTowardFull8(pixels, pixels, weights.data(), piece.Height(), piece.Width(), row_bytes, row_bytes,
                                 kTileRowBytes);
    return true;
  });
  return gray;
}

// A channel that the first of several threads makes for all.
class LazyChannel {
 public:
  template <class Make>
  const Channel& Get(Make make) const {
    const std::lock_guard lock(mutex_);
    if (!channel_) channel_ = make();
    return *channel_;
  }

 private:
  mutable std::mutex mutex_;
  mutable std::optional<Channel> channel_;
};

}  // namespace

struct VDPattern::Picture {
  explicit Picture(const ImageTileArray& source) : pixels(source) {}

  const ImageTileArray pixels;
  LazyChannel luminance;
  LazyChannel white_matte;
};

VDPattern::VDPattern() : mode_(ImageMode::kRGB) {
  // Every set of layer effects holds three empty patterns.
  static const auto empty = std::make_shared<const Picture>(ImageTileArray(RGBColorSpace::Instance()));
  picture_ = empty;
}

VDPattern::VDPattern(const ColorSpace* space) : VDPattern() {
  if (!space) return;
  mode_ = space->GetImageMode();
  SetPixels(ImageTileArray(space));
}

void VDPattern::RequireID() {
  if (id_.IsNil()) id_ = NewTimeBasedUuid();
}

void VDPattern::SetName(const NanoTrellis::UnicodeString& name) {
  name_ = name;
  RequireID();
}

bool VDPattern::IsEmpty() const { return GetTile().GetBounds().IsEmpty(); }

const ImageTileArray& VDPattern::GetTile() const { return picture_->pixels; }

void VDPattern::SetTile(const ImageTileArray& pixels) {
  if (!IsEmpty() && !(GetTile() == pixels)) id_ = {};
  mode_ = pixels.GetColorSpace()->GetImageMode();
  SetPixels(pixels);
  RequireID();
}

void VDPattern::SetPixels(const ImageTileArray& pixels) { picture_ = std::make_shared<const Picture>(pixels); }

const Channel& VDPattern::GetLuminanceChannel() const {
  return picture_->luminance.Get([this] { return MakeLuminance(GetTile()); });
}

const Channel& VDPattern::GetWhiteMatteChannel() const {
  if (!GetTile().HasAlpha()) return GetLuminanceChannel();
  return picture_->white_matte.Get(
      [this] { return MatteWithWhite(GetLuminanceChannel(), GetTile().GetChannel(kAlphaChannel)); });
}

bool VDPattern::IsEquivalent(const VDPattern& other) const {
  if (id_ == other.id_) return IsEmpty() == other.IsEmpty();
  return mode_ == other.mode_ && GetTile() == other.GetTile();
}

bool operator==(const VDPattern& a, const VDPattern& b) {
  return a.id_ == b.id_ && a.name_ == b.name_ && a.mode_ == b.mode_ && a.IsEmpty() == b.IsEmpty();
}

const VDPattern* FindPattern(const VDPatternList& list, const UUID& id) {
  const auto found = std::ranges::find(list, id, &VDPattern::GetID);
  return found == list.end() ? nullptr : &*found;
}

bool AddPattern(VDPatternList& list, const VDPattern& pattern) {
  if (pattern.IsEmpty() || FindPattern(list, pattern.GetID())) return false;
  list.push_back(pattern);
  return true;
}

}  // namespace Tamarind
