#pragma once

#include <cstdint>
#include <span>

// Turns the bytes into a small document and a full set of settings, exports it, and has independent decoders read the
// results. Every export that the command line accepts must succeed: all else comes out as std::logic_error.
void ExportWithSettings(std::span<const uint8_t> data);
