/*
 * Computes a digest piece by piece. Update gathers bytes into 64-byte blocks, and AddBlock mixes
 * each full block into the four words of state_. What doesn't fill a block waits in pending_ for
 * the next call. Finish sends its padding through Update as well, so the last block takes the same
 * path, and then writes out the state.
 */
#include "foundation/values/md5.h"

#include <algorithm>
#include <bit>

#include "foundation/byte_order.h"

namespace {

// The whole part of 2^32 x |sin(step + 1)|.
constexpr uint32_t kSines[64] = {
    0xd76aa478, 0xe8c7b756, 0x242070db, 0xc1bdceee, 0xf57c0faf, 0x4787c62a, 0xa8304613, 0xfd469501,
    0x698098d8, 0x8b44f7af, 0xffff5bb1, 0x895cd7be, 0x6b901122, 0xfd987193, 0xa679438e, 0x49b40821,
    0xf61e2562, 0xc040b340, 0x265e5a51, 0xe9b6c7aa, 0xd62f105d, 0x02441453, 0xd8a1e681, 0xe7d3fbc8,
    0x21e1cde6, 0xc33707d6, 0xf4d50d87, 0x455a14ed, 0xa9e3e905, 0xfcefa3f8, 0x676f02d9, 0x8d2a4c8a,
    0xfffa3942, 0x8771f681, 0x6d9d6122, 0xfde5380c, 0xa4beea44, 0x4bdecfa9, 0xf6bb4b60, 0xbebfbc70,
    0x289b7ec6, 0xeaa127fa, 0xd4ef3085, 0x04881d05, 0xd9d4d039, 0xe6db99e5, 0x1fa27cf8, 0xc4ac5665,
    0xf4292244, 0x432aff97, 0xab9423a7, 0xfc93a039, 0x655b59c3, 0x8f0ccc92, 0xffeff47d, 0x85845dd1,
    0x6fa87e4f, 0xfe2ce6e0, 0xa3014314, 0x4e0811a1, 0xf7537e82, 0xbd3af235, 0x2ad7d2bb, 0xeb86d391,
};

// One row for each round of 16 steps; within a round the four amounts repeat.
constexpr int kRotations[4][4] = {{7, 12, 17, 22}, {5, 9, 14, 20}, {4, 11, 16, 23}, {6, 10, 15, 21}};

}  // namespace

void MD5::AddBlock(const uint8_t* block) {
  uint32_t words[16];
  for (int i = 0; i < 16; ++i) words[i] = LoadLittle<uint32_t>(block + 4 * i);

  // These are copies: state_ must keep its old values until the end, where the results are added
  // to them.
  auto [a, b, c, d] = state_;
  for (int step = 0; step < 64; ++step) {
    int round = step / 16;
    uint32_t mix = 0;
    int word = 0;
    switch (round) {
      case 0:
        mix = (b & c) | (~b & d), word = step;
        break;
      case 1:
        mix = (d & b) | (~d & c), word = 5 * step + 1;
        break;
      case 2:
        mix = b ^ c ^ d, word = 3 * step + 5;
        break;
      case 3:
        mix = c ^ (b | ~d), word = 7 * step;
        break;
    }
    // The word index wraps around the block: step 17 asks for 5 x 17 + 1 = 86, which is word 6.
    uint32_t turned = std::rotl(a + mix + kSines[step] + words[word % 16], kRotations[round][step % 4]);
    // The order matters, as each variable hands on its old value before it is overwritten.
    a = d, d = c, c = b, b += turned;
  }
  state_[0] += a, state_[1] += b, state_[2] += c, state_[3] += d;
}

void MD5::Update(std::span<const uint8_t> bytes) {
  // The fill of pending_ follows from the byte count alone, so it must be taken before the count
  // grows.
  size_t waiting = byte_count_ % kBlockSize;
  byte_count_ += bytes.size();
  if (waiting > 0) {
    size_t count = std::min(bytes.size(), kBlockSize - waiting);
    std::copy_n(bytes.begin(), count, pending_.begin() + waiting);
    bytes = bytes.subspan(count);
    // Still short of a block: going on would copy to the start of pending_, over the waiting
    // bytes.
    if (waiting + count < kBlockSize) return;
    AddBlock(pending_.data());
  }
  for (; bytes.size() >= kBlockSize; bytes = bytes.subspan(kBlockSize)) AddBlock(bytes.data());
  std::copy(bytes.begin(), bytes.end(), pending_.begin());
}

// A 1 bit and 0 bits fill up the last block, which ends with the number of bits.
MD5::Digest MD5::Finish() {
  uint8_t bit_count[8];
  // Taken before the padding, because Update counts those bytes too.
  StoreLittle(bit_count, byte_count_ * 8);
  static constexpr uint8_t kPadding[kBlockSize] = {0x80};
  size_t waiting = byte_count_ % kBlockSize;
  // Leaves exactly 8 bytes of a block for the count: 3 waiting bytes get 53 more, while 60 get 60
  // and run into a second block. The longest padding is 64 bytes, for 56 waiting.
  Update({kPadding, waiting < 56 ? 56 - waiting : 120 - waiting});
  Update(bit_count);

  Digest digest;
  for (int i = 0; i < 4; ++i) StoreLittle(&digest[4 * i], state_[i]);
  *this = MD5();
  return digest;
}
