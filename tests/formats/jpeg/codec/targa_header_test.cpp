/*
 * Checks the header bytes for one component and for three, and that nothing at all is written when
 * no header is asked for.
 */
#include "formats/jpeg/codec/targa_header.h"

#include <gtest/gtest.h>

#include "foundation/streams/memory_port.h"

namespace {

using Bytes = std::vector<uint8_t>;

Bytes Write(OutputHeaderKind kind, int components) {
  MemBlockPort port;
  SWriteStream stream(port, std::endian::big);
  JPEGWriteTargaHeader(stream, kind, 0x0102, 0x0304, components);
  stream.Finish();
  const auto bytes = port.GetBlock()->GetBytes();
  return {bytes.begin(), bytes.end()};
}

TEST(TargaHeader, HoldsTypeSizeAndDepth) {
  // Sizes 0x0102 and 0x0304 come out low byte first, as 2, 1, 4, 3, although the stream is
  // big-endian.
  EXPECT_EQ(Write(OutputHeaderKind::kTarga, 1), (Bytes{0, 0, 3, 0, 0, 0, 0, 0, 0, 0, 0, 0, 2, 1, 4, 3, 8, 0}));
  EXPECT_EQ(Write(OutputHeaderKind::kTarga, 3), (Bytes{0, 0, 2, 0, 0, 0, 0, 0, 0, 0, 0, 0, 2, 1, 4, 3, 24, 0}));
  EXPECT_EQ(Write(OutputHeaderKind::kNone, 3), Bytes());
}

}  // namespace
