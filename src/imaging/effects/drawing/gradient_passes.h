// The passes that paint gradients: laid over the picture, or mapped to the distance from the layer's edge.
#pragma once

#include <cstdint>
#include <optional>
#include <vector>

#include "imaging/colors/gradient_render.h"
#include "imaging/effects/drawing/effect_passes.h"
#include "imaging/pixels/gradients/gradient.h"

struct PlacedGradient {
  Tamarind::Gradient gradient;
  Tamarind::GradientLayout layout;
};

class ApplyGradientFillFXProc : public TileFXProc {
 public:
  ApplyGradientFillFXProc(Tamarind::ImageTile& tile, const PlacedGradient& paint, EffectBlend blend,
                          LProgressScope* progress)
      : TileFXProc(tile, blend, progress), paint_(paint) {}

  void ProcessTile(Tamarind::ChannelBuffer& mask) override;
  void ShiftGeometry(double distance) override { paint_.layout.bounds.Outset(distance); }

 private:
  PlacedGradient paint_;
};

class ExtractGradientFillFXProc : public TileArrayFXProc {
 public:
  ExtractGradientFillFXProc(Tamarind::ImageTileArray& pixels, const PlacedGradient& paint, LProgressScope* progress)
      : TileArrayFXProc(pixels, progress), paint_(paint) {}

  void ShiftGeometry(double distance) override { paint_.layout.bounds.Outset(distance); }

 private:
  void ProcessArrayTile(Tamarind::ImageTile& tile) const override;

  PlacedGradient paint_;
};

// What a gradient has for each of the 256 levels of a source. Unless it is reversed it starts at 255, where a glow is
// strongest.
class GradientTables {
 public:
  struct Options {
    bool reverse = false;
    // The pass applies the opacities, not the driver: also those of a plain fade, which a glow has by itself.
    bool keep_opacity_table = false;
  };

  GradientTables(const Tamarind::Gradient& gradient, const Tamarind::ColorSpace* space, Options options);

  // Blurs what has more than two stops, for an effect so narrow that it shows only `steps` of the levels.
  void SmoothGradientTables(int32_t steps);

  bool VariesWithSource() const { return !gradient_.IsSolidColor() || keeps_opacities_; }
  Tamarind::Color GetSolidColor() const { return gradient_.GetRepresentativeColor(); }
  const WordTable* GetOpacityTable() const { return opacities_ ? &*opacities_ : nullptr; }
  void FillFromTables(Tamarind::ImageTile& tile, const EffectBuffer<uint8_t>& source) const;  // of the same bounds

 private:
  Tamarind::Gradient gradient_;
  bool keeps_opacities_;
  std::vector<uint8_t> colors_;  // 256 for each channel
  std::optional<WordTable> opacities_;
};

class ApplyGradientMappedFXProc : public TileFXProc {
 public:
  ApplyGradientMappedFXProc(Tamarind::ImageTile& tile, const GradientTables& tables, EffectBlend blend,
                            LProgressScope* progress)
      : TileFXProc(tile, blend, progress), tables_(tables) {}

  void ProcessTile(Tamarind::ChannelBuffer& mask) override { PaintColor(tables_.GetSolidColor(), mask); }
  void ProcessTileWithSource(Tamarind::ChannelBuffer& mask, const EffectBuffer<uint8_t>& source) override;
  bool NeedsProcessing() const override { return tables_.VariesWithSource(); }
  const WordTable* GetOpacityTable() const override { return tables_.GetOpacityTable(); }

 private:
  GradientTables tables_;
};

// A stroke whose gradient runs across its width. It paints all of each tile, and records the mask in `band`.
class ShapeBurstStrokeFXProc : public ApplyGradientMappedFXProc {
 public:
  ShapeBurstStrokeFXProc(Tamarind::ImageTile& tile, const GradientTables& tables, EffectBlend blend,
                         Tamarind::ChannelBuffer& band, LProgressScope* progress)
      : ApplyGradientMappedFXProc(tile, tables, blend, progress), recorder_(band, nullptr) {}

  void ProcessTile(Tamarind::ChannelBuffer& mask) override;
  void ProcessTileWithSource(Tamarind::ChannelBuffer& mask, const EffectBuffer<uint8_t>& source) override;

 private:
  void RecordAndFill(Tamarind::ChannelBuffer& mask);

  ExtractMaskFXProc recorder_;
};

class ExtractGradientMappedFXProc : public TileArrayFXProc {
 public:
  ExtractGradientMappedFXProc(Tamarind::ImageTileArray& pixels, const GradientTables& tables, LProgressScope* progress)
      : TileArrayFXProc(pixels, progress), tables_(tables) {}

  void ProcessTileWithSource(Tamarind::ChannelBuffer& mask, const EffectBuffer<uint8_t>& source) override;
  bool NeedsProcessing() const override { return tables_.VariesWithSource(); }
  const WordTable* GetOpacityTable() const override { return tables_.GetOpacityTable(); }

 private:
  void ProcessArrayTile(Tamarind::ImageTile& tile) const override { tile.FillFromColor(tables_.GetSolidColor()); }

  GradientTables tables_;
};
