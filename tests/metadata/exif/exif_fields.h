#pragma once

#include <stdexcept>

#include "metadata/exif/exif_field.h"

using Texts = std::vector<std::string>;

inline ExifField MakeField(std::string_view name, const Texts& texts, std::optional<ExifType> own_type = {}) {
  for (ExifDirectory directory : {ExifDirectory::kImage, ExifDirectory::kCamera, ExifDirectory::kGPS})
    if (const ExifTag* tag = FindExifTag(directory, name)) return {directory, tag, texts, own_type};
  throw std::runtime_error("no such tag");
}
