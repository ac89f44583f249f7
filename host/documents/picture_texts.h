// What a picture shows and whose it is, in the forms that editors write beside EXIF or in place of it. Texts are empty
// where there are none, or where the data is damaged before them.
#pragma once

#include <cstdint>
#include <span>
#include <string_view>

#include "host/documents/picture.h"

PictureTexts ReadXmpTexts(std::string_view packet);

// One of an editor's records is the IPTC record.
PictureTexts ReadIptcTexts(std::span<const uint8_t> editor_records);

// Takes from `others` what `texts` doesn't have.
void FillInTexts(PictureTexts& texts, const PictureTexts& others);
