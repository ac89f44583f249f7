#pragma once

#include <array>
#include <cstddef>
#include <cstdint>

class SReadStream;
class SWriteStream;

namespace Tamarind {
class ChannelBuffer;
class ImageTile;
}  // namespace Tamarind

// Brightnesses at which a layer shows: fading in between the two black points, fading out between the two white ones.
struct BlendRange {
  uint8_t black_low = 0;
  uint8_t black_high = 0;
  uint8_t white_low = 255;
  uint8_t white_high = 255;

  // How much shows at each brightness, 0 to 255.
  std::array<uint8_t, 256> MakeWeights() const;

  friend constexpr bool operator==(const BlendRange&, const BlendRange&) = default;
};

// Limits where a layer shows by the brightness of its own pixels and of those beneath it.
class BlendRanges {
 public:
  struct Pair {
    BlendRange layer;       // by the layer's own pixels
    BlendRange underlying;  // by the pixels beneath

    friend constexpr bool operator==(const Pair&, const Pair&) = default;
  };
  static constexpr size_t kPairCount = 5;  // grey, then up to four colour channels

  Pair& operator[](size_t pair) { return pairs_[pair]; }
  const Pair& operator[](size_t pair) const { return pairs_[pair]; }

  bool LimitsByLayer() const;
  bool LimitsByUnderlying() const;

  // Lowers a layer's coverage where the ranges hide it. Where `underlying` is transparent its colours don't count.
  void ApplyLayerRanges(const Tamarind::ImageTile& layer, Tamarind::ChannelBuffer& coverage) const;
  void ApplyUnderlyingRanges(const Tamarind::ImageTile& underlying, Tamarind::ChannelBuffer& coverage) const;

  // The block of a layer record: its length, then four bytes a range. A shorter block leaves the other ranges as they
  // are.
  void Write(SWriteStream& stream) const;
  void Read(SReadStream& stream);

  friend bool operator==(const BlendRanges&, const BlendRanges&) = default;

 private:
  std::array<Pair, kPairCount> pairs_;
};
