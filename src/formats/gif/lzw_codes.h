#pragma once

#include <cstdint>

// The variable-length codes of GIF image data. Codes below the clear code stand for one index each; the two after them
// clear the table and end the data; all others stand for a longer run of indexes each.

inline constexpr int kMaxCodeBits = 12;
inline constexpr uint32_t kMaxCodes = 1u << kMaxCodeBits;
// Some readers stumble over the last codes, so the table is cleared before they are needed.
inline constexpr uint32_t kMaxUsedCodes = kMaxCodes - 3;

// How other formats vary the coding. GIF has the defaults.
struct LzwOptions {
  bool early_change = false;    // codes grow wider one code sooner
  bool reset_when_full = true;  // else the encoder goes on with the runs that it has
};

// How wide codes are while the table fills up. The width grows with the first code that doesn't fit.
class LzwCodeWidth {
 public:
  explicit LzwCodeWidth(int root_bits, bool early_change = false) : root_bits_(root_bits), early_change_(early_change) {
    Reset();
  }

  void Reset() {
    next_code_ = GetEndCode() + 1;
    bits_ = root_bits_ + 1;
  }

  uint32_t GetClearCode() const { return 1u << root_bits_; }
  uint32_t GetEndCode() const { return GetClearCode() + 1; }
  uint32_t GetNextCode() const { return next_code_; }
  int GetBits() const { return bits_; }

  // Takes the next code into use, on the encoder's side: a code is written before the decoder knows it.
  uint32_t TakeNextCode() {
    if (next_code_ + early_change_ == 1u << bits_ && bits_ < kMaxCodeBits) ++bits_;
    return next_code_++;
  }

 private:
  int root_bits_;
  uint32_t early_change_;
  int bits_;
  uint32_t next_code_;
};
