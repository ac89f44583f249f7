// The items inside a block begin at multiples of 4 bytes from its start.
#pragma once

#include <algorithm>
#include <cstdint>

#include "foundation/streams/read_stream.h"
#include "foundation/streams/write_stream.h"

constexpr uint64_t PaddingBehind(uint64_t position, uint64_t start) { return (start - position) & 3; }

inline void WritePadding(SWriteStream& stream, uint64_t start) {
  stream.WriteZeros(PaddingBehind(stream.GetPosition(), start));
}

// The last item of a stream may go without.
inline void SkipPadding(SReadStream& stream, uint64_t start = 0) {
  stream.Skip(std::min(PaddingBehind(stream.GetPosition(), start), stream.GetRemaining()));
}
