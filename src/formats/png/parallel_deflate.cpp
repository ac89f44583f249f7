#include "formats/png/parallel_deflate.h"

#include <zlib.h>

#include <algorithm>

#include "foundation/byte_order.h"
#include "foundation/exceptions.h"
#include "foundation/parallel.h"
#include "foundation/rounding.h"

namespace {

constexpr int kLevel = 9;
constexpr int kWindowBits = 15;
constexpr int kMemoryLevel = 8;
constexpr size_t kWindowSize = 1 << kWindowBits;

struct Block {
  std::span<const uint8_t> data;
  std::span<const uint8_t> dictionary;
  bool differences = false;
  bool last = false;
  std::vector<uint8_t> deflated;
  uint32_t checksum = 0;
};

// zlib's state, which is freed also when there is no memory for the result.
class Deflater {
 public:
  explicit Deflater(int strategy) {
    if (deflateInit2(&stream_, kLevel, Z_DEFLATED, -kWindowBits, kMemoryLevel, strategy) != Z_OK)
      NanoTrellis::ThrowOperationFailedText("$$$/Err/PNGFormat/DeflateInitFailed=Compression initialization failed.");
  }
  ~Deflater() { deflateEnd(&stream_); }
  Deflater(const Deflater&) = delete;
  Deflater& operator=(const Deflater&) = delete;

  z_stream* Get() { return &stream_; }

 private:
  z_stream stream_{};
};

void Deflate(Block& block) {
  Deflater deflater(block.differences ? Z_FILTERED : Z_DEFAULT_STRATEGY);
  z_stream& stream = *deflater.Get();
  deflateSetDictionary(&stream, block.dictionary.data(), uInt(block.dictionary.size()));
  constexpr size_t kFlushBytes = 16;  // what ends a block that isn't the last
  block.deflated.resize(deflateBound(&stream, uLong(block.data.size())) + kFlushBytes);
  stream.next_in = const_cast<Bytef*>(block.data.data());
  stream.next_out = block.deflated.data();
  stream.avail_out = uInt(block.deflated.size());
  constexpr size_t kStepSize = 1 << 14;  // a whole block of few colours may take a second
  size_t left = block.data.size();
  for (; left > kStepSize; left -= kStepSize) {
    stream.avail_in = kStepSize;
    NanoTrellis::Require(deflate(&stream, Z_NO_FLUSH) == Z_OK && stream.avail_in == 0);
    EndPieceIfGivenUp();
  }
  stream.avail_in = uInt(left);
  const int result = deflate(&stream, block.last ? Z_FINISH : Z_SYNC_FLUSH);
  NanoTrellis::Require(result == (block.last ? Z_STREAM_END : Z_OK) && stream.avail_in == 0);
  block.deflated.erase(block.deflated.end() - ptrdiff_t{stream.avail_out}, block.deflated.end());
  block.checksum = uint32_t(adler32(adler32(0, nullptr, 0), block.data.data(), uInt(block.data.size())));
}

std::span<const uint8_t> LastWindow(std::span<const uint8_t> data) {
  return data.last(std::min(data.size(), kWindowSize));
}

}  // namespace

ParallelDeflate::ParallelDeflate() : stream_{0x78, 0xDA}, checksum_(uint32_t(adler32(0, nullptr, 0))) {}

void ParallelDeflate::Add(std::span<const uint8_t> data, bool differences, bool last, const ParallelWatch& watch) {
  std::vector<Block> blocks(std::max<size_t>(1, DivideUp(data.size(), kBlockSize)));
  for (size_t i = 0; i < blocks.size(); ++i) {
    const size_t start = i * kBlockSize;
    blocks[i].data = data.subspan(start, std::min(kBlockSize, data.size() - start));
    blocks[i].dictionary = i == 0 ? std::span<const uint8_t>(dictionary_) : LastWindow(data.first(start));
    blocks[i].differences = differences;
    blocks[i].last = last && i + 1 == blocks.size();
  }
  ParallelForWatched(
      int64_t(blocks.size()), [&](int64_t i) { Deflate(blocks[size_t(i)]); }, watch, int64_t(data.size()));
  for (const Block& block : blocks) {
    stream_.insert(stream_.end(), block.deflated.begin(), block.deflated.end());
    checksum_ = uint32_t(adler32_combine(checksum_, block.checksum, z_off_t(block.data.size())));
  }
  if (!last) {
    const auto window = LastWindow(data);
    dictionary_.assign(window.begin(), window.end());
    return;
  }
  stream_.resize(stream_.size() + sizeof checksum_);
  StoreBig(stream_.data() + stream_.size() - sizeof checksum_, checksum_);
}
