#include "host/documents/png_pixels.h"

#include <gmock/gmock.h>
#include <zlib.h>

#include "host/big_endian.h"

namespace {

Bytes MakeChunks(std::initializer_list<Bytes> contents) {
  BigEndianWriter chunks;
  for (Bytes chunk : contents) {
    chunks.Put32(uint32_t(chunk.size()));
    chunk.insert(chunk.begin(), {'I', 'D', 'A', 'T'});
    chunks.PutBytes(chunk);
    chunks.Put32(uint32_t(crc32(0, chunk.data(), uInt(chunk.size()))));
  }
  return chunks.Take();
}

}  // namespace

TEST(PngPixels, AreReadOnlyWhenTheirOwnChecksumIsRight) {
  const Bytes grey = {0x78, 1, 1, 2, 0, 0xFD, 0xFF, 0, 7};  // one pixel without a filter, stored as it is
  Picture picture(1, 1);
  EXPECT_TRUE(ReadPngPixels(MakeChunks({grey, {0, 9, 0, 8}}), 1, picture));
  EXPECT_THAT(picture.rgba, testing::ElementsAre(7, 7, 7, 255));
  EXPECT_FALSE(ReadPngPixels(MakeChunks({grey, {0, 9, 0, 9}}), 1, picture));
}
