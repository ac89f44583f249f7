// The adjustments of a tile, which its colour space carries out.
#include "imaging/pixels/tiles/image_tile.h"

namespace Tamarind {

void ImageTile::ApplyGradientMap(const ImageTile& source, const GradientMapRamps& ramps, bool dither) {
  // The tile called is the destination, and its own space does the work, so the source has to be
  // laid out in the same way.
  space_->ApplyGradientMap(source, *this, ramps, dither);
}

void ImageTile::ApplyLuminosityTable(const ImageTile& source, const uint8_t* table) {
  // The RGB space looks up whatever this table holds by luminance, so curves other than a
  // threshold can go this way too.
  space_->ApplyThreshold(source, *this, table);
}

void ImageTile::ApplyBalanceTables(const ImageTile& source, const ColorBalanceTables& tables) {
  space_->ApplyColorBalance(source, *this, tables);
}

void ImageTile::ApplySelectiveColor(const ImageTile& source, const SelectiveColorTables& tables) {
  space_->ApplySelectiveColor(source, *this, tables);
}

void ImageTile::ApplyMixer(const ImageTile& source, const MixerWeights& weights) {
  space_->ApplyChannelMixer(source, *this, weights);
}

void ImageTile::ApplyLightnessTables(const ImageTile& source, const ColorizeTables& tables) {
  space_->ApplyColorize(source, *this, tables);
}

void ImageTile::ApplyHueSaturation(const ImageTile& source, const HueSaturationTables& tables) {
  space_->ApplyHueSaturation(source, *this, tables);
}

void ImageTile::ApplyLuminosityMask(ChannelBuffer& mask, const uint8_t* table, bool weigh_by_tile_mask) const {
  // Here the tile is what is read and the mask is what is passed to be changed, the other way
  // round from the methods above.
  space_->ApplyGrayBlendRange(*this, mask, table, weigh_by_tile_mask);
}

}  // namespace Tamarind
