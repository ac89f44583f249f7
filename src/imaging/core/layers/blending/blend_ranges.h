#pragma once

#include <array>
#include <cstddef>
#include <cstdint>

class SReadStream;
class SWriteStream;
class ValueDictionary;
class ValueList;

namespace Tamarind {
class ChannelBuffer;
class ImageTile;
enum class ColorCode : int32_t;
}  // namespace Tamarind

// Brightnesses at which a layer shows: fading in between the two black points, fading out between the two white ones.
struct BlendRange {
  uint8_t black_low = 0;
  uint8_t black_high = 0;
  uint8_t white_low = 255;
  uint8_t white_high = 255;

  // How much shows at each brightness, 0 to 255.
  std::array<uint8_t, 256> MakeWeights() const;

  // Lowers `coverage` by the brightness of one channel of `tile`, or by that of its grey (-1). With `weigh_by_alpha` a
  // pixel counts only as far as it is opaque.
  void ApplyToMask(const Tamarind::ImageTile& tile, int channel, bool weigh_by_alpha,
                   Tamarind::ChannelBuffer& coverage) const;

  void Write(SWriteStream& stream) const;  // the four bytes
  void Read(SReadStream& stream);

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
  static constexpr uint32_t kRecordLength = 44;

  Pair& operator[](size_t pair) { return pairs_[pair]; }
  const Pair& operator[](size_t pair) const { return pairs_[pair]; }

  bool LimitsByLayer() const;
  bool LimitsByUnderlying() const;
  // Whether nothing is limited by the first `entry_count` ranges of the channels, two for each, nor by grey if it
  // counts.
  bool IsDefault(bool with_gray, size_t entry_count) const;

  // Point by point on the way from one (t = 0) to the other (t = 1).
  static BlendRanges Interpolate(const BlendRanges& from, const BlendRanges& to, double t);

  // Lowers a layer's coverage where the ranges hide it. Where `underlying` is transparent its colours don't count.
  void ApplyLayerRanges(const Tamarind::ImageTile& layer, Tamarind::ChannelBuffer& coverage) const;
  void ApplyUnderlyingRanges(const Tamarind::ImageTile& underlying, Tamarind::ChannelBuffer& coverage) const;

  // The block of a layer record: its length, then four bytes a range. A shorter block leaves the other ranges as they
  // are.
  void Write(SWriteStream& stream) const;
  void Read(SReadStream& stream);

  // A descriptor for each pair that limits something, under the name that its channel has in the colour model; one
  // without a name there changes no pixel, and is left out. Both readers begin with ranges that limit nothing, and a
  // value of the wrong type fails an assertion.
  ValueList WriteDescriptorList(Tamarind::ColorCode model) const;
  void ReadDescriptorList(const ValueList& list, Tamarind::ColorCode model);
  void ReadRangesList(const ValueDictionary& descriptor);  // the older form: a list of four numbers for each range

  friend bool operator==(const BlendRanges&, const BlendRanges&) = default;

 private:
  // The stored forms count the ranges through: the layer's, then the underlying one of each pair.
  static constexpr size_t kEntryCount = 2 * kPairCount;
  BlendRange& Entry(size_t i) { return i % 2 ? pairs_[i / 2].underlying : pairs_[i / 2].layer; }
  const BlendRange& Entry(size_t i) const { return i % 2 ? pairs_[i / 2].underlying : pairs_[i / 2].layer; }

  std::array<Pair, kPairCount> pairs_;
};
