/*
 * Blends a tile or a single colour into a destination tile through a mask of weights. The public
 * calls wrap the source in a Layer, which hides whether it is a tile or a colour, and Composite
 * chooses the way by blend mode; replacing by a tile has a path of its own. The mask's memory
 * serves as working space, so callers shouldn't count on its contents afterwards. Steps on alpha
 * and colours share these weights, which makes their order matter.
 */
#include "imaging/pixels/tiles/channel_buffer.h"
#include "imaging/pixels/tiles/image_tile.h"
#include "imaging/suites/blend/blend_suite.h"
#include "imaging/suites/memory/memory_suite.h"
#include "imaging/suites/sample_math.h"

namespace Tamarind {
namespace {

// Weights of a rectangle's pixels; no pixels stand for 255 everywhere.
struct Weights {
  // Null means full weight, not missing data: test it before handing the weights to a routine that
  // reads them.
  uint8_t* pixels = nullptr;
  ptrdiff_t row_bytes = 0;
};

// Full weight is the one constant that isn't written out; others, 0 included, become real bytes.
// The result points into the mask's memory, so the mask must outlive it.
Weights TakeWeights(ChannelBuffer& mask) {
  if (mask.IsConstant(255)) return {};
  mask.Materialize();
  return {mask.GetBase(), mask.GetRowBytes()};
}

// What is blended into a tile: another tile of its size or one colour.
class Layer {
 public:
  Layer(const ImageTile& source, ImageTile& destination)
      : source_(source), destination_(destination), is_color_(false) {}
  // The type of the argument chooses this constructor. From a colour only the first byte of each
  // plane is read, since there are no rows to step through. Both constructors keep references, so
  // the tiles must outlive the layer.
  Layer(const PixelImageTile& color, ImageTile& destination)
      : source_(color), destination_(destination), is_color_(true) {}

  // Each puts the source's colours over the destination's and leaves the mask as it is.
  void Mix(Weights weights) const {
    ForEachChannel([&](const uint8_t* source, uint8_t* destination) {
      if (is_color_) {
        BlendSuite::MixConstMasked8(*source, destination, weights.pixels, Rows(), Columns(), RowBytes(),
                                    weights.row_bytes);
      } else {
        BlendSuite::MixMasked8(source, destination, weights.pixels, Rows(), Columns(), source_.GetRowBytes(),
                               RowBytes(), weights.row_bytes);
      }
    });
  }
  // Unlike Mix, this goes through the copy and fill routines, which put the source's values in
  // place instead of mixing them.
  void CopyWhereHeavy(Weights weights) const {
    ForEachChannel([&](const uint8_t* source, uint8_t* destination) {
      if (is_color_) {
        BlendSuite::FillThroughMask8(*source, destination, weights.pixels, Rows(), Columns(), RowBytes(),
                                     weights.row_bytes);
      } else {
        BlendSuite::CopyThroughMask8(source, destination, weights.pixels, Rows(), Columns(), source_.GetRowBytes(),
                                     RowBytes(), weights.row_bytes);
      }
    });
  }
  void Copy() const {
    ForEachChannel([&](const uint8_t* source, uint8_t* destination) {
      if (is_color_) {
        MemorySuite::FillRect(destination, Rows(), Columns(), RowBytes(), *source);
      } else {
        MemorySuite::CopyRect(source, destination, Rows(), Columns(), source_.GetRowBytes(), RowBytes());
      }
    });
  }

  void BlendChannel(BlendProcedure procedure, int channel, Weights weights) const {
    BlendParams params;
    params.rows = Rows();
    params.columns = Columns();
    // Either the constant or the source pointer is set, and that tells the procedure what it
    // blends. A null mask passes full weight on.
    if (is_color_) {
      params.constant = *source_.GetPlane(channel);
    } else {
      params.source = source_.GetPlane(channel);
      params.source_row_bytes = source_.GetRowBytes();
    }
    params.destination = destination_.GetPlane(channel);
    params.destination_row_bytes = RowBytes();
    params.mask = weights.pixels;
    params.mask_row_bytes = weights.row_bytes;
    procedure(params);
  }

 private:
  int32_t Rows() const { return destination_.GetHeight(); }
  int32_t Columns() const { return destination_.GetWidth(); }
  ptrdiff_t RowBytes() const { return destination_.GetRowBytes(); }

