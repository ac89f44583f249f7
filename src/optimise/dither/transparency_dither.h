#pragma once

#include <cstdint>

#include "optimise/dither/dither_amounts.h"
#include "optimise/dither/dither_matrices.h"
#include "optimise/dither/error_diffusion.h"
#include "optimise/palette/matte_spec.h"
#include "optimise/pixel_rows.h"

// Decides which half-transparent pixels become transparent and which opaque, so that as many are opaque in an area as
// its alpha says. One object serves one pass over one picture.
class CTransparencyDither {
 public:
  explicit CTransparencyDither(const MatteSpec& matte) : matte_(matte) {}
  virtual ~CTransparencyDither() = default;

  // Makes the pixels of the next rows transparent (alpha 0), or opaque by the matte rules. `amounts` says how far a
  // pixel's weight steers that; null for not at all.
  virtual void DitherRows(const PixelRows& rows, const DitherAmounts* amounts) = 0;

 protected:
  void SetOpaque(NativeQuad& pixel, bool opaque) const {
    if (opaque) {
      pixel = matte_.Apply(pixel);
    } else {
      pixel.alpha = 0;
    }
  }

 private:
  MatteSpec matte_;
};

// Passes the difference between a pixel's alpha and what it became on to its neighbours.
class CTransparencyDiffusionDither : public CTransparencyDither {
 public:
  // Rows must be serpentine exactly when those of the quantizer are, or their patterns disturb each other.
  CTransparencyDiffusionDither(const MatteSpec& matte, int32_t width, int percent, bool serpentine)
      : CTransparencyDither(matte), amount_(float(percent / 100.0)), errors_(width, serpentine) {}

  void DitherRows(const PixelRows& rows, const DitherAmounts* amounts) override;

 private:
  float amount_;
  ErrorRows<int32_t> errors_;
};

// Compares alpha with a matrix of thresholds.
class CTransparencyOrderedDither : public CTransparencyDither {
 public:
  CTransparencyOrderedDither(const MatteSpec& matte, ThresholdMatrix matrix)
      : CTransparencyDither(matte), matrix_(matrix) {}

  void DitherRows(const PixelRows& rows, const DitherAmounts* amounts) override;

 private:
  ThresholdMatrix matrix_;
};
