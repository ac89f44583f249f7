#pragma once

#include <compare>
#include <cstdint>
#include <optional>

#include "foundation/values/native_quad.h"
#include "imaging/pixels/tiles/image_tile_array.h"
#include "imaging/suites/sample_math.h"
#include "optimise/pixel_rows.h"

class LProgressScope;

// How a target shows pixels that are transparent.
enum class TransparencyMode {
  kNone,             // not at all
  kTransparent,      // as transparent pixels
  kRedundantPixels,  // the same, and an animation leaves out pixels that repeat the frame before
};

// What pixels that aren't opaque count as in a picture that knows only opaque and transparent pixels: with a matte
// their colour lies over the matte colour, without one it becomes opaque, and nearly transparent pixels become the
// clear colour. Opaque pixels never change.
struct MatteSpec {
  bool has_matte = false;
  NativeQuad matte_color{255, 255, 255, 255};
  TransparencyMode transparency = TransparencyMode::kTransparent;
  bool has_transparency_dither = false;  // which wants to see even the faintest pixels
  NativeQuad clear_color{};
  uint8_t alpha_threshold = 128;  // what lies below becomes the clear colour

  // No colour stands for "no matte".
  static MatteSpec Make(std::optional<NativeQuad> matte_color, TransparencyMode transparency,
                        bool has_transparency_dither);

  NativeQuad Apply(NativeQuad pixel) const {
    if (pixel.alpha == 255) return pixel;
    if (pixel.alpha < alpha_threshold) return clear_color;
    if (has_matte) return BlendOverMatte(pixel, matte_color);
    return {pixel.blue, pixel.green, pixel.red, 255};
  }

  // An opaque pixel.
  static NativeQuad BlendOverMatte(NativeQuad pixel, NativeQuad matte) {
    const auto mix = [&](uint8_t over, uint8_t under) {
      return uint8_t(under + MulSigned8(over - under, pixel.alpha));
    };
    return {mix(pixel.blue, matte.blue), mix(pixel.green, matte.green), mix(pixel.red, matte.red), 255};
  }

  // For keys: the threshold and the clear colour follow from the other fields, and without a matte its colour counts
  // for nothing.
  friend std::strong_ordering operator<=>(const MatteSpec& a, const MatteSpec& b);
  friend bool operator==(const MatteSpec& a, const MatteSpec& b) { return (a <=> b) == 0; }
};

// The source's pixels inside `rect`, each as the rules make it, with a transparency channel.
Tamarind::ImageTileArray MakeMattedCopy(const MatteSpec& matte, const Tamarind::ImageTileArray& source,
                                        const GRect& rect, LProgressScope* progress = nullptr);

// Lays the source's pixels inside `rect` over one colour and puts them, opaque, into the same place of `destination`,
// which is made over `rect` when it has no pixels yet.
void MatteOverColor(Tamarind::ImageTileArray& destination, const Tamarind::ImageTileArray& source, const GRect& rect,
                    NativeQuad matte_color, LProgressScope* progress = nullptr);
