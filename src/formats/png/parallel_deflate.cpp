#include "formats/png/parallel_deflate.h"

#include <libdeflate.h>
#include <zlib.h>

#include <algorithm>
#include <array>
#include <atomic>
#include <memory>
#include <mutex>

#include "foundation/byte_order.h"
#include "foundation/exceptions.h"
#include "foundation/parallel.h"
#include "foundation/rounding.h"
#include "platform/memory.h"

namespace {

constexpr int kBestLevel = 12;
constexpr int kQuickerLevel = 10;  // half the time, for half a percent
constexpr int64_t kMostPixelsAtBest = 4'000'000;
constexpr size_t kCompressorBytes = 9 << 20;
constexpr size_t kWorkBytes = 16 << 20;  // for the blocks that all threads have in hand

using Compressor = std::unique_ptr<libdeflate_compressor, decltype(&libdeflate_free_compressor)>;

Compressor MakeCompressor(int level) { return {libdeflate_alloc_compressor(level), libdeflate_free_compressor}; }

std::vector<uint8_t> Deflate(std::span<const uint8_t> data, const Compressor& compressor) {
  if (!compressor) NanoTrellis::ThrowBadAlloc();
  std::vector<uint8_t> deflated(libdeflate_deflate_compress_bound(compressor.get(), data.size()));
  deflated.resize(
      libdeflate_deflate_compress(compressor.get(), data.data(), data.size(), deflated.data(), deflated.size()));
  NanoTrellis::Require(!deflated.empty());
  return deflated;
}

void Check(int result_of_zlib) {
  if (result_of_zlib == Z_MEM_ERROR) NanoTrellis::ThrowBadAlloc();
  NanoTrellis::Require(result_of_zlib == Z_OK);
}

// Where the parts of a stream end, in bits. Each part begins with a bit that marks the last one.
struct StreamEnd {
  size_t last_part;
  size_t end;
};

StreamEnd FindEnd(std::span<const uint8_t> deflated) {
  std::array<uint8_t, 1 << 16> inflated;  // nobody reads it
  z_stream stream{};
  Check(inflateInit2(&stream, -MAX_WBITS));
  const std::unique_ptr<z_stream, decltype(&inflateEnd)> closer(&stream, inflateEnd);
  stream.next_in = const_cast<Bytef*>(deflated.data());
  stream.avail_in = uInt(deflated.size());
  constexpr int kUnusedBits = 7, kBehindPart = 128, kBehindLastPart = kBehindPart + 64;  // what Z_BLOCK tells
  StreamEnd found{};
  while ((stream.data_type & kBehindLastPart) != kBehindLastPart) {
    stream.next_out = inflated.data();
    stream.avail_out = uInt(inflated.size());
    Check(inflate(&stream, Z_BLOCK));
    if (stream.data_type & kBehindPart)
      found = {found.end, size_t{stream.total_in} * 8 - size_t(stream.data_type & kUnusedBits)};
  }
  return found;
}

// Lets more follow: the last part is no longer marked as such, and an empty one that is stored as it is ends with a
// whole byte.
void OpenEnd(std::vector<uint8_t>& deflated) {
  const StreamEnd found = FindEnd(deflated);
  deflated[found.last_part / 8] &= uint8_t(~(1 << found.last_part % 8));
  constexpr size_t kHeaderBits = 3;  // all 0
  deflated.resize(DivideUp(found.end + kHeaderBits, size_t{8}));
  deflated.insert(deflated.end(), {0, 0, 0xFF, 0xFF});  // its length, and that inverted
}

}  // namespace

ParallelDeflate::ParallelDeflate(int64_t pixels)
    : level_(pixels <= kMostPixelsAtBest ? kBestLevel : kQuickerLevel), stream_{0x78, 0xDA} {}

void ParallelDeflate::Add(std::span<const uint8_t> data, bool last, const ParallelWatch& watch) {
  struct Block {
    std::span<const uint8_t> data;
    std::vector<uint8_t> deflated;
    uint32_t checksum = 0;
  };
  std::vector<Block> blocks(std::max<size_t>(1, DivideUp(data.size(), kBlockSize)));
  const auto deflate_block = [&](size_t i, const Compressor& compressor) {
    Block& block = blocks[i];
    const size_t start = i * kBlockSize;
    block.data = data.subspan(start, std::min(kBlockSize, data.size() - start));
    block.deflated = Deflate(block.data, compressor);
    if (!last || i + 1 < blocks.size()) OpenEnd(block.deflated);
    block.checksum = libdeflate_adler32(kChecksumOfNothing, block.data.data(), block.data.size());
  };
  // Where there is no memory for one more compressor, the threads that have one do all blocks.
  std::mutex mutex;
  const auto make_compressor = [&] {
    const std::lock_guard lock(mutex);  // or all would be too many, and nobody get one
    Compressor compressor = MakeCompressor(level_);
    if (!platform::IsMemoryThere(kCompressorBytes, kWorkBytes)) compressor.reset();
    return compressor;
  };
  std::atomic<size_t> next = 0, done = 0;
  const auto deflate_blocks = [&](int64_t) {
    if (next >= blocks.size()) return;
    const Compressor compressor = make_compressor();
    if (!compressor) return;
    for (size_t i; (i = next++) < blocks.size(); ++done) {
      EndPieceIfGivenUp();
      deflate_block(i, compressor);
    }
  };
  const auto tell = [&](double) { watch(double(done) / double(blocks.size())); };
  ParallelForWatched(int64_t(blocks.size()), deflate_blocks, watch ? ParallelWatch(tell) : watch, int64_t(data.size()));
  if (done < blocks.size()) NanoTrellis::ThrowBadAlloc();
  for (const Block& block : blocks) {
    stream_.insert(stream_.end(), block.deflated.begin(), block.deflated.end());
    checksum_ = uint32_t(adler32_combine(checksum_, block.checksum, z_off_t(block.data.size())));
  }
  if (!last) return;
  stream_.resize(stream_.size() + sizeof checksum_);
  StoreBig(stream_.data() + stream_.size() - sizeof checksum_, checksum_);
}

size_t EstimateCompression(std::span<const uint8_t> data) {
  constexpr size_t kMostTried = 1 << 17;
  constexpr int kHastyLevel = 3;
  return Deflate(data.first(std::min(data.size(), kMostTried)), MakeCompressor(kHastyLevel)).size();
}
