/*
 * Reads sets of levels into an array of fixed size and hands tables built from it to the base
 * class. Each version has its own layout, but all fill the same array, and sets that a record
 * lacks keep their initial values. Writing splits the array into a first part without a count and
 * an extension.
 */
#include "imaging/colors/layers/levels_adjustment.h"

#include "foundation/text/four_char_code.h"
#include "imaging/colors/layers/record_fields.h"

namespace {

constexpr int16_t kWrittenVersion = 2, kCountedVersion = 3;  // the latter is also that of the extension
constexpr uint32_t kLevelsMarker = FourCC("Lvls");
// Five numbers of 16 bits.
constexpr uint64_t kSetSize = 10;
constexpr int16_t kMostOldSets = 5;

void WriteSets(SWriteStream& stream, std::span<const LevelsRecord> sets) {
  for (const LevelsRecord& set : sets)
    Tamarind::WriteShorts(stream, set.input_low, set.input_high, set.output_low, set.output_high, set.gamma);
}

}  // namespace

CLevelsAdjustmentLayer::CLevelsAdjustmentLayer(const Tamarind::LayerBasics& basics, SReadStream& record)
    : ChannelTablesAdjustmentLayer(basics) {
  const int16_t version = record.ReadShort();
  if (version == 1) ReadVersion1(record);
  if (version == kWrittenVersion) ReadVersion2(record);
  if (version == kCountedVersion) ReadSets(record, 0, record.ReadShort());
  SetTables(BuildLevelsTables(GetColorSpace()->GetChannelCount(), GetColorSpace()->HasCompositeChannel(), sets_));
}

void CLevelsAdjustmentLayer::ReadVersion1(SReadStream& record) {
  const int16_t count = record.ReadShort();
  Tamarind::RequireKnownAdjustment(count >= 1 && count <= kMostOldSets);
  for (LevelsRecord& set : std::span(sets_).first(size_t(count))) {
    // A set takes eight numbers here. Those at 1, 6 and 7 aren't used, but must be read to reach
    // the next set.
    std::array<int16_t, 8> words;
    Tamarind::ReadShorts(record, words);
    set = {words[0], words[2], words[3], words[4], words[5]};
  }
}

// This version has no count: the record's length tells.
void CLevelsAdjustmentLayer::ReadVersion2(SReadStream& record) {
  // Counts whole sets only: 25 bytes have room for two.
  const uint64_t room = record.GetRemaining() / kSetSize;
  ReadSets(record, 0, int64_t(std::min(room, kFirstPartCount)));
  // Room for one more set means at least 10 bytes after the first part, enough for the extension's
  // marker, version and count, which take 8.
  if (room > kFirstPartCount && record.ReadULong() == kLevelsMarker && record.ReadShort() == kCountedVersion)
    ReadSets(record, kFirstPartCount, record.ReadShort());
}

void CLevelsAdjustmentLayer::ReadSets(SReadStream& record, size_t first, int64_t end) {
  // The signed comparison makes a negative end read nothing; the second test keeps a large one
  // within the array.
  for (size_t i = first; int64_t(i) < end && i < sets_.size(); ++i) {
    LevelsRecord& set = sets_[i];
    Tamarind::ReadShorts(record, set.input_low, set.input_high, set.output_low, set.output_high, set.gamma);
  }
}

void CLevelsAdjustmentLayer::WriteData(SWriteStream& stream) const {
  stream.WriteShort(kWrittenVersion);
  WriteSets(stream, std::span(sets_).first(kFirstPartCount));
  stream.WriteLong(int32_t(kLevelsMarker));
  stream.WriteShort(kCountedVersion);
  // Counts the first part too, because ReadSets takes it as an end and not as a number of sets to
  // follow.
  stream.WriteShort(int16_t(sets_.size()));
  WriteSets(stream, std::span(sets_).subspan(kFirstPartCount));
}
