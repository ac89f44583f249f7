// What cameras and editors note in a picture's file: how the camera was held, and whose picture it is.
#pragma once

#include <cstdint>
#include <span>
#include <string>
#include <string_view>

#include "host/documents/picture.h"

inline constexpr int kUprightOrientation = 1;

struct ExifNotes {
  int orientation = kUprightOrientation;  // 1 to 8
  PictureTexts texts;
};

// `block` is TIFF data. What is missing or damaged in it keeps its default.
ExifNotes ReadExifNotes(std::span<const uint8_t> block);

// A text of a picture's file as UTF-8, up to its first zero and without blanks around it. What isn't UTF-8 is Latin.
std::string MakePictureText(std::string_view stored);

// Cameras store what the sensor saw: this is the picture as it was seen.
Picture Reorient(Picture picture, int orientation);
