// The block in which a layer record names the patterns that its other data refer to, so that a program which doesn't
// understand those data still keeps the patterns, and can tell when it has given one of them another identifier.
#pragma once

#include <cstdint>
#include <vector>

#include "foundation/text/four_char_code.h"
#include "foundation/text/unicode_string.h"
#include "foundation/values/uuid.h"

class SReadStream;
class SWriteStream;

struct PatternSet {
  // Whether the patterns may be converted when the image changes its mode.
  static constexpr uint32_t kConvert = FourCC("conv");
  static constexpr uint32_t kAvoidConversion = FourCC("avod");

  struct Item {
    UUID id;  // as the data name the pattern
    NanoTrellis::UnicodeString pattern_name;
    UUID pattern_id;  // as the image does
  };

  uint32_t signature = 0;
  uint32_t key = 0;
  bool copy_on_duplicate = false;
  uint32_t conversion = kConvert;
  std::vector<Item> items = {};
};

void WritePatternSets(const std::vector<PatternSet>& sets, SWriteStream& stream);
// The stream holds the block's data and nothing else. Another version raises an OperationFailedException.
std::vector<PatternSet> ReadPatternSets(SReadStream& block);
std::vector<PatternSet> ReadOldPatternSets(SReadStream& block);
