/*
 * Checks that ReadICC takes exactly one profile out of a stream, whatever the stream's byte order,
 * and which exceptions broken input raises.
 */
#include "imaging/colors/color_profile.h"

#include <gtest/gtest.h>

#include "foundation/file_exceptions.h"

namespace {

using Bytes = std::vector<uint8_t>;

void Read(const Bytes& bytes) {
  SReadStream stream(bytes, std::endian::big);
  ReadICC(stream);
}

TEST(ReadICC, TakesAProfileOutOfAStreamOfEitherByteOrder) {
  const std::span<const uint8_t> srgb = platform::ColorProfile::SRGB().GetBytes();
  // One byte of 7 before and after the profile shows that reading starts at the stream's position
  // and ends with the profile.
  Bytes bytes(srgb.size() + 2, 7);
  std::copy(srgb.begin(), srgb.end(), bytes.begin() + 1);
  SReadStream stream(bytes, std::endian::little);
  stream.Skip(1);
  EXPECT_EQ(ReadICC(stream), platform::ColorProfile::SRGB());
  EXPECT_EQ(stream.GetRemaining(), 1u);
}

TEST(ReadICC, RefusesWhatIsNoProfile) {
  // A stated length of 3 cannot even hold its own four bytes.
  EXPECT_THROW(Read({0, 0, 0, 3, 1}), NanoTrellis::AssertionFailedException);
  EXPECT_THROW(Read({0xFF, 0, 0, 0, 1}), ReadOffEndException);
  // The length of 6 is right, so the content is what gets refused.
  EXPECT_THROW(Read({0, 0, 0, 6, 1, 2}), CQRVException);
  EXPECT_EQ(NanoTrellis::ExpandDefaultText(CQRVException(FourCC("memF")).GetMessageKey()),
            NanoTrellis::UnicodeString(u"a color management error has occurred (QRV 1835363654)"));
}

}  // namespace
