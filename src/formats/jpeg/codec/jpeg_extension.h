#pragma once

#include <cstdint>
#include <optional>
#include <span>
#include <string>
#include <vector>

#include "formats/jpeg/codec/jpeg_codec.h"

// The codec's own APP14 segment: what the components stand for, a text, and where a reader may stop for a preview.
struct JpegExtension {
  static constexpr uint32_t kBlendedChroma = 1u << 31;  // smaller components are means, not picked samples
  static constexpr uint32_t kPreciseChroma = 1u << 30;  // colour was carried with more than 8 bits
  static constexpr size_t kMaxTextSize = 32767;

  struct ScanMark {
    uint8_t scan;  // from 0
    uint32_t end;  // counted from the file's start

    friend bool operator==(const ScanMark&, const ScanMark&) = default;
  };

  uint16_t version = 100;
  uint32_t flags = 0;
  JpegColors colors = JpegColors::kAsStored;  // as stated: a file may hold any number here
  std::string text;
  std::vector<ScanMark> marks;
};

// A text that is too long raises a JpegError. A single mark isn't written: it would be the file's end.
JpegSegment MakeExtensionSegment(const JpegExtension& extension);

// Nothing for another APP14 segment; a damaged record raises a JpegError.
std::optional<JpegExtension> ReadExtensionSegment(std::span<const uint8_t> content);
