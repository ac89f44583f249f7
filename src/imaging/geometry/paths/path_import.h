// Paths that come over the clipboard as PostScript text. For those that come as records see `path_records.h`.
#pragma once

#include <string_view>

#include "imaging/geometry/paths/vector_path.h"

class SReadStream;

// A path in the text's units, but with y growing downward inside the box.
struct ClipboardPath {
  VDPathRef path;
  FloatRect box;
  bool has_crop_marks = false;
};

ClipboardPath ReadClipboardPath(SReadStream& stream);  // damaged text fails with the "bad path" message
bool ProbeClipboardPath(SReadStream& stream);          // whether the editor itself wrote it

// Takes what a note such as `<< /operation /subtract /defaultFill true >>` sets, and leaves the rest as it is.
void ParsePathOperationText(std::string_view text, bool& default_fill, PathOperation& operation);
