#include "optimise/targets/truecolor_target.h"

#include "formats/format_helper.h"
#include "formats/jpeg/jpeg_reader.h"
#include "foundation/streams/memory_port.h"
#include "framework/core/progress_scope.h"
#include "optimise/targets/sources/source_buffer_cache.h"

namespace {

EncodedPicture WriteAndRead(const TargetFile& file, CFileFormat* reader, const GRect& cell, LProgressScope& progress) {
  MemBlockPort port;
  LProgressScope writing(&progress, 0.55);
  SWriteStream out(port, file.GetByteOrder());
  file.Write(out, writing);
  out.Finish();

  EncodedPicture picture{int64_t(port.GetLength()),
                         MakeTransparentPixels(GRect::FromSize(cell.Width(), cell.Height()))};
  if (!reader) return picture;
  LProgressScope reading(&progress);
  SReadStream in(*port.GetBlock(), file.GetByteOrder());
  reader->Open(in);
  reader->DecodeIntoTiles(picture.pixels, reading);
  return picture;
}

}  // namespace

EncodedPicture MakeJPEGTarget(const TargetFile& file, const GRect& cell, LProgressScope& progress) {
  JpegReader reader;
  return WriteAndRead(file, &reader, cell, progress);
}

EncodedPicture MakeOtherFormatTarget(const TargetFile& file, FileFormat format, const GRect& cell,
                                     LProgressScope& progress) {
  return WriteAndRead(file, CreateFormat(format).get(), cell, progress);
}

TargetResult MakePNG24Target(const TargetRequest& request, CSrcBufferCache& source, LProgressScope* progress) {
  return {.pixels =
              source.GetMattedFrame(request.frame_set, request.frame, request.region, request.settings, progress)};
}
