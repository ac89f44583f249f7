#pragma once

#include <cstdint>

// Failures that the editor's pixel procedures name by number, raised with their message.
[[noreturn]] void ThrowVDSupportError(int16_t code);