  template <class Blend>
  void ForEachChannel(Blend blend) const {
    // Counts from 0, so the mask isn't among the planes that are handed out.
    for (int i = 0; i < destination_.GetChannelCount(); ++i) blend(source_.GetPlane(i), destination_.GetPlane(i));
  }

  const ImageTile& source_;
  ImageTile& destination_;
  const bool is_color_;
};

void BlendNormal(const Layer& layer, Weights weights, ImageTile& destination, bool dissolve) {
  // At full weight there is nothing to mix or to scatter, so dissolving also ends in a plain copy.
  if (!weights.pixels) {
    layer.Copy();
    return destination.SetMaskOpaque();
  }
  const GRect& bounds = destination.GetBounds();
  // Works on the weights in place and gets the tile's position as well as its size. It must run
  // before alpha and colours, so that both use the same dissolved weights.
  if (dissolve) {
    BlendSuite::Dissolve8(weights.pixels, bounds.top, bounds.left, bounds.Height(), bounds.Width(), weights.row_bytes);
  }
  if (destination.HasMask()) {
    BlendSuite::AlphaUnion8(weights.pixels, destination.GetMask(), bounds.Height(), bounds.Width(), weights.row_bytes,
                            destination.GetRowBytes());
  }
  dissolve ? layer.CopyWhereHeavy(weights) : layer.Mix(weights);
}

// Takes the destination away; where nothing is left of it, it keeps the source's colours unseen.
void Erase(const Layer& layer, Weights weights, ImageTile& destination) {
  // Without a mask there is no transparency to write, so an opaque tile stays unchanged.
  if (!destination.HasMask()) return;
  if (!weights.pixels) {
    destination.FillMask(0);
    return layer.Copy();
  }
  BlendSuite::AlphaErase8(weights.pixels, destination.GetMask(), destination.GetHeight(), destination.GetWidth(),
                          weights.row_bytes, destination.GetRowBytes());
  layer.CopyWhereHeavy(weights);
}

// The source shows where the destination is transparent.
void BlendBehind(const Layer& layer, Weights weights, ImageTile& destination) {
  // Nothing can show from behind an opaque tile.
  if (!destination.HasMask()) return;
  const int32_t rows = destination.GetHeight(), columns = destination.GetWidth();
  uint8_t* alpha = destination.GetMask();
  const ptrdiff_t row_bytes = destination.GetRowBytes();
  if (weights.pixels) {
    // Alpha is joined first, and Mix then takes the weights as that step leaves them.
    BlendSuite::AlphaUnionUnder8(weights.pixels, alpha, rows, columns, weights.row_bytes, row_bytes);
    return layer.Mix(weights);
  }
  // The mask itself becomes the weights: an alpha of 200 turns into 55, the share in which the
  // source shows through. It has served its purpose after the mix and is then set to opaque.
  MemorySuite::InvertRect(alpha, alpha, rows, columns, row_bytes, row_bytes);
  layer.Mix({alpha, row_bytes});
  destination.SetMaskOpaque();
}

// These modes change what is there and add nothing where nothing is.
bool LeavesTransparencyAlone(BlendMode mode) {
  // Tests a range, so it depends on the order of the enumeration: a mode placed between these two
  // is treated like them.
  return mode >= BlendMode::kDodgeShadows && mode <= BlendMode::kBurnHighlights;
}

void BlendByMode(const Layer& layer, const ImageTile& source, ChannelBuffer& mask, ImageTile& destination,
                 BlendMode mode) {
  const ColorSpace* space = destination.GetColorSpace();
  // Names the channels that this mode has to blend jointly. The colour space does those in one go,
  // and the loop below skips them. Without a colour space the set is empty.
  const ChannelBitSet together = space ? space->PrepareBlend(mode) : ChannelBitSet();
  if (!together.IsEmpty()) space->BlendNonSeparable(source, mask, destination, mode);

  // Taken after the joint blend, which wants the mask as a buffer and not as bare weights.
  const Weights weights = TakeWeights(mask);
  // Without a procedure for the mode, the channels outside the joint set aren't blended here.
  if (const BlendProcedure procedure = BlendSuite::ProcedureFor(mode)) {
    for (int i = 0; i < destination.GetChannelCount(); ++i) {
      if (!together.Contains(uint32_t(i))) layer.BlendChannel(procedure, i, weights);
    }
  }
  // Comes last because it changes the destination's alpha, and in part its colours, which the
  // blends above must see as they were. Where the destination was transparent, the source's own
  // colour then shows.
  if (!LeavesTransparencyAlone(mode)) BlendBehind(layer, weights, destination);
}

void Composite(const Layer& layer, const ImageTile& source, ChannelBuffer& mask, ImageTile& destination,
               BlendMode mode) {
  switch (mode) {
    case BlendMode::kNormal:
    case BlendMode::kDissolve:
      return BlendNormal(layer, TakeWeights(mask), destination, mode == BlendMode::kDissolve);
    case BlendMode::kClear:
      return Erase(layer, TakeWeights(mask), destination);
    case BlendMode::kBehind:
      return BlendBehind(layer, TakeWeights(mask), destination);
    default:
      return BlendByMode(layer, source, mask, destination, mode);
  }
}

// Puts the source in the destination's place, its transparency included.
void Replace(const ImageTile& source, ChannelBuffer& mask, ImageTile& destination) {
  if (mask.IsConstant(0)) return;
  // A source without a mask goes on even at full weight, because the destination's alpha still has
  // to be raised.
  if (mask.IsConstant(255) && source.HasMask()) return destination.CopyPixelsFrom(source);

  // Written out even when it is constant 255, since the routines below read real weights and
  // TakeWeights would return null.
  mask.Materialize();
  const Weights weights{mask.GetBase(), mask.GetRowBytes()};
  const int32_t rows = destination.GetHeight(), columns = destination.GetWidth();
  if (source.HasMask()) {
    // An opaque destination has no mask to change, but takes part in the shares.
    StScratchBuffer opaque(destination.HasMask() ? 0 : size_t(destination.GetBounds().Area()));
    MemorySuite::Fill(opaque.data(), int32_t(opaque.size()), 255);
    BlendSuite::MixWithShare8(source.GetMask(), destination.HasMask() ? destination.GetMask() : opaque.data(),
                              weights.pixels, rows, columns, source.GetRowBytes(),
                              destination.HasMask() ? destination.GetRowBytes() : columns, weights.row_bytes);
  } else if (destination.HasMask()) {
    BlendSuite::AlphaUnion8(weights.pixels, destination.GetMask(), rows, columns, weights.row_bytes,
                            destination.GetRowBytes());
  }
  Layer(source, destination).Mix(weights);
}

}  // namespace

void ImageTile::CompositeTile(const ImageTile& source, ChannelBuffer& mask, BlendMode mode) {
  if (mode == BlendMode::kReplace) return Replace(source, mask, *this);
  Composite(Layer(source, *this), source, mask, *this, mode);
}

void ImageTile::CompositeColor(const Color& color, ChannelBuffer& mask, BlendMode mode) {
  // Must live until Composite returns, because the layer refers to it.
  const PixelImageTile pixel(color, space_, true);
  Composite(Layer(pixel, *this), pixel, mask, *this, mode);
}

void ImageTile::CompositeOverCheckerboard(const Color& first, const Color& second, int32_t square_size) {
  // Without a mask no part of the board would show.
  if (!mask_) return;
  const PixelImageTile first_pixel(first, space_, true), second_pixel(second, space_, true);
  for (int i = 0; i < channel_count_; ++i) {
    const uint8_t squares[2] = {*first_pixel.GetPlane(i), *second_pixel.GetPlane(i)};
    for (int32_t y = bounds_.top; y < bounds_.bottom; ++y) {
      const ptrdiff_t offset = (y - bounds_.top) * row_bytes_;
      uint8_t* row = planes_[i] + offset;
      const uint8_t* alpha = mask_ + offset;
      for (int32_t x = 0; x < GetWidth(); ++x) {
        // The colour changes where one bit of x + 1 or of y + 1 flips, so the size must be a power
        // of two for even squares. With size 8, x 7 and y 0 give 8 ^ 1, whose bit 8 is set, and
        // the second colour; x 7 and y 7 give 0 and the first. Picture coordinates keep the
        // pattern unbroken across tiles.
        const uint8_t square = squares[(((bounds_.left + x + 1) ^ (y + 1)) & square_size) != 0];
        // An alpha of 255 keeps the pixel and 0 shows the square.
        row[x] = Lerp8(square, row[x], alpha[x]);
      }
    }
  }
  // Waits until the loop is done, as each channel reads the old alpha.
  SetMaskOpaque();
}

}  // namespace Tamarind
