/*
 * Sixty ticks a second: 1,000 milliseconds times 3, over 50, gives 60.
 */
#include "foundation/tick_clock.h"

#include "platform/clock.h"

uint64_t GetTicks() { return uint64_t(platform::SteadyNanoseconds()) / 1'000'000 * 3 / 50; }
