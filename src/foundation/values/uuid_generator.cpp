#include "foundation/values/uuid_generator.h"

#include <algorithm>
#include <mutex>

#include "foundation/byte_order.h"
#include "foundation/values/md5.h"
#include "platform/clock.h"
#include "platform/random_bytes.h"
#include "platform/text/text_bytes.h"

namespace {

// Identifiers count time in steps of 100 nanoseconds from 1582-10-15 00:00 UTC; this is 1970 in that count.
constexpr uint64_t kUnixEpoch = 122'192'928'000'000'000;

UUID WithVersion(UUID id, int version) {
  id.time_high_and_version = uint16_t((id.time_high_and_version & 0x0FFF) | version << 12);
  id.clock_and_node[0] = (id.clock_and_node[0] & 0x3F) | 0x80;
  return id;
}

// Each run takes a clock sequence and a node of its own by chance, so that nothing tells which machine it was.
std::array<uint8_t, 8> MakeClockAndNode() {
  std::array<uint8_t, 8> bytes;
  platform::FillRandom(bytes);
  bytes[2] |= 0x81;  // the lowest bit tells that this is no address of a network card
  return bytes;
}

uint64_t NextTimestamp() {
  static std::mutex mutex;
  static uint64_t last = 0;
  std::lock_guard lock(mutex);
  return last = std::max(last + 1, kUnixEpoch + uint64_t(platform::UnixNanoseconds() / 100));
}

}  // namespace

UUID NewTimeBasedUuid() {
  static const std::array<uint8_t, 8> clock_and_node = MakeClockAndNode();
  uint64_t time = NextTimestamp();
  return WithVersion({uint32_t(time), uint16_t(time >> 32), uint16_t(time >> 48), clock_and_node}, 1);
}

UUID NewNameBasedUuid(const UUID& name_space, std::string_view name) {
  MD5 md5;
  md5.Update(UUIDToBytes(name_space));
  md5.Update(platform::AsBytes(name));
  return WithVersion(UUIDFromBytes(md5.Finish()), 3);
}
