#pragma once

#include "host/documents/document.h"

// The row of a format in export_terms::kFormats.
enum FormatRow : size_t { kGIF, kJPEG, kPNG8, kPNG24, kWBMP };

// The format that suits a document's pixels: soft transparency keeps best as PNG-24, photographs as JPEG, and flat
// colours in a table, which is a PNG-8 or a GIF. `pixels` tells how many the result has, which may be scaled.
FormatRow FindBestFormat(const Document& document, double pixels, FormatRow with_table);
