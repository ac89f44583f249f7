#include "imaging/core/layers/indexed_layer.h"

#include <algorithm>

#include "imaging/core/pixels/channel_buffer.h"
#include "imaging/core/pixels/image_tile.h"
#include "imaging/core/pixels/rgb_color_space.h"
#include "imaging/core/scaling/resample_channel.h"
#include "imaging/suites/memory/memory_suite.h"

namespace Tamarind {

IndexedLayer::IndexedLayer(const Channel& indexes, Palette palette, const LayerName& name, LayerID id)
    : CLayer(LayerType::kIndexed, RGBColorSpace::Instance(), name, id),
      indexes_(indexes),
      palette_(std::move(palette)) {}

Channel IndexedLayer::GetIndexChannel() const {
  Channel indexes = indexes_;
  indexes.SetOrigin(GetBounds().Origin());
  return indexes;
}

std::array<uint8_t, 256> IndexedLayer::MakeTable(int channel) const {
  constexpr uint8_t NativeQuad::*kColors[] = {&NativeQuad::red, &NativeQuad::green, &NativeQuad::blue};
  const uint8_t NativeQuad::*part = channel == kAlphaChannel ? &NativeQuad::alpha : kColors[channel];
  std::array<uint8_t, 256> table;
  table.fill(channel == kAlphaChannel ? 0 : 255);
  for (size_t index = 0; index < std::min(palette_.size(), table.size()); ++index) table[index] = palette_[index].*part;
  return table;
}

void IndexedLayer::GetTile(ImageTile& tile) const {
  for (int channel = tile.HasMask() ? kAlphaChannel : 0; channel < tile.GetChannelCount(); ++channel) {
    ChannelBuffer plane(tile, channel);
    GetChannelBuffer(plane, channel);
    plane.Materialize();
  }
}

void IndexedLayer::GetChannelBuffer(ChannelBuffer& buffer, int channel) const {
  buffer.SetConstant(channel == kAlphaChannel ? 0 : 255);
  const GRect inside = buffer.GetBounds().Intersection(GetBounds());
  if (inside.IsEmpty()) return;
  buffer.Materialize();
  ChannelBuffer part = buffer.GetPartForWriting(inside);
  GetIndexChannel().ReadPixels(inside, part.GetBase(), part.GetRowBytes());
  MemorySuite::LookupRect(part.GetBase(), part.GetBase(), inside.Height(), inside.Width(), part.GetRowBytes(),
                          part.GetRowBytes(), MakeTable(channel).data());
}

void IndexedLayer::SetPixelBounds(const GRect& rect) {
  if (rect == GetBounds()) return;
  const GRect bounds = rect.MovedBy(GPoint{} - GetOrigin());
  const GRect kept = bounds.Intersection(indexes_.GetBounds());
  Channel resized(bounds, 0);
  if (!kept.IsEmpty()) resized.CopyFrom(indexes_, kept, kept.Origin());
  indexes_ = resized;
}

void IndexedLayer::ScalePixels(const GRect& to, ResampleMethod, LProgressScope* progress) {
  indexes_ = ResampleChannel(indexes_, indexes_.GetBounds(), to.MovedBy(GPoint{} - GetOrigin()),
                             ResampleMethod::kNearest, progress);
}

}  // namespace Tamarind
