// Colours of other models and profiles brought to sRGB, with lcms2.
#pragma once

#include <array>
#include <cstdint>
#include <span>

#include "host/documents/picture.h"

struct Chromaticity {
  double x, y;
};
using Primaries = std::array<Chromaticity, 4>;  // white, red, green, blue
inline constexpr Primaries kSRGBPrimaries = {{{0.3127, 0.329}, {0.64, 0.33}, {0.3, 0.6}, {0.15, 0.06}}};

// The profile of samples whose light is their power `gamma`. Empty for what is as good as sRGB, and for nonsense.
std::vector<uint8_t> MakeProfile(double gamma, const Primaries& primaries);

// Brings the colours to sRGB by the picture's profile, and drops the profile. A damaged profile counts as sRGB.
void ConvertToSRGB(Picture& picture);

// Some programs leave the profile of the inks in a picture that they have brought to RGB, and some a damaged one.
void DropForeignProfile(Picture& picture);

// The picture holds grey values (red, green and blue are equal) and its profile describes them. Otherwise the same.
void ConvertGrayToSRGB(Picture& picture);

// Fills the picture, whose profile describes them, with these colours: red, green, blue and alpha with 16 bits each, in
// which grey values are equal.
void ConvertDeepToSRGB(std::span<const uint16_t> samples, bool is_gray, Picture& picture);

// The picture holds cyan, magenta, yellow and black, where 0 is full ink. Otherwise the same; without a profile the
// inks are simply taken from white.
void ConvertInksToSRGB(Picture& picture);

// Four bytes a colour: inks as above become 0, red, green, blue.
void ConvertInks(std::span<uint8_t> colors);
// Four bytes a colour: any, L, a, b become the same first byte, red, green, blue.
void ConvertLab(std::span<uint8_t> colors);
