/*
 * Checks reading and writing of IPTC records as a run of datasets, each with a marker, a record
 * number, a dataset number and a length before its data. Dataset builds such bytes, and Read and
 * Write pass them through streams in memory. The tests cover the fields that are understood,
 * unknown datasets that must be kept, values that don't fit, and data that is cut short.
 */
#include "imaging/persistence/iptc_record.h"

#include <gtest/gtest.h>

#include <string>

#include "foundation/exceptions.h"
#include "foundation/streams/memory_port.h"
#include "platform/text/text_bytes.h"

namespace {

using namespace std::string_literals;

IPTCRecord Read(const std::string& bytes) {
  SReadStream stream(platform::AsBytes(bytes), std::endian::big);
  IPTCRecord record;
  record.Read(stream);
  return record;
}

std::string Write(const IPTCRecord& record) {
  const MemBlockRef block = NewMemBlock();
  MemBlockPort port(block);
  SWriteStream stream(port, std::endian::big);
  record.Write(stream);
  stream.Finish();
  const std::span<const uint8_t> bytes = block->GetBytes();
  return {bytes.begin(), bytes.end()};
}

// The length takes two bytes, high byte first. A set top bit marks the extended form, so this
// suits data below 32768 bytes only.
std::string Dataset(int number, const std::string& data, char record = 2) {
  return "\x1C"s + record + char(number) + char(data.size() >> 8) + char(data.size()) + data;
}

const std::string kVersion = Dataset(0, "\0\2"s);

TEST(IPTCRecordTest, ReadsAndWritesEveryKindOfDataset) {
  // The datasets stand in the order in which the writer puts them, which isn't that of their
  // numbers. The unknown dataset 200 is kept and comes last.
  const std::string bytes = kVersion + Dataset(120, "A harbour") + Dataset(20, "sea") + Dataset(10, "3") +
                            Dataset(25, "ship") + Dataset(25, "gull") + Dataset(116, "(c) me") + Dataset(200, "?");
  // A dataset of record 1 is skipped and doesn't turn up again in the written bytes.
  const IPTCRecord record = Read(Dataset(90, "another record", 1) + bytes);
  EXPECT_EQ(record.GetField(IPTCRecord::kCaption), "A harbour");
  EXPECT_EQ(record.GetField(IPTCRecord::kCopyright), "(c) me");
  EXPECT_EQ(record.urgency, 3);
  EXPECT_EQ(record.keywords, (std::vector<std::string>{"ship", "gull"}));
  EXPECT_EQ(Write(record), bytes);
  EXPECT_EQ(Write(IPTCRecord()), kVersion);
}

TEST(IPTCRecordTest, KeepsInStepWithLongAndOddData) {
  // The keyword is cut to 31 characters, while a date of four characters and an urgency of two
  // digits are dropped. The city after them is still found, so each dataset must be consumed to
  // its full length even when its value isn't used.
  const IPTCRecord record =
      Read(Dataset(25, std::string(40, 'k')) + Dataset(55, "2007") + Dataset(10, "12") + Dataset(90, "Ghent"));
  EXPECT_EQ(record.keywords, std::vector<std::string>{std::string(31, 'k')});
  EXPECT_EQ(record.GetField(IPTCRecord::kDateCreated), "");
  EXPECT_EQ(record.urgency, IPTCRecord::kNoUrgency);
  EXPECT_EQ(record.GetField(IPTCRecord::kCity), "Ghent");

  // 0x8004 says that the length follows in four bytes, and 0x9C40 is 40000.
  const std::string large = "\x1C\2\xC8\x80\4\0\0\x9C\x40"s + std::string(40000, 'x');
  EXPECT_EQ(Write(Read(large)), kVersion + large);
}

TEST(IPTCRecordTest, ACutDatasetFails) {
  EXPECT_THROW(Read(Dataset(120, "A harbour").substr(0, 10)), NanoTrellis::OperationFailedException);
  // 0xFFFF has the top bit set and announces 32767 bytes of length, far more than the 100 that
  // follow.
  EXPECT_THROW(Read("\x1C\2\x78\xFF\xFF"s + std::string(100, '\xFF')), NanoTrellis::OperationFailedException);
}

}  // namespace
