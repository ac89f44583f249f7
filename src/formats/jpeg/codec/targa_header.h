#pragma once

#include "foundation/streams/write_stream.h"

// What stands before the rows of a decoded picture when they go into a stream.
enum class OutputHeaderKind { kNone, kTarga };

// The 18 bytes that begin an uncompressed Targa file, or nothing for the other kind.
void JPEGWriteTargaHeader(SWriteStream& stream, OutputHeaderKind kind, int width, int height, int components);
