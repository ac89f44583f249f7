#pragma once

#include <cstdint>
#include <functional>
#include <span>
#include <vector>

#include "formats/jpeg/codec/entropy/jpeg_symbol_reader.h"
#include "formats/jpeg/codec/jpeg_codec.h"

// A scan of a file that is being read: whose coefficients it brings, and which part of them.
struct JpegScanPart {
  McuShare share;
  CoefficientPlane* blocks;
  HuffmanDecoder dc;
  HuffmanDecoder ac;
};

struct JpegScanHeader {
  std::vector<JpegScanPart> parts;
  bool progressive = false;
  int first_coefficient = 0;
  int last_coefficient = kBlockArea - 1;
  bool refines = false;  // adds one bit to coefficients that are known
  int lowest_bit = 0;
  int restart_interval = 0;  // MCUs between restart markers; 0 for none
};

// Adds the coefficients of a scan to its planes and returns where its data end. `report` hears after each row of MCUs
// how far it got.
const uint8_t* DecodeScan(const JpegScanHeader& scan, std::span<const uint8_t> data,
                          const std::function<void(const uint8_t* position)>& report);
