// Rows of 8-bit pixels to CIE XYZ under D50 light, and back. What the other side can't hold is clamped. Any number of
// threads may convert at once.
#pragma once

#include <array>
#include <cstdint>
#include <span>

namespace platform {

// In both, part 0 is no colour: it is never read, and written as 0.
using BytePixel = std::array<uint8_t, 4>;  // red, green, blue; or L (255 is 100), a + 128, b + 128
using XYZPixel = std::array<uint16_t, 4>;  // X, Y, Z; 32768 is 1.0

// The destination has room for all pixels of the source.
void ConvertSRGBToXYZ(std::span<const BytePixel> source, XYZPixel* destination);
void ConvertXYZToSRGB(std::span<const XYZPixel> source, BytePixel* destination);
void ConvertLabToXYZ(std::span<const BytePixel> source, XYZPixel* destination);
void ConvertXYZToLab(std::span<const XYZPixel> source, BytePixel* destination);

}  // namespace platform
