#include "foundation/streams/read_stream.h"
#include "foundation/streams/write_stream.h"
#include "imaging/pixels/tiles/channel_bit_set.h"

void ChannelBitSet::Write(SWriteStream& stream) const {
  for (uint64_t left = bits_; left != 0; left &= left - 1) stream.WriteLong(std::countr_zero(left));
}

void ChannelBitSet::Read(SReadStream& stream, uint64_t byte_length) {
  for (uint64_t left = byte_length / 4; left > 0; --left) Add(stream.ReadULong());
}
