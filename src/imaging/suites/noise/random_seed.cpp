/*
 * Keeps one number for the whole process, zero until set.
 */
#include "imaging/suites/noise/random_seed.h"

namespace {
int32_t random_seed = 0;
}

int32_t GetRandomSeed() { return random_seed; }
void SetRandomSeed(int32_t seed) { random_seed = seed; }
