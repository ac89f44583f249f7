#pragma once

#include <cstddef>
#include <cstdint>
#include <functional>

#include "foundation/regions/grect.h"
#include "foundation/values/native_quad.h"

namespace Tamarind {

class ImageTile;

// Callbacks of the walks over channels and tile arrays. Each is called once a tile with the piece of it to work on, and
// answers whether to go on. The pixels belong to the walk: a callback keeps no address after it returns.
using ChannelConstTileProcessor = std::function<bool(const GRect& piece, const uint8_t* pixels, ptrdiff_t row_bytes)>;
using ChannelTileProcessor = std::function<bool(const GRect& piece, uint8_t* pixels, ptrdiff_t row_bytes)>;
using ConstImageTileProcessor = std::function<bool(const ImageTile& tile)>;
using ImageTileProcessor = std::function<bool(ImageTile& tile)>;
using CNQConstTileProcessor = std::function<bool(const GRect& piece, const NativeQuad* pixels, ptrdiff_t row_bytes)>;
using CNQTileProcessor = std::function<bool(const GRect& piece, NativeQuad* pixels, ptrdiff_t row_bytes)>;

}  // namespace Tamarind
