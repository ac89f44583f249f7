/*
 * Derives the matte rules from a target's settings, orders them for use as keys, and applies them
 * to whole pictures. MatteOverColor builds on MakeMattedCopy, which runs the rules row by row.
 */
#include "optimise/palette/matte_spec.h"

#include <tuple>

MatteSpec MatteSpec::Make(std::optional<NativeQuad> matte_color, TransparencyMode transparency,
                          bool has_transparency_dither) {
  MatteSpec spec;
  spec.has_matte = matte_color.has_value();
  if (matte_color) spec.matte_color = *matte_color;
  spec.transparency = transparency;
  spec.has_transparency_dither = has_transparency_dither;
  if (transparency == TransparencyMode::kNone) {
    spec.clear_color = kWhiteQuad;
    // With a matte, 0 lets even alpha 0 blend into the matte colour. Without one, alpha 0 and 1
    // turn white and the rest keep their colour, opaque.
    spec.alpha_threshold = spec.has_matte ? 0 : 2;
  } else {
    // Without matte or dither, alpha 127 is cleared and 128 becomes opaque. A dither needs 1, so
    // that faint pixels it chose as opaque aren't cleared again.
    spec.alpha_threshold = spec.has_matte ? 2 : has_transparency_dither ? 1 : 128;
  }
  return spec;
}

std::strong_ordering operator<=>(const MatteSpec& a, const MatteSpec& b) {
  const auto key = [](const MatteSpec& spec) {
    return std::tuple(spec.transparency, spec.has_transparency_dither, spec.has_matte,
                      spec.has_matte ? spec.matte_color.ToNumber() : 0);
  };
  return key(a) <=> key(b);
}

Tamarind::ImageTileArray MakeMattedCopy(const MatteSpec& matte, const Tamarind::ImageTileArray& source,
                                        const GRect& rect, LProgressScope* progress) {
  const auto apply = [&](const PixelRows& rows) {
    for (int32_t row = 0; row < rows.GetCount(); ++row) {
      for (NativeQuad& pixel : rows.Row(row)) pixel = matte.Apply(pixel);
    }
  };
  Tamarind::ImageTileArray copy(rect, source.GetColorSpace(), 255, 0, true);
  ProcessPixelRows(source, copy, rect, nullptr, apply, progress);
  return copy;
}

void MatteOverColor(Tamarind::ImageTileArray& destination, const Tamarind::ImageTileArray& source, const GRect& rect,
                    NativeQuad matte_color, LProgressScope* progress) {
  if (destination.GetBounds().IsEmpty()) destination.Reset(rect, 255, 0, true);
  // kNone with a matte gives threshold 0, which makes all results opaque.
  const MatteSpec matte = MatteSpec::Make(matte_color, TransparencyMode::kNone, false);
  destination.CopyFrom(MakeMattedCopy(matte, source, rect, progress), rect, rect.Origin());
}
