#include "host/documents/png_pixels.h"

#include <isa-l/crc.h>
#include <isa-l/igzip_lib.h>

#include <algorithm>
#include <barrier>
#include <cstring>
#include <system_error>
#include <thread>

#include "host/big_endian.h"
#include "host/interrupt.h"
#include "platform/png_prediction.h"

namespace {

// Unpacks what the chunks hold.
class PixelStream {
 public:
  explicit PixelStream(std::span<const uint8_t> chunks) : chunks_(chunks) {
    isal_inflate_init(&state_);
    state_.crc_flag = ISAL_ZLIB;
  }

  // False when the data ends before or is damaged.
  bool Read(std::span<uint8_t> bytes) {
    state_.next_out = bytes.data();
    state_.avail_out = uint32_t(bytes.size());
    while ((result_ = isal_inflate(&state_)) == ISAL_DECOMP_OK) {
      if (state_.avail_out == 0) return true;
      if (chunks_.AtEnd() || !OpenChunk()) return false;
    }
    return false;
  }

  // Whether that was all, and its checksum is right.
  bool Finish() {
    uint8_t more;
    return !Read({&more, 1}) && result_ == ISAL_DECOMP_OK && state_.block_state == ISAL_BLOCK_FINISH && chunks_.AtEnd();
  }

 private:
  // Leaves a damaged one where it is.
  bool OpenChunk() {
    constexpr size_t kTypeSize = 4;
    BigEndianReader chunks = chunks_;
    const size_t length = chunks.Get32();
    const std::span<const uint8_t> chunk = chunks.GetBytes(kTypeSize + length);
    if (std::memcmp(chunk.data(), "IDAT", kTypeSize) != 0) return false;
    if (crc32_gzip_refl(0, chunk.data(), chunk.size()) != chunks.Get32()) return false;
    state_.next_in = const_cast<uint8_t*>(chunk.data() + kTypeSize);
    state_.avail_in = uint32_t(length);
    chunks_ = chunks;
    return true;
  }

  BigEndianReader chunks_;
  inflate_state state_;
  int result_ = ISAL_DECOMP_OK;
};

// Grey stands for all three colours; alpha is the last of two or four samples.
void ConvertRow(const uint8_t* pixel, size_t samples, std::span<uint8_t> rgba) {
  const size_t green = samples > 2 ? 1 : 0;
  const bool has_alpha = samples % 2 == 0;
  for (size_t i = 0; i < rgba.size(); i += 4, pixel += samples) {
    rgba[i] = pixel[0];
    rgba[i + 1] = pixel[green];
    rgba[i + 2] = pixel[2 * green];
    rgba[i + 3] = has_alpha ? pixel[samples - 1] : 255;
  }
}

// Undoes the filter of a row that stands behind the one above it. False for a filter that doesn't exist.
bool RestoreRow(std::span<uint8_t> row, size_t samples) {
  const uint8_t filter = row[0];
  if (filter > uint8_t(platform::PngFilter::kPaeth)) return false;
  platform::UnfilterRow(platform::PngFilter(filter), row.subspan(1), row.data() + 1 - row.size(), samples);
  return true;
}

}  // namespace

bool ReadPngPixels(std::span<const uint8_t> chunks, size_t samples, Picture& picture) try {
  constexpr size_t kChunkHeader = 8;
  constexpr uint8_t kLargestWindow = 0x78;  // ISA-L doesn't see where data reaches further back than a smaller one
  if (chunks[kChunkHeader] != kLargestWindow) return false;
  constexpr size_t kBytesAhead = 2 << 20;  // with less, the threads wait for each other too often
  const size_t row_bytes = 1 + size_t(picture.width) * samples;
  const int rows_ahead = int(std::clamp<size_t>(kBytesAhead / row_bytes, 1, size_t(picture.height)));
  Bytes rows((1 + size_t(rows_ahead)) * row_bytes), next_rows(rows.size());  // each begins with the row above
  bool are_unpacked = true, are_restored = true, goes_on = true;
  // Each thread comes here when it is done with its block: one has unpacked it, the other has restored the one before.
  std::barrier exchange(2, [&]() noexcept {
    std::copy(rows.end() - ptrdiff_t(row_bytes), rows.end(), next_rows.begin());
    rows.swap(next_rows);
    goes_on = are_unpacked && are_restored && !WasInterrupted();
  });
  PixelStream stream(chunks);
  const std::jthread unpacker([&] {
    for (int from = 0; from < picture.height && goes_on; from += rows_ahead) {
      const auto count = size_t(std::min(rows_ahead, picture.height - from));
      are_unpacked = stream.Read(std::span(next_rows).subspan(row_bytes, count * row_bytes));
      exchange.arrive_and_wait();
    }
  });
  for (int from = 0; from < picture.height; from += rows_ahead) {
    exchange.arrive_and_wait();
    if (!goes_on) break;
    const int end = std::min(from + rows_ahead, picture.height);
    for (int y = from; y < end && are_restored; ++y) {
      const std::span row = std::span(rows).subspan(size_t(1 + y - from) * row_bytes, row_bytes);
      are_restored = RestoreRow(row, samples);
      ConvertRow(&row[1], samples, {picture.Row(y), size_t(picture.width) * 4});
    }
  }
  if (WasInterrupted()) throw Canceled();
  return goes_on && are_restored && stream.Finish();
} catch (const std::system_error&) {  // there is no thread to be had
  return false;
}
