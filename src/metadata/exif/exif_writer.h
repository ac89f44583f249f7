#pragma once

#include <bit>
#include <cstdint>
#include <initializer_list>
#include <span>
#include <vector>

#include "metadata/exif/exif_field.h"

// The EXIF block of an image file, which is a small TIFF file without a picture. Fields come in any order; of two with
// the same tag the first one counts. Numbers that a field can't hold become the nearest one that it can.
// It has the directories of its fields, and those that are `wanted` even when they are empty.
std::vector<uint8_t> WriteExifBlock(std::span<const ExifField> fields, std::endian order,
                                    std::initializer_list<ExifDirectory> wanted = {});

// The camera's directory, or that of GPS, alone: without a header, and with offsets that count from its start.
std::vector<uint8_t> WriteExifIFD(std::span<const ExifField> fields, std::endian order);
std::vector<uint8_t> WriteGPSIFD(std::span<const ExifField> fields, std::endian order);
