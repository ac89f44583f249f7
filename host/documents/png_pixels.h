#pragma once

#include <cstdint>
#include <span>

#include "host/documents/picture.h"

// Reads the pixels of a PNG file in a fraction of the time that libpng takes, while another core unpacks what comes
// next. It knows only what most large pictures are: rows from top to bottom, with one sample of eight bits for grey or
// three for red, green and blue, and perhaps one more for alpha.
//
// `chunks` are all that hold pixels, and whole. False when there is anything wrong with them, which is libpng's to
// judge, or no thread to be had.
bool ReadPngPixels(std::span<const uint8_t> chunks, size_t samples, Picture& picture);
