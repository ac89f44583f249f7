#include "optimise/targets/frames/frame_layer_image.h"

#include "imaging/core/image/layer_name.h"
#include "imaging/core/layers/indexed_layer.h"
#include "imaging/core/layers/pixel_layer.h"

CImage MakeFrameLayerImage(const Tamarind::ImageTileArray& pixels) {
  CImage image(pixels.GetBounds().right, pixels.GetBounds().bottom, pixels.GetColorSpace());
  image.AddLayer(std::make_unique<Tamarind::PixelLayer>(pixels, MakeNumberedLayerName(1)));
  return image;
}

CImage MakeFrameLayerImage(const Tamarind::Channel& indexes, const ColorTable& colors) {
  CImage image(indexes.GetBounds().right, indexes.GetBounds().bottom);
  Tamarind::IndexedLayer::Palette palette(colors.GetColors().begin(), colors.GetColors().end());
  image.AddLayer(std::make_unique<Tamarind::IndexedLayer>(indexes, std::move(palette), MakeNumberedLayerName(1)));
  return image;
}
