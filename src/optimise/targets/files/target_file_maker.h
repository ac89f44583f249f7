#pragma once

#include <functional>
#include <optional>
#include <span>
#include <vector>

#include "formats/format_helper.h"
#include "optimise/targets/files/file_size_cache.h"
#include "optimise/targets/files/target_file.h"
#include "optimise/targets/indexed_target_maker.h"
#include "optimise/targets/truecolor_target.h"

// What the files of a page hold beside their pixels.
struct FileExtras {
  FormatMetadata metadata = {};
  // The EXIF and XMP of one file, which tell of its format and size. May be empty for none.
  std::function<ImageResources(FileFormat format, const GRect& cell)> make_records = {};
};

// One image file: a cell that is cut out of an optimised picture, or out of all frames of an animation.
struct FileRequest {
  TargetRequest picture;
  GRect cell;
};

// The frames of a GIF file, each with its header: all that CGIFFormat::WriteEncodedFrames() needs beside the palette.
struct AnimationData {
  MemBlockRef frames;
  int32_t loop_count = 1;  // 0 for ever
};

// Makes the image files of targets, and keeps the size of each that it wrote. Small files are written side by side; a
// large one has work for all cores in itself.
class TargetFileMaker {
 public:
  TargetFileMaker(const CImageDocData& document, CSrcBufferCache& source, ZoneChannelCache& zones,
                  IndexedTargetMaker& indexed, FileSizeCache& sizes)
      : document_(document), source_(source), zones_(zones), indexed_(indexed), sizes_(sizes) {}

  TargetFile MakeFile(const FileRequest& request, const FormatMetadata& metadata, const ImageResources& records,
                      LProgressScope* progress);

  AnimationData MakeAnimationData(const FileRequest& request, LProgressScope* progress);
  int64_t EstimateLossyFileSize(const FileRequest& request, LProgressScope* progress);

  // The bytes of all of them together.
  int64_t MakeFileSize(std::span<const FileRequest> requests, const FileExtras& extras, LProgressScope* progress);

  // Writes the files and reads them again. `take` gets each with its place in `requests`, in their order.
  using PictureTaker = std::function<void(size_t index, const Tamarind::ImageTileArray& pixels)>;
  void ReadBack(std::span<const FileRequest> requests, const FileExtras& extras, const PictureTaker& take,
                LProgressScope* progress);

 private:
  struct Job {
    const FileRequest& request;
    ImageResources records;
  };

  // What goes into one file.
  struct Pictures {
    OptimizedLayerStore frames = {};
    ColorTable colors = {};
    std::vector<FrameArea> areas = {};  // of frames with loss
  };

  Pictures CutPictures(const FileRequest& request, LProgressScope* progress);
  int32_t GetLoopCount(const FileRequest& request, const Pictures& pictures) const;
  static Job MakeJob(const FileRequest& request, const FileExtras& extras);
  std::vector<TargetRequest> ListFrames(const TargetRequest& picture);
  void PrepareIndexes(std::span<const Job> jobs, LProgressScope& progress);
  // Answers the sum of the sizes. Without `take` the files are only counted.
  int64_t Write(std::span<const Job> jobs, const FormatMetadata& metadata, const PictureTaker& take,
                LProgressScope* progress);
  std::unique_ptr<CFileFormat> MakeFormat(const FileRequest& request, const FormatMetadata& metadata,
                                          const ImageResources& records, const Pictures& pictures);

  const CImageDocData& document_;
  CSrcBufferCache& source_;
  ZoneChannelCache& zones_;
  IndexedTargetMaker& indexed_;
  FileSizeCache& sizes_;
};
