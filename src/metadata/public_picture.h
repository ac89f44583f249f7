#pragma once

#include <cstdint>
#include <span>

#include "foundation/streams/write_stream.h"

// Writes a picture's file as the public may have it: with its pixels, colour profile and orientation, and with its
// copyright notice if wanted. Place, camera, dates, other texts and previews stay behind. This works on JPEG and PNG
// files; others come as they are. The stream's byte order must be big-endian.
void WritePublicPicture(std::span<const uint8_t> file, bool with_copyright, SWriteStream& out);

// Whether a file holds EXIF, XMP, captions, a comment or its author's name, and isn't such a copy.
bool HoldsPrivateNotes(std::span<const uint8_t> file);
