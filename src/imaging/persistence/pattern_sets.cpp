/*
 * Writes lists of pattern sets and reads them in two forms. The current form starts with a version
 * and gives each item two identifiers; the old one has no version and a single identifier.
 * ReadSets runs the loop and the padding for both and is handed the function that reads one set.
 */
#include "imaging/persistence/pattern_sets.h"

#include "foundation/exceptions.h"
#include "foundation/streams/block_padding.h"

namespace {

constexpr int32_t kVersion = 0;
// Signature, key and count take 12 bytes, then come two flags. In the current form one flag and 3
// bytes of padding follow the count.
constexpr uint32_t kOldSetHeaderSize = 14;
constexpr uint32_t kSetHeaderSize = 16;

UUID ReadID(SReadStream& block) { return UUIDFromString(block.ReadCountedString()); }

// Reads what sets of both forms begin with, and answers the number of items.
uint32_t ReadSetHeader(SReadStream& block, PatternSet& set) {
  set.signature = block.ReadOSType();
  set.key = block.ReadOSType();
  const uint32_t count = block.ReadCount();
  set.copy_on_duplicate = block.ReadBoolean();
  return count;
}

PatternSet ReadSet(SReadStream& block) {
  PatternSet set;
  const uint32_t count = ReadSetHeader(block, set);
  block.Skip(3);
  for (uint32_t i = 0; i < count; ++i) {
    // The file repeats the conversion for each item, but the set keeps only one, so the last item
    // decides. A set without items keeps kConvert.
    set.conversion = block.ReadOSType();
    // Initializers in braces are evaluated from left to right, which keeps the three reads in the
    // order of the file.
    set.items.push_back({.id = ReadID(block), .pattern_name = block.ReadUnicodeString(), .pattern_id = ReadID(block)});
  }
  return set;
}

PatternSet ReadOldSet(SReadStream& block) {
  PatternSet set;
  const uint32_t count = ReadSetHeader(block, set);
  set.conversion = block.ReadBoolean() ? PatternSet::kConvert : PatternSet::kAvoidConversion;
  for (uint32_t i = 0; i < count; ++i) {
    const NanoTrellis::UnicodeString name = block.ReadUnicodeString();
    const UUID id = ReadID(block);
    // With only one identifier in the file, the data and the image are taken to name the pattern
    // alike.
    set.items.push_back({.id = id, .pattern_name = name, .pattern_id = id});
  }
  return set;
}

std::vector<PatternSet> ReadSets(SReadStream& block, uint32_t least_size, PatternSet (*read_set)(SReadStream&)) {
  std::vector<PatternSet> sets;
  for (uint32_t left = block.ReadCount(least_size); left > 0; --left) {
    sets.push_back(read_set(block));
    SkipPadding(block);
  }
  return sets;
}

}  // namespace

void WritePatternSets(const std::vector<PatternSet>& sets, SWriteStream& stream) {
  // Padding is reckoned from the start of the block, wherever that lies in the stream.
  const uint64_t start = stream.GetPosition();
  stream.WriteLong(kVersion);
  stream.WriteCount(sets.size());
  for (const PatternSet& set : sets) {
    stream.WriteOSType(set.signature);
    stream.WriteOSType(set.key);
    stream.WriteCount(set.items.size());
    stream.WriteBoolean(set.copy_on_duplicate);
    stream.WriteZeros(3);
    for (const PatternSet::Item& item : set.items) {
      stream.WriteOSType(set.conversion);
      stream.WriteCountedString(UUIDToString(item.id));
      stream.WriteUnicodeString(item.pattern_name);
      stream.WriteCountedString(UUIDToString(item.pattern_id));
    }
    WritePadding(stream, start);
  }
}

std::vector<PatternSet> ReadPatternSets(SReadStream& block) {
  if (block.ReadLong() != kVersion)
    NanoTrellis::ThrowOperationFailedText("$$$/Err/PatternSet/BadVersion=The pattern set file is an unknown format.");
  return ReadSets(block, kSetHeaderSize, ReadSet);
}

std::vector<PatternSet> ReadOldPatternSets(SReadStream& block) {
  return ReadSets(block, kOldSetHeaderSize, ReadOldSet);
}
