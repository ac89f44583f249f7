#pragma once

#include <cstdint>

// Sixtieths of a second since some fixed moment. Never goes back.
uint64_t GetTicks();
