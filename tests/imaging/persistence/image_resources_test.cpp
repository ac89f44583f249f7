/*
 * Checks the table of image resources against the exact bytes of a file section, in both
 * directions. Write and Read turn a table into a string and back, and SampleTable and
 * kSampleSection are the same content in the two forms, so a change to one needs the same change
 * in the other. Further tests cover damaged input, long names, independent copies and the writer
 * object that stores a resource only once it is finished.
 */
#include "imaging/persistence/image_resources.h"

#include <gtest/gtest.h>

#include <string>

#include "foundation/exceptions.h"
#include "imaging/persistence/image_resource_writers.h"

namespace {

using namespace std::string_literals;

VMBuffer Bytes(std::string_view text) {
  return VMBuffer(std::span(reinterpret_cast<const uint8_t*>(text.data()), text.size()));
}

std::string Text(const VMBuffer& buffer) {
  const std::vector<uint8_t> bytes = buffer.GetBytes();
  return {bytes.begin(), bytes.end()};
}

std::string Write(const ImageResources& table) {
  VMBuffer file;
  VMBufferPort port(file);
  SWriteStream stream(port, std::endian::big);
  LProgressScope progress;
  table.Write(stream, progress);
  stream.Finish();
  return Text(file);
}

// The section starts with its own length, which is read here and handed to the table. An empty
// table is written as no bytes at all, not even a length, so an empty string has to be caught
// first.
ImageResources Read(const std::string& section) {
  SReadStream stream(std::span(reinterpret_cast<const uint8_t*>(section.data()), section.size()), std::endian::big);
  LProgressScope progress;
  ImageResources table;
  if (!section.empty()) table.Read(stream.ReadULong(), stream, progress);
  return table;
}

constexpr uint32_t kRed = FourCC("red "), kBlue = FourCC("blue");

// Red is appended before blue, but the section holds blue first: the order of writing doesn't
// follow the order of adding.
ImageResources SampleTable() {
  ImageResources table;
  table.Set(1050, Bytes("12345"), "ab");
  table.Set({7, FourCC("0000")}, Bytes(""));
  table.AppendPlugin(kRed, Bytes("r"));
  table.AppendPlugin(kBlue, Bytes("b1"));
  table.AppendPlugin(kBlue, Bytes("b2"));
  return table;
}

// The length 0x56 is 86 = 12 + 20 + 3 * 18. A name with its length byte and the data are each
// padded to an even size. Plug-in resources are numbered from 0x0FA0, 4000, and their data starts
// with the four-character key. The s suffix keeps the zeros within the string.
const std::string kSampleSection =
    "\0\0\0\x56"
    "0000\0\7\0\0\0\0\0\0"
    "7QIM\4\x1A\2ab\0\0\0\0\5"
    "12345\0"
    "7QIM\x0F\xA0\0\0\0\0\0\6"
    "blueb1"
    "7QIM\x0F\xA1\0\0\0\0\0\6"
    "blueb2"
    "7QIM\x0F\xA2\0\0\0\0\0\5"
    "red r\0"s;

TEST(ImageResourcesTest, WritesAndReadsASection) {
  EXPECT_EQ(Write(SampleTable()), kSampleSection);
  const ImageResources read = Read(kSampleSection);
  EXPECT_EQ(Write(read), kSampleSection);
  EXPECT_EQ(read.Find(1050)->name, "ab");
  EXPECT_EQ(Text(read.GetPlugin(kBlue, 1)), "b2");
  EXPECT_EQ(Write(ImageResources()), "");
}

TEST(ImageResourcesTest, ADamagedSectionFails) {
  // Starts where the length field is complete and stops short of the cut that would lose just the
  // final padding byte.
  for (size_t length = 4; length < kSampleSection.size() - 1; ++length) {
    EXPECT_THROW(Read(kSampleSection.substr(0, length)), NanoTrellis::BaseException) << length;
  }
  std::string beyond_section = kSampleSection;
  // The first resource takes 12 bytes, which leaves 8 for the second, though it needs 20. The
  // stream itself goes on, so only the section length can reveal the damage.
  beyond_section[3] = 20;  // ends within the second resource
  EXPECT_THROW(Read(beyond_section), NanoTrellis::OperationFailedException);
}

// Each é takes two bytes in UTF-8 and the length byte of a name can hold 255, which would split
// the 128th character. The cut falls at 254 bytes, already when the name is set.
TEST(ImageResourcesTest, LongNamesAreCutBetweenCharacters) {
  std::string name;
  while (name.size() < 300) name += "é";
  ImageResources table;
  table.Set(1, Bytes("x"), name);
  EXPECT_EQ(table.Find(1)->name, name.substr(0, 254));
  EXPECT_EQ(Read(Write(table)).Find(1)->name, name.substr(0, 254));
}

TEST(ImageResourcesTest, CopiesGoTheirOwnWays) {
  ImageResources table = SampleTable();
  const ImageResources copy = table;
  table.Remove(1050);
  table.RemovePlugin(kRed, 0);
  // Replacing puts one entry in place of both blue ones, hence the count of 1 below.
  table.ReplacePlugin(kBlue, Bytes("b3"));
  EXPECT_FALSE(table.Has(1050));
  EXPECT_EQ(table.CountPlugin(kRed), 0u);
  EXPECT_EQ(table.CountPlugin(kBlue), 1u);
  EXPECT_EQ(Write(copy), kSampleSection);
}

TEST(ImageResourcesTest, AWriterStoresOnlyWhatIsFinished) {
  ImageResources table;
  {
    // Goes out of scope without Finish, so what was written must not reach the table.
    StWriteImageResource given_up(table, ResourceID::kURL);
    given_up.GetStream().WriteLong(1);
  }
  EXPECT_FALSE(table.Has(ResourceID::kURL));
  StWriteImageResource writer(table, ResourceID::kURL, std::endian::little);
  writer.GetStream().WriteShort(1);
  writer.Finish();
  EXPECT_EQ(Text(table.GetData(ResourceID::kURL)), "\1\0"s);
}

TEST(ImageResourceSizes, NegativeOneIsNoKnownType) {
  // The final four bytes are a data length of -1, which has to be reported by its own message and
  // not as a mere end of data.
  const uint8_t section[] = {'7', 'Q', 'I', 'M', 4, 0, 0, 0, 0xFF, 0xFF, 0xFF, 0xFF};
  SReadStream stream(section, std::endian::big);
  LProgressScope progress;
  try {
    ImageResources().Read(sizeof section, stream, progress);
    ADD_FAILURE();
  } catch (const NanoTrellis::StringException& failure) {
    EXPECT_NE(failure.GetMessageKey().GetKeyText().find("BadVandelType"), std::string::npos);
  }
}

TEST(ImageResources, ResolutionIs72PixelsAnInchBothWays) {
  ImageResources table;
  StWriteImageResource writer(table, ResourceID::kResolution);
  WriteResolutionInfo(writer.GetStream());
  writer.Finish();
  const std::string data = Text(table.GetData(ResourceID::kResolution));
  // 72 is stored as a fixed-point number with 16 bits of fraction, 0x00480000, followed by the
  // unit. The second eight bytes repeat the first for the other direction.
  EXPECT_EQ(data.substr(0, 7), "\0\x48\0\0\0\1\0"s);  // the last byte depends on the country
  EXPECT_EQ(data.substr(8), data.substr(0, 8));
}

}  // namespace
