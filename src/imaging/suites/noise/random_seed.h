#pragma once

#include <cstdint>

// Where the filters that make noise keep their generator between two runs; 0 at first. For one thread only.
int32_t GetRandomSeed();
void SetRandomSeed(int32_t seed);
