#pragma once

#include <array>
#include <compare>
#include <cstdint>

#include "foundation/values/value.h"

class CImage;
class SReadStream;
class SWriteStream;

// The settings that a channel can steer pixel by pixel.
enum class Zone { kQuality, kHistogramWeight, kDither, kLossiness };

// One such setting. Where the channel is bright the setting holds in full, where it is dark the setting falls to
// `floor`. The channel is an extra channel of the document, or shows where its texts and vectors are, or both.
struct ZonedInfo {
  static constexpr int32_t kNoChannel = -1;

  int32_t channel_id = kNoChannel;
  int32_t floor = 0;
  bool emphasize_text = false;
  bool emphasize_vectors = false;

  bool HasChannel() const { return channel_id != kNoChannel; }
  bool HasEmphasis() const { return emphasize_text || emphasize_vectors; }
  bool IsActive() const { return HasChannel() || HasEmphasis(); }

  ValueDictionary ToDescriptor() const;
  static ZonedInfo FromDescriptor(const ValueDictionary& descriptor);  // what is missing is as by default

  friend auto operator<=>(const ZonedInfo&, const ZonedInfo&) = default;
};

struct ZonedSettings {
  std::array<ZonedInfo, 4> zones;  // in the order of Zone

  ZonedInfo& operator[](Zone zone) { return zones[size_t(zone)]; }
  const ZonedInfo& operator[](Zone zone) const { return zones[size_t(zone)]; }

  void ValidateChannels(const CImage& image);  // forgets channels that the image doesn't have

  // This form doesn't hold the emphasis of texts and vectors.
  void Write(SWriteStream& stream) const;
  static ZonedSettings Read(SReadStream& stream);

  friend auto operator<=>(const ZonedSettings&, const ZonedSettings&) = default;
};
