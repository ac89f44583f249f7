/*
 * Applies two adjustments whose colours come from their own records. The gradient map turns its
 * gradient into one ramp for each channel when it is read, and tiles are then mapped through
 * these. The photo filter keeps three XYZ factors, into which the colour of an older record is
 * converted, and thins them by the density each time a tile is drawn. Both write only their
 * settings, not what is derived from them.
 */
#include "imaging/colors/layers/gradient_map_photo_filter.h"

#include <algorithm>

#include "foundation/exceptions.h"
#include "foundation/streams/read_stream.h"
#include "foundation/streams/write_stream.h"
#include "imaging/pixels/adjustments/adjustment_tables.h"
#include "imaging/pixels/adjustments/tile_mapping.h"
#include "imaging/pixels/gradients/gradient_records.h"
#include "imaging/pixels/tiles/image_tile.h"
#include "platform/colors/xyz_pixels.h"

using Tamarind::ImageTile;
using Tamarind::XYZFactors;

namespace {

constexpr int16_t kGradientMapVersion = 1;
constexpr int16_t kPhotoFilterVersion = 3;  // the earlier ones hold a colour instead of its factors
// A factor of one, with 15 bits after the binary point; 16 bits thus reach almost to two.
constexpr uint32_t kClearGlass = 32768;

// The factors that turn white into this colour.
XYZFactors ReadFilterColor(SReadStream& record) {
  Tamarind::Color color;
  color.Read(record);
  const auto rgb = color.GetRGB8();
  const platform::BytePixel pixels[] = {{0, rgb[0], rgb[1], rgb[2]}, {0, 255, 255, 255}};
  platform::XYZPixel xyz[2];
  platform::ConvertSRGBToXYZ(pixels, xyz);
  // Dividing by white, converted in the same way, cancels the scale of the XYZ values. A component
  // of 10000 where white has 20000 gives 16384, a half; white itself gives clear glass. Element 0
  // isn't a colour component, so the factors start at 1.
  const auto factor = [&xyz](size_t i) { return uint16_t((xyz[0][i] * kClearGlass + xyz[1][i] / 2u) / xyz[1][i]); };
  return {factor(1), factor(2), factor(3)};
}

}  // namespace

CGradientMapAdjustmentLayer::CGradientMapAdjustmentLayer(const Tamarind::LayerBasics& basics, SReadStream& record)
    : AdjustmentLayer(basics) {
  Tamarind::RequireKnownAdjustment(record.ReadShort() == kGradientMapVersion);
  reverse_ = record.ReadBoolean();
  dither_ = record.ReadBoolean();
  ReadRecord(record, gradient_);
  // Needs the gradient and the direction, so it comes after both are read. The direction is built
  // into the ramps, which is why ApplyToTile passes on only the dithering.
  for (int channel = 0; channel < GetColorSpace()->GetChannelCount(); ++channel)
    ramps_.push_back(gradient_.GetRamp(reverse_, channel, GetColorSpace()));
}

void CGradientMapAdjustmentLayer::ApplyToTile(const ImageTile& source, ImageTile& destination) const {
  NanoTrellis::Require(destination.GetColorSpace() == GetColorSpace());
  Tamarind::GradientMapRamps ramps;
  // These plain pointers stay valid during the call because ramps_ owns the ramps.
  std::ranges::transform(ramps_, ramps.channels.begin(), [](const auto& ramp) { return ramp->data(); });
  destination.ApplyGradientMap(source, ramps, dither_);
}

void CGradientMapAdjustmentLayer::WriteData(SWriteStream& stream) const {
  stream.WriteShort(kGradientMapVersion);
  stream.WriteBoolean(reverse_);
  stream.WriteBoolean(dither_);
  WriteRecord(stream, gradient_);
}

namespace Tamarind {

PhotoFilterAdjustmentLayer::PhotoFilterAdjustmentLayer(const LayerBasics& basics, SReadStream& record)
    : AdjustmentLayer(basics) {
  const int16_t version = record.ReadShort();
  RequireKnownAdjustment(version >= 1 && version <= kPhotoFilterVersion);
  if (version == kPhotoFilterVersion) {
    for (uint16_t& factor : color_) factor = uint16_t(record.ReadULong());
  } else {
    color_ = ReadFilterColor(record);
  }
  // Kept as it came, even outside 0 to 100, and so written back; GetDensityColor limits it.
  density_ = record.ReadLong();
  preserve_luminosity_ = record.ReadBoolean();
}

XYZFactors PhotoFilterAdjustmentLayer::GetDensityColor() const {
  // The share of clear glass: 16384 at 50 percent, 0 at 100. The next step mixes it in with
  // rounding, so at 50 percent 65535 becomes 49151 and 5714 becomes 19241. The largest product,
  // 65535 * 32768, still fits 32 unsigned bits.
  const uint32_t clear = kClearGlass - (uint32_t(std::clamp(density_, 0, 100)) * kClearGlass + 50) / 100;
  XYZFactors factors = color_;
  for (uint16_t& factor : factors) factor = uint16_t(factor - (factor * clear + kClearGlass / 2) / kClearGlass + clear);
  return factors;
}

void PhotoFilterAdjustmentLayer::ApplyToTile(const ImageTile& source, ImageTile& destination) const {
  const XYZFactors factors = GetDensityColor();
  // The way through XYZ would clip those colours of Lab that no light has.
  if (factors == XYZFactors{kClearGlass, kClearGlass, kClearGlass}) return CopyColors(source, destination);
  ImageTile colors = destination.WithoutMask();
  colors.GetColorSpace()->ApplyPhotoFilter(source, colors, factors, preserve_luminosity_);
}

void PhotoFilterAdjustmentLayer::WriteData(SWriteStream& stream) const {
  stream.WriteShort(kPhotoFilterVersion);
  for (uint16_t factor : color_) stream.WriteLong(factor);
  stream.WriteLong(density_);
  stream.WriteBoolean(preserve_luminosity_);
}

}  // namespace Tamarind
