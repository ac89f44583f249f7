// The pixels of one layer as the image shows them: with what its extensions lay over them.
#include <algorithm>
#include <new>

#include "foundation/exceptions.h"
#include "imaging/core/image/image.h"
#include "imaging/core/layers/pixel_layer.h"
#include "imaging/pixels/tiles/channel_buffer.h"

using Tamarind::Channel;
using Tamarind::ChannelBuffer;
using Tamarind::ImageTile;
using Tamarind::ImageTileArray;

namespace {

// Inside a handler: throws on what trying another way can't help.
void RethrowUnlessWorthRetrying() {
  // Rethrowing the current exception lets the catch clauses sort it by type. It needs an exception
  // in flight, as a bare throw outside a handler ends the program.
  try {
    throw;
  } catch (const NanoTrellis::SilentException&) {
    throw;
  } catch (const NanoTrellis::MemoryFullException&) {
    throw;
  } catch (const std::bad_alloc&) {
    throw;
  } catch (...) {
  }
}

// With a threshold of 10, a value of 10 becomes 0 and 11 stays. A constant buffer is settled with
// one comparison and stays constant; others need real rows before they can be changed in place.
void ClearAtOrBelow(ChannelBuffer& buffer, uint8_t threshold) {
  if (buffer.IsConstant()) return buffer.SetConstant(buffer.GetValue() > threshold ? buffer.GetValue() : 0);
  buffer.Materialize();
  const GRect& bounds = buffer.GetBounds();
  for (int32_t y = bounds.top; y < bounds.bottom; ++y) {
    uint8_t* row = buffer.GetAddress({bounds.left, y});
    std::replace_if(
        row, row + bounds.Width(), [threshold](uint8_t value) { return value <= threshold; }, uint8_t{0});
  }
}

}  // namespace

void CImage::GetLayerTile(ImageTile& tile, const CLayer& layer) const {
  // A layer without pixels yields a cleared tile, and the extensions aren't asked.
  if (!layer.HasPixels()) return tile.Clear();
  layer.GetTile(tile);
  for (const auto& extension : extensions_) extension->AdjustLayerTile(tile, layer.GetLayerID());
}

ImageTileArray CImage::ReadLayerTiles(const GRect& area, LayerID id) const {
  const CLayer& layer = GetLayerByID(id);
  // The tiles are in the image's colour space, whatever mode the layer came from.
  ImageTileArray pixels(area, color_space_, 255, 0, true);
  Tamarind::FillTiles(
      pixels, area, [&](ImageTile& tile) { GetLayerTile(tile, layer); }, nullptr);
  return pixels;
}

void CImage::ReadLayerChannel(ChannelBuffer& buffer, const CLayer& layer, int channel) const {
  if (channel == Tamarind::kLayerMaskChannel) return layer.ReadLayerMask(buffer);
  if (!layer.HasPixels()) return layer.GetChannelBuffer(buffer, channel);
  const auto read_through_tiles = [&] {
    Tamarind::FillChannelFromTiles(buffer, channel, color_space_, [&](ImageTile& tile) { GetLayerTile(tile, layer); });
  };
  // The colour channels of a layer that comes from an image in another mode are others.
  if (channel != Tamarind::kAlphaChannel && layer.GetColorSpace() != color_space_) return read_through_tiles();
  // The direct way comes first. The extensions adjust the finished channel here, whereas on the
  // way through tiles GetLayerTile has them adjust each tile; a failure halfway therefore starts
  // over from the layer's tiles.
  try {
    layer.GetChannelBuffer(buffer, channel);
    for (const auto& extension : extensions_) extension->AdjustLayerChannel(buffer, layer.GetLayerID(), channel);
  } catch (...) {  // not every kind of layer can make a channel by itself
    RethrowUnlessWorthRetrying();
    read_through_tiles();
  }
}

// Without an enabled mask the buffer keeps what the caller put there, so it has to be filled
// beforehand. The extensions adjust the layer mask before the vector mask is applied, so they work
// on the layer mask alone.
void CImage::ApplyLayerMasks(ChannelBuffer& buffer, const CLayer& layer, bool with_vector_mask) const {
  if (layer.HasEnabledLayerMask()) {
    layer.ReadLayerMask(buffer);
    for (const auto& extension : extensions_)
      extension->AdjustLayerChannel(buffer, layer.GetLayerID(), Tamarind::kLayerMaskChannel);
  }
  if (with_vector_mask && layer.HasEnabledVectorMask()) layer.ApplyVectorMask(buffer);
}

// Goes through ReadLayerChannel, so what the extensions change in the alpha channel counts. A
// threshold of 0 skips the clearing, which would change nothing then.
Channel CImage::GetLayerTransparency(const CLayer& layer, const GRect& area, uint8_t threshold) const {
  if (!layer.HasPixels()) return Channel(area, 0);
  return Tamarind::MakeChannel(area, [&](ChannelBuffer& buffer) {
    ReadLayerChannel(buffer, layer, Tamarind::kAlphaChannel);
    if (threshold > 0) ClearAtOrBelow(buffer, threshold);
  });
}

bool CImage::ExtensionOverridesLayer(const CLayer& layer) const {
  const auto overrides = [&](const auto& extension) { return extension->OverridesLayerPixels(layer.GetLayerID()); };
  // The cast limits the answer to pixel layers; for other kinds it is false even when an extension
  // claims the layer.
  return std::any_of(extensions_.begin(), extensions_.end(), overrides) &&
         dynamic_cast<const Tamarind::PixelLayer*>(&layer) != nullptr;
}

void CImage::AdjustLayerBounds(GRect& bounds, LayerID id) const {
  // The extensions change the same rectangle one after the other. GetFloatingArea starts them on
  // an empty one to learn what they alone contribute.
  for (const auto& extension : extensions_) extension->AdjustLayerBounds(bounds, id);
}

void CImage::AdjustLayerMaskBounds(GRect& bounds, LayerID id) const {
  for (const auto& extension : extensions_) extension->AdjustLayerMaskBounds(bounds, id);
}
