#pragma once

#include <array>
#include <cstddef>
#include <cstdint>
#include <memory>
#include <span>
#include <utility>

#include "foundation/values/native_quad.h"
#include "optimise/dither/transparency_dither.h"
#include "optimise/palette/matte_spec.h"
#include "optimise/pixel_rows.h"
#include "target_settings/color_tables/color_table.h"

// The colour that is written for each entry in which a search answers. `index_map` says which entry of the final table
// it became; entries that it leaves out are the same in both.
class OutputColors {
 public:
  OutputColors(const ColorTable& final_table, std::span<const uint8_t> index_map);

  NativeQuad operator[](int index) const { return colors_[size_t(index)]; }

 private:
  std::array<NativeQuad, ColorTable::kMaxCount> colors_;
};

// What every quantizer needs besides its way to find entries.
struct QuantizerTarget {
  OutputColors colors;
  MatteSpec matte;                                           // settles pixels that aren't opaque,
  std::shared_ptr<CTransparencyDither> transparency_dither;  // unless there is one of these
};

// Turns the pixels of a picture into colours of its table, from the top row to the last. One object serves one pass
// over one picture.
class CQuantizer {
 public:
  explicit CQuantizer(QuantizerTarget target) : target_(std::move(target)) {}
  virtual ~CQuantizer() = default;
  CQuantizer(const CQuantizer&) = delete;
  CQuantizer& operator=(const CQuantizer&) = delete;

  // Replaces each pixel of the next rows by the colour of its entry, or by 0 where it is transparent.
  void QuantizeRows(const PixelRows& rows);

 protected:
  const OutputColors& GetColors() const { return target_.colors; }
  // The pixel opaque or transparent. What a transparency dither has decided stays.
  NativeQuad Settle(NativeQuad pixel) const { return target_.matte.Apply(pixel); }
  // How much of a pixel's dithering is wanted, by its weight; null for all of it.
  virtual const DitherAmounts* GetAmounts() const { return nullptr; }

 private:
  // The same after the transparency dither; each pixel must be settled first.
  virtual void MapRows(const PixelRows& rows) = 0;

  QuantizerTarget target_;
};
