/*
 * Sends 3-bit indexes from a fixed seed through the LZW encoder into blocks in memory and decodes
 * them again, for each of the four pairs of options.
 */
#include <gtest/gtest.h>

#include <random>
#include <set>

#include "formats/gif/code_block_writer.h"
#include "formats/gif/lzw_decoder.h"
#include "formats/gif/lzw_encoder.h"
#include "foundation/streams/memory_port.h"

namespace {

TEST(Lzw, EachVariantReadsWhatItWrote) {
  constexpr int kRootBits = 3;
  std::vector<uint8_t> indexes(40000);  // enough to fill the table several times
  std::minstd_rand random(1);
  for (uint8_t& index : indexes) index = uint8_t(random() % (1 << kRootBits));

  std::set<uint64_t> lengths;
  for (const LzwOptions options : {LzwOptions{false, true}, {false, false}, {true, true}, {true, false}}) {
    MemBlockPort port;
    SWriteStream out(port, std::endian::little);
    // The decoder isn't told the root size and finds it in this byte.
    out.WriteByte(kRootBits);
    CodeBlockWriter blocks(out);
    LzwEncoder encoder(kRootBits, blocks, options);
    encoder.Encode(indexes);
    // From the inside out: each stage may still pass bytes to the next.
    encoder.Finish();
    blocks.Finish();
    out.Finish();
    lengths.insert(port.GetLength());

    SReadStream in(*port.GetBlock(), std::endian::little);
    std::vector<uint8_t> decoded(indexes.size());
    EXPECT_TRUE(LzwDecoder(in, options).Decode(decoded));
    EXPECT_EQ(decoded, indexes) << options.early_change << options.reset_when_full;
  }
  // Were an option ignored, two of the files would be equally long.
  EXPECT_EQ(lengths.size(), 4u);
}

}  // namespace
