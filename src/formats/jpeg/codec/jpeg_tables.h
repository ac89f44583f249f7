#pragma once

#include <array>
#include <cstdint>

#include "formats/jpeg/codec/jpeg_codec.h"

// Position i of the zigzag order is coefficient kZigzag[i] in natural order, row by row.
extern const std::array<uint8_t, kBlockArea> kZigzag;

// Quantisation steps in natural order at scale 1.
using QuantBase = std::array<uint8_t, kBlockArea>;
extern const QuantBase kLuminanceFine, kLuminanceCoarse;
extern const std::array<const QuantBase*, 7> kChrominanceBases;

// Steps up to these stay as they are; larger ones are written finer.
extern const QuantBase kLuminanceSofteningStart, kChrominanceSofteningStart;
