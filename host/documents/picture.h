#pragma once

#include <cstddef>
#include <cstdint>
#include <string>
#include <vector>

#include "platform/memory.h"

// What a picture's file says about it, as UTF-8. An empty text isn't there.
struct PictureTexts {
  std::string caption;
  std::string author;
  std::string copyright;
};

// What becomes of colours with 16 bits a sample and a profile. Eight bits hold all their dark tones only as sRGB; the
// file's own colour space, which loses some, is for results that are to be in it. A document's stored settings can ask
// for those, too.
enum class DeepColors { kBecomeSRGB, kKeepSpace, kAsStored };

// A flat picture: four bytes a pixel (red, green, blue, alpha), rows one after the other.
struct Picture {
  int width = 0;
  int height = 0;
  std::vector<uint8_t, platform::ClearedAllocator<uint8_t>> rgba;
  std::vector<uint8_t> profile;  // ICC profile of RGB colours; empty is sRGB
  double resolution = 72;        // pixels per inch
  PictureTexts texts;
  std::string warning;    // about its file: goes on behind the name, as in " may be damaged"
  bool was_jpeg = false;  // at least in part, and has the noise of one

  Picture() = default;
  Picture(int width, int height) : width(width), height(height), rgba(size_t(width) * size_t(height) * 4) {}

  uint8_t* Row(int y) { return &rgba[size_t(y) * size_t(width) * 4]; }
  const uint8_t* Row(int y) const { return &rgba[size_t(y) * size_t(width) * 4]; }
};

bool IsOpaque(const Picture& picture);

// Draws `layer` with its top left corner at (left, top) over the canvas, which cuts off what lies outside.
// Opacity is 0 to 1.
void DrawOver(Picture& canvas, const Picture& layer, int left, int top, double opacity);
