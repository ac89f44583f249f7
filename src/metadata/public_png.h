#pragma once

#include <cstdint>
#include <span>

#include "foundation/streams/write_stream.h"
#include "foundation/text/unicode_string.h"
#include "imaging/persistence/image_resources.h"

// What a file says beside its picture.
struct FileNotes {
  ImageResources records;
  NanoTrellis::UnicodeString copyright;  // that it gives in a way of its own
  bool has_texts = false;                // that may tell who made it
};

FileNotes ReadPngNotes(std::span<const uint8_t> file);

// Writes the chunks of a PNG file's picture without the colours that it hides, with `exif` in place of its own, and
// with its copyright notice if wanted.
void WritePublicPng(std::span<const uint8_t> file, std::span<const uint8_t> exif, bool with_copyright,
                    SWriteStream& out);
