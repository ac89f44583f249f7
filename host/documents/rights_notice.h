// The copyright notice of a picture, in the forms that editors write beside or in place of EXIF. Empty when there is
// none, or when the data is damaged before it.
#pragma once

#include <cstdint>
#include <span>
#include <string>
#include <string_view>

std::string ReadXmpCopyright(std::string_view packet);

// `segment` holds an editor's records behind its name; one of them is the IPTC record.
std::string ReadIptcCopyright(std::span<const uint8_t> segment);
