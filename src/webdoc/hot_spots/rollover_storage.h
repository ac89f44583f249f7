#pragma once

#include "foundation/values/value.h"
#include "webdoc/hot_spots/hot_spot_id.h"
#include "webdoc/hot_spots/rollover.h"

class SReadStream;
class SWriteStream;

// The stored forms of hot spots and their rollovers. What is damaged fails.

ValueDictionary WriteHotSpotID(HotSpotID hot_spot);
HotSpotID ReadHotSpotID(const ValueDictionary& descriptor);

ValueDictionary WriteRolloverState(const RolloverState& state);
RolloverState ReadRolloverState(const ValueDictionary& descriptor);

ValueDictionary RolloverToDescriptor(const Vireo::Rollover& rollover);
Vireo::Rollover RolloverFromDescriptor(const ValueDictionary& descriptor);

// Among the frames of a layered file: a record for older readers, and in its last block the named values.
void WriteRollover(SWriteStream& stream, const Vireo::Rollover& rollover);
Vireo::Rollover ReadRollover(SReadStream& stream);
