// Targets whose pictures are pixels of any colour.
#pragma once

#include <cstdint>

#include "optimise/targets/files/target_file.h"
#include "optimise/targets/target_request.h"
#include "optimise/targets/target_result.h"

class CSrcBufferCache;
class LProgressScope;

// A file's size and what a reader finds in it, both from one encoding. The pixels begin at (0, 0).
struct EncodedPicture {
  int64_t size = 0;
  Tamarind::ImageTileArray pixels = MakeTransparentPixels({});
};

// Makes the file that shows `cell`.
EncodedPicture MakeJPEGTarget(const TargetFile& file, const GRect& cell, LProgressScope& progress);
// The same for a format of the registry; the pixels stay transparent when it has no reader.
EncodedPicture MakeOtherFormatTarget(const TargetFile& file, FileFormat format, const GRect& cell,
                                     LProgressScope& progress);

// Nothing is lost, so no file is needed: only transparency is settled.
TargetResult MakePNG24Target(const TargetRequest& request, CSrcBufferCache& source, LProgressScope* progress);
