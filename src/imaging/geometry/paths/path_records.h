// Paths as files and the clipboard hold them: records of 26 bytes, with coordinates as fractions of a reference
// rectangle, so that a path outlives a change of resolution. Damaged records fail with a "bad path" message.
#pragma once

#include <cstdint>

#include "imaging/geometry/paths/vector_path.h"

class SReadStream;
class SWriteStream;

// `end` is the position in the stream behind the last record.
void WritePathRecords(const VDPath& path, const VRect& reference, SWriteStream& stream);
VDPathRef ReadPathRecords(const NanoTrellis::UnicodeString& name, const VRect& reference, SReadStream& stream,
                          uint64_t end);
inline void WritePathRecords(const VDPath& path, const GRect& reference, SWriteStream& stream) {
  WritePathRecords(path, ToVRect(reference), stream);
}

// The bytes that `WritePathRecords` takes.
uint64_t SubPathRecordsSize(const VDSubPath& subpath);
uint64_t ComponentRecordsSize(const VDPathComponent& component);
uint64_t PathRecordsSize(const VDPath& path);

// On the clipboard the records bring their reference with them.
struct ClipboardPathRecords {
  VDPathRef path;
  VRect reference;
  double resolution = 0;
};

void WriteClipboardPathRecords(const VDPath& path, const VRect& reference, double resolution, SWriteStream& stream);
ClipboardPathRecords ReadClipboardPathRecords(SReadStream& stream, uint64_t end);
[[noreturn]] void ThrowBadClipboardPath();

// A layer's vector mask. Its reference is the document's rectangle.
struct VectorMaskData {
  VDPathRef path;  // null when the data is of an unknown version
  bool inverted = false;
  bool linked = true;
  bool disabled = false;
};

void WriteVectorMaskData(const VectorMaskData& mask, SWriteStream& stream, const GRect& document,
                         bool skip_header = false);
VectorMaskData ReadVectorMaskData(SReadStream& stream, uint64_t end, const GRect& document, bool skip_header = false);
