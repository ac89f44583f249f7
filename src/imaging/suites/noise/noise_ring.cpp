/*
 * Holds the one noise table and the shared position in it, both of which can be replaced at run
 * time. A reader copies this state when it is made and writes back only its position, so of two
 * readers at once the last to store decides.
 */
#include "imaging/suites/noise/noise_ring.h"

#include <functional>

#include "imaging/suites/shared_tables.h"

namespace {

struct NoiseTable {
  const uint8_t* start;
  int32_t count;
  int32_t wrap_length;
  const uint8_t* position;
};

constinit NoiseTable noise{kNoise.data(), kNoise.size(), kNoiseWrap, kNoise.data()};

}  // namespace

void SetNoiseTable(const uint8_t* start, int32_t count, int32_t wrap_length) {
  if (start != nullptr && wrap_length > 0 && wrap_length <= count) noise = {start, count, wrap_length, start};
}

const uint8_t* GetRandomTableStart() { return noise.start; }
const uint8_t* GetRandomTableEnd() { return noise.start + noise.wrap_length; }
int32_t GetRandomTableSize() { return noise.wrap_length; }
int32_t GetRandomTableCount() { return noise.count; }

const uint8_t** GetRandomTableCursorAddress() { return &noise.position; }
const uint8_t* GetRandomTableCursor() { return noise.position; }

void SetRandomTableCursor(const uint8_t* position) {
  // The pointer may belong to another array, and only std::less gives such pointers a reliable
  // order.
  const std::less<> before;
  const bool inside = !before(position, GetRandomTableStart()) && before(position, GetRandomTableEnd());
  noise.position = inside ? position : noise.start;
}

NoiseReader::NoiseReader()
    : start_(noise.start),
      count_(size_t(noise.count)),
      wrap_length_(size_t(noise.wrap_length)),
      offset_(size_t(noise.position - noise.start)) {}

// An offset within the table is kept even past the ring's end; a larger one is reduced to the
// ring.
void NoiseReader::Store() const { noise.position = start_ + (offset_ <= count_ ? offset_ : offset_ % wrap_length_); }
