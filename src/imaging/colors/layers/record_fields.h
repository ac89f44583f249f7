// The records of adjustments are mostly runs of signed 16-bit numbers. These take numbers and arrays of them, to any
// depth, in their order.
#pragma once

#include <array>
#include <cstdint>

#include "foundation/streams/read_stream.h"
#include "foundation/streams/write_stream.h"

namespace Tamarind {

template <class Field, class... More>
void ReadShorts(SReadStream& stream, Field& field, More&... more) {
  if constexpr (std::same_as<Field, int16_t>) {
    field = stream.ReadShort();
  } else {
    for (auto& element : field) ReadShorts(stream, element);
  }
  (ReadShorts(stream, more), ...);
}

template <class Field, class... More>
void WriteShorts(SWriteStream& stream, const Field& field, const More&... more) {
  if constexpr (std::same_as<Field, int16_t>) {
    stream.WriteShort(field);
  } else {
    for (const auto& element : field) WriteShorts(stream, element);
  }
  (WriteShorts(stream, more), ...);
}

}  // namespace Tamarind
