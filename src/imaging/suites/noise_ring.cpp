/*
 * Keeps a single position in the fixed noise table, which getter, setter and outside clients reach
 * through the same address. It is a static local, so the address stays valid from call to call.
 */
#include "imaging/suites/noise_ring.h"

#include <functional>

#include "imaging/suites/shared_tables.h"

const uint8_t* GetRandomTableStart() { return kNoise.data(); }
const uint8_t* GetRandomTableEnd() { return kNoise.data() + kNoiseWrap; }
int32_t GetRandomTableSize() { return kNoiseWrap; }

const uint8_t** GetRandomTableCursorAddress() {
  static const uint8_t* cursor = kNoise.data();
  return &cursor;
}

const uint8_t* GetRandomTableCursor() { return *GetRandomTableCursorAddress(); }

void SetRandomTableCursor(const uint8_t* position) {
  const std::less<> before;
  const bool inside = !before(position, GetRandomTableStart()) && before(position, GetRandomTableEnd());
  *GetRandomTableCursorAddress() = inside ? position : GetRandomTableStart();
}
