#include "host/documents/png_pixels.h"

#include <isa-l/crc.h>

#include <algorithm>

namespace {

constexpr size_t kBlocksAhead = 16;      // with fewer, the threads often wait for each other
constexpr uint32_t kBlockSize = 0xFFFF;  // the most that one of plain bytes holds
constexpr size_t kHeaderSize = 13;       // of the chunk and the block in it
constexpr size_t kChecksumSize = 4;

}  // namespace

PngPixels::PngPixels(std::span<const uint8_t> file) : file_(file) {
  constexpr size_t kMostFrame = 32;  // around a block
  for (auto* chunks : {&chunks_, &next_chunks_})
    *chunks = std::make_unique_for_overwrite<uint8_t[]>(kBlocksAhead * (kBlockSize + kMostFrame));
  isal_inflate_init(&state_);
  state_.crc_flag = ISAL_ZLIB;
  next_size_ = std::async(std::launch::async | std::launch::deferred, &PngPixels::Unpack, this, true);
}

std::span<const uint8_t> PngPixels::Read() {
  const size_t size = next_size_.get();
  std::swap(chunks_, next_chunks_);
  next_size_ = std::async(std::launch::async | std::launch::deferred, &PngPixels::Unpack, this, false);
  return {chunks_.get(), size};
}

std::span<const uint8_t> PngPixels::GetRest() {
  next_size_.wait();
  return file_.GetRest();
}

size_t PngPixels::Unpack(bool is_start) {
  constexpr uint8_t kStart[] = {0, 0, 0, 2, 'I', 'D', 'A', 'T', 0x78, 1, 0, 0, 0, 0};  // says how the rest is packed
  uint8_t* chunk = next_chunks_.get();
  if (is_start) chunk = std::ranges::copy(kStart, chunk).out;
  for (size_t i = 0; i < kBlocksAhead && state_.block_state != ISAL_BLOCK_FINISH; ++i) {
    if (!FillBlock(chunk + kHeaderSize)) break;
    const bool is_last = state_.block_state == ISAL_BLOCK_FINISH;
    const uint32_t size = kBlockSize - state_.avail_out;
    const size_t checksums = is_last ? 2 * kChecksumSize : kChecksumSize;
    BigEndianWriter header;
    header.Put32(uint32_t(5 + size + checksums - kChecksumSize));
    header.PutText("IDAT");
    header.Put8(is_last);
    for (const uint32_t number : {size, ~size}) {
      header.Put8(uint8_t(number));
      header.Put8(uint8_t(number >> 8));
    }
    chunk = std::ranges::copy(header.Take(), chunk).out + size + checksums;
  }
  return size_t(chunk - next_chunks_.get());
}

// False when the data ends early or is damaged.
bool PngPixels::FillBlock(uint8_t* block) {
  constexpr size_t kTypeSize = 4;
  state_.next_out = block;
  state_.avail_out = kBlockSize;
  while (isal_inflate(&state_) == ISAL_DECOMP_OK) {
    if (state_.avail_out == 0 || state_.block_state == ISAL_BLOCK_FINISH) return true;
    BigEndianReader file = file_;
    const size_t length = file.Get32();
    const std::span<const uint8_t> chunk = file.GetBytes(kTypeSize + length);
    if (!std::ranges::equal(chunk.first(kTypeSize), std::string_view("IDAT"))) break;
    if (crc32_gzip_refl(0, chunk.data(), chunk.size()) != file.Get32()) break;
    state_.next_in = const_cast<uint8_t*>(chunk.data() + kTypeSize);
    state_.avail_in = uint32_t(length);
    file_ = file;
  }
  state_.block_state = ISAL_BLOCK_FINISH;
  return false;
}
