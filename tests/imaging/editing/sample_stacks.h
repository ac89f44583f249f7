// Stacks of layers, and ways to look at their composite.
#pragma once

#include <gtest/gtest.h>

#include <algorithm>
#include <cmath>
#include <functional>

#include "foundation/regions/grect_tile_iterator.h"
#include "framework/core/progress_scope.h"
#include "imaging/core/layers/section_divider_layer.h"
#include "imaging/core/register_core.h"
#include "imaging/editing/register_editing.h"
#include "imaging/pixels/tiles/channel_buffer.h"
#include "tests/imaging/geometry/test_paths.h"
#include "tests/imaging/sample_layers.h"

using SettingsChange = std::function<void(CLayerSettings&)>;

inline CLayer& Change(CLayer& layer, const SettingsChange& change) {
  CLayerSettings settings = layer.GetSettings();
  change(settings);
  layer.SetSettings(settings);
  return layer;
}

inline CImage MakeEditedImage(int32_t width, int32_t height) {
  RegisterImagingCore();
  RegisterEditing();
  return CImage(width, height);
}

inline CLayer& StartGroup(CImage& image) {
  using Divider = Tamarind::SectionDividerLayer;
  return image.AddLayer(std::make_unique<Divider>(Divider::Kind::kGroupEnd, image.GetColorSpace()));
}

inline CLayer& EndGroup(CImage& image) {
  using Divider = Tamarind::SectionDividerLayer;
  return image.AddLayer(std::make_unique<Divider>(Divider::Kind::kOpenFolder, image.GetColorSpace()));
}

inline VDPathRef MakePath(const std::vector<VDSubPath>& outlines) {
  return std::make_shared<const VDPath>(FilledPath(outlines));
}

// Gives an operation up when it gets beyond a share of its work.
struct Canceller : SListener {
  explicit Canceller(double share = 0) : beyond(share) { progress.AddListener(this); }
  void ListenToMessage(MessageId message, void*) override {
    if (message == LProgressScope::kProgressMessage && progress.GetProgress() > beyond) throw CancelException();
  }

  double beyond;
  LProgressScope progress;
};

inline Tamarind::Channel ReadChannel(const GRect& area, const std::function<void(Tamarind::ChannelBuffer&)>& read) {
  Tamarind::StScratchChannelBuffer buffer(area);
  read(buffer);
  Tamarind::Channel values(area);
  values.WriteBuffer(buffer);
  return values;
}

// Drawn anew, in pieces of this size.
inline Tamarind::ImageTileArray RenderInPieces(const CImage& image, int32_t width, int32_t height) {
  Tamarind::ImageTileArray pixels(image.GetBounds(), image.GetColorSpace(), 0, 0, true);
  for (GRectTileIterator piece(image.GetBounds(), width, height); piece.More(); piece.Next()) {
    Tamarind::StScratchImageTile tile(*piece, image.GetColorSpace(), true);
    image.RenderCompositeTile(tile);
    pixels.WriteTile(tile);
  }
  return pixels;
}

inline Tamarind::ImageTileArray RenderAnew(const CImage& image) {
  return RenderInPieces(image, image.GetWidth(), image.GetHeight());
}

// The largest difference between two pictures over the bounds of the first; colours count as far as they show.
inline int LargestDifference(const Tamarind::ImageTileArray& a, const Tamarind::ImageTileArray& b) {
  int largest = 0;
  const GRect& bounds = a.GetBounds();
  for (int32_t y = bounds.top; y < bounds.bottom; ++y)
    for (int32_t x = bounds.left; x < bounds.right; ++x) {
      const Pixel p = PixelAt(a, {x, y}), q = PixelAt(b, {x, y});
      largest = std::max(largest, std::abs(p[3] - q[3]));
      for (size_t c = 0; c < 3; ++c) largest = std::max(largest, (std::abs(p[c] * p[3] - q[c] * q[3]) + 254) / 255);
    }
  return largest;
}
