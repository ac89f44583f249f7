// An effect is drawn in two halves: a driver makes its mask, tile by tile, and a pass paints through the tiles or
// collects them. Those that paint gradients are in `gradient_passes.h`.
#pragma once

#include <cstdint>
#include <functional>

#include "imaging/effects/effect_buffer.h"
#include "imaging/pixels/adjustments/tone_tables.h"
#include "imaging/pixels/patterns/effects_point.h"
#include "imaging/pixels/patterns/pattern.h"
#include "imaging/pixels/tiles/channel_buffer.h"
#include "imaging/pixels/tiles/image_tile_array.h"
#include "imaging/suites/blend_mode.h"

// A pass serves one effect and one destination, which must outlive it. It is told its bounds, then given tiles that
// cover them, which it may use up. This one drops them. Progress scopes may be null.
class CFXProc {
 public:
  explicit CFXProc(LProgressScope* progress = nullptr) : progress_(progress) {}
  CFXProc(const CFXProc&) = delete;
  CFXProc& operator=(const CFXProc&) = delete;
  virtual ~CFXProc() = default;

  virtual void SetBounds(const GRect& bounds) { bounds_ = bounds; }
  virtual void ProcessTile(Tamarind::ChannelBuffer& /*mask*/) {}
  // `source` says for each pixel of the mask where it lies in a gradient.
  virtual void ProcessTileWithSource(Tamarind::ChannelBuffer& mask, const EffectBuffer<uint8_t>& /*source*/) {
    ProcessTile(mask);
  }

  virtual bool NeedsProcessing() const { return false; }  // whether a source makes a difference
  bool NeedsNoSource() const { return !NeedsProcessing(); }
  // What the driver of a glow is to make of its 16-bit levels; null for nothing.
  virtual const WordTable* GetOpacityTable() const { return nullptr; }
  virtual void ShiftGeometry(double /*distance*/) {}  // what a gradient spans grows on every side

 protected:
  void ReportDone(const GRect& tile);

 private:
  LProgressScope* progress_;
  GRect bounds_;
  int64_t pixels_done_ = 0;
};

struct EffectBlend {
  BlendMode mode = BlendMode::kNormal;
  uint8_t opacity = 255;
};

struct PlacedPattern {
  Tamarind::VDPattern pattern;
  EffectsPoint origin;
  double scale = 1;
};

// Blends paint into a tile that holds all of the bounds.
class TileFXProc : public CFXProc {
 protected:
  TileFXProc(Tamarind::ImageTile& tile, EffectBlend blend, LProgressScope* progress)
      : CFXProc(progress), tile_(tile), blend_(blend) {}

  void PaintColor(const Tamarind::Color& color, Tamarind::ChannelBuffer& mask);
  // `fill` is given a tile of the mask's bounds; what it leaves in that tile's own mask counts, too.
  void Paint(Tamarind::ChannelBuffer& mask, const std::function<void(Tamarind::ImageTile&)>& fill);

 private:
  Tamarind::ImageTile& tile_;
  EffectBlend blend_;
};

class ApplyFXProc : public TileFXProc {
 public:
  ApplyFXProc(Tamarind::ImageTile& tile, const Tamarind::Color& color, EffectBlend blend, LProgressScope* progress)
      : TileFXProc(tile, blend, progress), color_(color) {}

  void ProcessTile(Tamarind::ChannelBuffer& mask) override { PaintColor(color_, mask); }

 private:
  Tamarind::Color color_;
};

class ApplyPatternFillFXProc : public TileFXProc {
 public:
  ApplyPatternFillFXProc(Tamarind::ImageTile& tile, const PlacedPattern& paint, EffectBlend blend,
                         LProgressScope* progress)
      : TileFXProc(tile, blend, progress), paint_(paint) {}

  void ProcessTile(Tamarind::ChannelBuffer& mask) override;

 private:
  PlacedPattern paint_;
};

// Makes a picture of the effect in an array, which takes the bounds: the paint, as opaque as it is itself and the mask.
class TileArrayFXProc : public CFXProc {
 public:
  void SetBounds(const GRect& bounds) override;
  void ProcessTile(Tamarind::ChannelBuffer& mask) override;

 protected:
  TileArrayFXProc(Tamarind::ImageTileArray& pixels, LProgressScope* progress) : CFXProc(progress), pixels_(pixels) {}

  virtual void ProcessArrayTile(Tamarind::ImageTile& tile) const = 0;  // fills every plane with the paint
  void Write(Tamarind::ChannelBuffer& mask, const std::function<void(Tamarind::ImageTile&)>& fill);

 private:
  Tamarind::ImageTileArray& pixels_;
};

class ExtractPatternFillFXProc : public TileArrayFXProc {
 public:
  ExtractPatternFillFXProc(Tamarind::ImageTileArray& pixels, const PlacedPattern& paint, LProgressScope* progress)
      : TileArrayFXProc(pixels, progress), paint_(paint) {}

 private:
  void ProcessArrayTile(Tamarind::ImageTile& tile) const override;

  PlacedPattern paint_;
};

// Blends a colour into the colours that an array holds. Its bounds and its alpha stay.
class ApplyTileArrayFXProc : public CFXProc {
 public:
  ApplyTileArrayFXProc(Tamarind::ImageTileArray& pixels, const Tamarind::Color& color, EffectBlend blend,
                       LProgressScope* progress)
      : CFXProc(progress), pixels_(pixels), color_(color), blend_(blend) {}

  void ProcessTile(Tamarind::ChannelBuffer& mask) override;

 private:
  Tamarind::ImageTileArray& pixels_;
  Tamarind::Color color_;
  EffectBlend blend_;
};

// Adds the mask to a channel, where it is at least `threshold`.
class BlendFXProc : public CFXProc {
 public:
  BlendFXProc(Tamarind::Channel& channel, uint8_t threshold, LProgressScope* progress)
      : CFXProc(progress), channel_(channel), threshold_(threshold) {}

  void ProcessTile(Tamarind::ChannelBuffer& mask) override;

 private:
  Tamarind::Channel& channel_;
  uint8_t threshold_;
};

// Collects the mask in a channel, which is made anew over the bounds.
class GetFXMaskProc : public CFXProc {
 public:
  GetFXMaskProc(Tamarind::Channel& channel, LProgressScope* progress) : CFXProc(progress), channel_(channel) {}

  void SetBounds(const GRect& bounds) override;
  void ProcessTile(Tamarind::ChannelBuffer& mask) override;

 private:
  Tamarind::Channel& channel_;
};

// Collects it in a buffer that holds all of the bounds, and is 0 where no tile comes. The tiles stay as they are.
class ExtractMaskFXProc : public CFXProc {
 public:
  ExtractMaskFXProc(Tamarind::ChannelBuffer& buffer, LProgressScope* progress) : CFXProc(progress), buffer_(buffer) {
    buffer_.SetConstant(0);
  }

  void ProcessTile(Tamarind::ChannelBuffer& mask) override;

 private:
  Tamarind::ChannelBuffer& buffer_;
};
