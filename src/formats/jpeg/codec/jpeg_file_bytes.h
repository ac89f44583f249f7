#pragma once

#include <cstdint>
#include <iterator>
#include <vector>

#include "formats/jpeg/codec/jpeg_codec.h"

// A part of a JPEG file while it is put together. Numbers have their high byte first.
struct JpegFileBytes {
  std::vector<uint8_t> bytes;

  void Put8(size_t value) { bytes.push_back(uint8_t(value)); }
  void Put16(size_t value) {
    Put8(value >> 8);
    Put8(value);
  }
  void Put32(size_t value) {
    Put16(value >> 16);
    Put16(value);
  }
  void Append(const auto& more) { bytes.insert(bytes.end(), std::begin(more), std::end(more)); }

  void PutMarker(JpegMarker marker) { Put16(size_t(marker)); }
  void PutSegment(JpegMarker marker, const JpegFileBytes& content) {
    PutMarker(marker);
    Put16(2 + content.bytes.size());  // the length counts itself
    Append(content.bytes);
  }
};
