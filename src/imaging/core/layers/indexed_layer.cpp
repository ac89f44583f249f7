/*
 * Keeps a plane of palette indexes and presents it as RGB with alpha. A read copies the indexes
 * into the caller's buffer and replaces them there through a table made from the palette, while a
 * write accepts indexes only. The plane is stored relative to the layer's origin, so image
 * coordinates are shifted on the way in and out. Resizing and scaling report nothing themselves;
 * ExpandToImage wraps its resize in ChangeLayer for that.
 */
#include "imaging/core/layers/indexed_layer.h"

#include <algorithm>

#include "imaging/core/layers/placed_channel.h"
#include "imaging/pixels/colors/rgb_color_space.h"
#include "imaging/pixels/scaling/resample_channel.h"
#include "imaging/pixels/tiles/image_tile.h"
#include "imaging/suites/memory/memory_suite.h"

namespace Tamarind {

IndexedLayer::IndexedLayer(const Channel& indexes, Palette palette, const LayerName& name, LayerID id)
    : CLayer(LayerType::kIndexed, RGBColorSpace::Instance(), name, id),
      indexes_(indexes),
      palette_(std::move(palette)) {}

IndexedLayer& IndexedLayer::operator=(const IndexedLayer& other) {
  if (this == &other) return *this;
  // The origin comes with the base class's state and the plane is relative to it, so both change
  // inside one ChangeLayer, which measures the reach before and after.
  ChangeLayer(ChangeReason::kWholeLayer, [&] {
    palette_ = other.palette_;
    CLayer::operator=(other);
    indexes_ = other.indexes_;
  });
  return *this;
}

Channel IndexedLayer::GetIndexChannel() const { return MovedBy(indexes_, GetOrigin()); }

void IndexedLayer::SetIndexChannel(const Channel& indexes) {
  // With the origin at (10, 5), a plane that begins at (10, 5) in the image is stored from (0, 0).
  ChangeLayer(ChangeReason::kWholeLayer, [&] { indexes_ = MovedBy(indexes, GPoint{} - GetOrigin()); });
}

void IndexedLayer::SetPalette(Palette palette) {
  ChangeLayer(ChangeReason::kWholeLayer, [&] { palette_ = std::move(palette); });
}

void IndexedLayer::WriteIndexBuffer(ChannelBuffer& buffer) {
  WriteBufferAt(indexes_, GetOrigin(), buffer);
  InvalidatePixels(buffer.GetBounds(), ChangeReason::kWholeLayer);
}

void IndexedLayer::FillIndexRect(const GRect& rect, uint8_t index) {
  indexes_.FillRect(rect.MovedBy(GPoint{} - GetOrigin()), index);
  InvalidatePixels(rect, ChangeReason::kWholeLayer);
}

void IndexedLayer::SetChannelBuffer(ChannelBuffer& buffer, int channel, ChannelValues values) {
  if (values == ChannelValues::kIndexes && channel != kAlphaChannel && channel != kLayerMaskChannel)
    WriteIndexBuffer(buffer);
}

std::array<uint8_t, 256> IndexedLayer::MakeTable(int channel) const {
  constexpr uint8_t NativeQuad::*kColors[] = {&NativeQuad::red, &NativeQuad::green, &NativeQuad::blue};
  std::array<uint8_t, 256> table;
  // These values remain for indexes beyond the palette: with two colours, indexes 2 to 255 are
  // white with alpha 0.
  table.fill(channel == kAlphaChannel ? 0 : 255);
  if (channel >= int(std::size(kColors))) return table;  // in a CMYK image: no black ink
  const uint8_t NativeQuad::*part = channel == kAlphaChannel ? &NativeQuad::alpha : kColors[channel];
  for (size_t index = 0; index < std::min(palette_.size(), table.size()); ++index) table[index] = palette_[index].*part;
  return table;
}

void IndexedLayer::GetTile(ImageTile& tile) const {
  for (int channel = tile.HasMask() ? kAlphaChannel : 0; channel < tile.GetChannelCount(); ++channel) {
    ChannelBuffer plane(tile, channel);
    GetChannelBuffer(plane, channel);
    // GetChannelBuffer leaves the plane constant when the tile misses the layer, so it is
    // materialized here in any case.
    plane.Materialize();
  }
}

void IndexedLayer::GetChannelBuffer(ChannelBuffer& buffer, int channel) const {
  buffer.SetConstant(channel == kAlphaChannel ? 0 : 255);
  const GRect inside = buffer.GetBounds().Intersection(GetBounds());
  if (inside.IsEmpty()) return;
  // The constant has to be in memory before a part is overwritten, as it remains the value of the
  // pixels outside the layer.
  buffer.Materialize();
  ChannelBuffer part = buffer.GetPartForWriting(inside);
  GetIndexChannel().ReadPixels(inside, part.GetBase(), part.GetRowBytes());
  MemorySuite::LookupRect(part.GetBase(), part.GetBase(), inside.Height(), inside.Width(), part.GetRowBytes(),
                          part.GetRowBytes(), MakeTable(channel).data());
}

void IndexedLayer::SetPixelBounds(const GRect& rect) {
  if (rect != GetBounds()) indexes_ = Resized(indexes_, rect.MovedBy(GPoint{} - GetOrigin()), 0);
}

// Index 0 has a colour, so that the layer shows where it didn't before.
void IndexedLayer::ExpandToImage() {
  NanoTrellis::Require(GetImage() != nullptr);
  if (GetBounds().Contains(GetImageRect())) return;
  ChangeLayer(ChangeReason::kWholeLayer, [&] { SetPixelBounds(GetImageRect().Union(GetBounds())); });
}

GPoint IndexedLayer::RebasePixels() {
  // Shifts the plane by the present origin, so it has to run before the base class does its part.
  indexes_ = GetIndexChannel();
  return CLayer::RebasePixels();
}

void IndexedLayer::ScalePixels(const GRect& to, ResampleMethod, LProgressScope* progress) {
  // The requested method is ignored: a blend of indexes 2 and 4 would give 3, which may be an
  // unrelated colour.
  indexes_ = ResampleChannel(indexes_, indexes_.GetBounds(), to.MovedBy(GPoint{} - GetOrigin()),
                             ResampleMethod::kNearest, progress);
}

}  // namespace Tamarind
