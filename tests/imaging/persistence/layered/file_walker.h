// Walks a layered file by its lengths alone, with nothing of the reader. It throws unless every length lies inside the
// one around it, and every run of items ends exactly where its length says.
#pragma once

#include <cstdint>
#include <span>
#include <string>
#include <vector>

struct WalkedLayer {
  int32_t width = 0;
  int32_t height = 0;
  std::vector<int> channel_ids;
  std::vector<int64_t> channel_lengths;
  std::string blend_key;
  std::string narrow_name;
  std::string blocks;  // their keys, each with a space behind it
};

struct WalkedFile {
  int channels = 0;
  int mode = 0;
  std::vector<int> resource_ids;
  int layer_count = 0;  // with its sign
  std::vector<WalkedLayer> layers;
  std::string blocks;
  std::vector<std::vector<uint8_t>> merged;  // unpacked
  std::vector<size_t> length_fields;         // where the 32-bit ones stand
};

WalkedFile WalkLayeredFile(std::span<const uint8_t> bytes);
