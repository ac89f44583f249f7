/*
 * Hashes the same 200 bytes in two pieces, cut at and around the 64-byte block limit among others,
 * and expects one digest for all cuts.
 */
#include "foundation/values/md5.h"

#include <gtest/gtest.h>

#include <string>

namespace {

std::string Hex(const MD5::Digest& digest) {
  std::string text;
  for (uint8_t byte : digest) text += {"0123456789abcdef"[byte >> 4], "0123456789abcdef"[byte & 15]};
  return text;
}

}  // namespace

TEST(MD5, GivesTheSameDigestForAnyPieces) {
  std::string text;
  for (int i = 0; i < 200; ++i) text += char(i);
  std::span<const uint8_t> bytes(reinterpret_cast<const uint8_t*>(text.data()), text.size());
  EXPECT_EQ(Hex(MD5::Of({})), "d41d8cd98f00b204e9800998ecf8427e");
  // 56 bytes leave no room for the end mark and the 8-byte length in one block, so padding needs a
  // second.
  EXPECT_EQ(Hex(MD5::Of(bytes.first(56))), "51fdd1acda72405dfdfa03fcb85896d7");
  for (size_t cut : {0, 1, 55, 63, 64, 65, 128, 199}) {
    MD5 md5;
    md5.Update(bytes.first(cut));
    md5.Update(bytes.subspan(cut));
    EXPECT_EQ(Hex(md5.Finish()), "fb7001d34b8e82c9b579be5005d5b0a5");
  }
}
