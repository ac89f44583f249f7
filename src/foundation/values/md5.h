#pragma once

#include <array>
#include <cstddef>
#include <cstdint>
#include <span>

// MD5 digest (RFC 1321) of bytes that come in any number of pieces. Tells data apart; it protects nothing.
class MD5 {
 public:
  using Digest = std::array<uint8_t, 16>;

  void Update(std::span<const uint8_t> bytes);
  Digest Finish();  // afterwards the object is as new

  static Digest Of(std::span<const uint8_t> bytes) {
    MD5 md5;
    md5.Update(bytes);
    return md5.Finish();
  }

 private:
  static constexpr size_t kBlockSize = 64;
  void AddBlock(const uint8_t* block);

  std::array<uint32_t, 4> state_{0x67452301, 0xEFCDAB89, 0x98BADCFE, 0x10325476};
  uint64_t byte_count_ = 0;
  std::array<uint8_t, kBlockSize> pending_{};
};
