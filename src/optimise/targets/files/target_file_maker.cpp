#include "optimise/targets/files/target_file_maker.h"

#include <algorithm>
#include <set>
#include <utility>

#include "formats/gif/gif_format.h"
#include "formats/jpeg/jpeg_format.h"
#include "foundation/perf_timer.h"
#include "foundation/streams/memory_port.h"
#include "framework/core/progress_scope.h"
#include "imaging/core/animation/animation.h"
#include "imaging/editing/image_geometry.h"
#include "optimise/side_by_side.h"
#include "optimise/targets/files/used_colors.h"
#include "optimise/targets/frames/frame_layer_image.h"
#include "optimise/targets/sources/output_profile.h"
#include "target_settings/settings_comparison.h"
#include "webdoc/image_doc_data.h"

namespace {

EncodedPicture Encode(const TargetFile& file, const FileRequest& request, bool read_back, LProgressScope& progress) {
  if (!read_back) return {.size = int64_t(file.MeasureSize(progress))};
  const FileFormat format = request.picture.settings.file_format;
  return format == FileFormat::kJPEG ? MakeJPEGTarget(file, request.cell, progress)
                                     : MakeOtherFormatTarget(file, format, request.cell, progress);
}

std::vector<GRect> PlaceInFile(std::span<const FrameArea> areas, const GRect& cell) {
  std::vector<GRect> rects;
  for (const FrameArea& area : areas) rects.push_back(area.rect.MovedBy(GPoint() - cell.Origin()));
  return rects;
}

}  // namespace

std::vector<TargetRequest> TargetFileMaker::ListFrames(const TargetRequest& picture) {
  if (!HoldsAllFrames(picture.settings.file_format)) return {picture};
  std::vector<TargetRequest> frames(size_t(source_.CountDistinctFrames(picture.frame_set, picture.region)), picture);
  for (size_t i = 0; i < frames.size(); ++i) frames[i].frame = int32_t(i);
  return frames;
}

TargetFileMaker::Pictures TargetFileMaker::CutPictures(const FileRequest& request, LProgressScope* progress) {
  const TargetSettings& settings = request.picture.settings;
  const std::span<const GRect> cells = request.picture.GetCells();
  const size_t cell = size_t(std::ranges::find(cells, request.cell) - cells.begin());
  const std::vector<TargetRequest> list = ListFrames(request.picture);
  // Frames may need entries that none of them shows, such as the transparent one where nothing changes.
  const bool drops_unused_colors = list.size() == 1 && request.picture.region.GetBounds() != request.cell &&
                                   !GetFormatCapabilities(settings.file_format).fixed_color_table;
  Pictures pictures;
  // Indexed pictures belong to the whole group; of others only the cell is made.
  const auto make_image = [&](const TargetRequest& frame, LProgressScope& step) {
    if (!IsIndexed(settings))
      return MakeFrameLayerImage(source_.GetMattedFrame(frame.frame_set, frame.frame, request.cell, settings, &step));
    const TargetResultRef result = indexed_.MakeTarget(frame, &step);
    pictures.colors = result->colors;
    if (cell < result->areas.size()) pictures.areas.push_back(result->areas[cell]);
    if (!drops_unused_colors) return MakeFrameLayerImage(result->indexes, result->colors);
    const Tamarind::Channel indexes = KeepUsedColors(result->indexes, request.cell, pictures.colors);
    return MakeFrameLayerImage(indexes, pictures.colors);
  };

  for (size_t i = 0; i < list.size(); ++i) {
    LProgressScope step(progress, double(i + 1) / double(list.size()));
    const auto image = std::make_shared<CImage>(make_image(list[i], step));
    CropImage(*image, request.cell);
    pictures.frames.Put(image, kDefaultSliceGroup, int32_t(i));
  }
  return pictures;
}

TargetFile TargetFileMaker::MakeFile(const FileRequest& request, const FormatMetadata& metadata,
                                     const ImageResources& records, LProgressScope* progress) {
  const Pictures pictures = CutPictures(request, progress);
  return TargetFile(MakeFormat(request, metadata, records, pictures),
                    GetFormatDescription(request.picture.settings.file_format).byte_order, pictures.frames,
                    document_.GetImage(), request.picture.frame_set);
}

int32_t TargetFileMaker::GetLoopCount(const FileRequest& request, const Pictures& pictures) const {
  const bool is_still = pictures.frames.GetFrameCount(kDefaultSliceGroup) < 2;
  return is_still ? 1 : document_.GetAnimation().GetLoopCount(request.picture.frame_set);
}

AnimationData TargetFileMaker::MakeAnimationData(const FileRequest& request, LProgressScope* progress) {
  NanoTrellis::Require(request.picture.settings.file_format == FileFormat::kGIF);
  LProgressScope optimizing(progress, 0.7);
  const Pictures pictures = CutPictures(request, &optimizing);
  const std::unique_ptr<CFileFormat> format = MakeFormat(request, {}, {}, pictures);
  LProgressScope writing(progress);
  MemBlockPort port;
  SWriteStream stream(port, std::endian::little);
  dynamic_cast<CGIFFormat&>(*format).WriteFrames(pictures.frames, document_.GetImage(), request.picture.frame_set,
                                                 stream, writing);
  stream.Finish();
  return {port.GetBlock(), GetLoopCount(request, pictures)};
}

int64_t TargetFileMaker::EstimateLossyFileSize(const FileRequest& request, LProgressScope* progress) {
  const Pictures pictures = CutPictures(request, progress);
  NanoTrellis::Require(!pictures.areas.empty());
  int64_t bytes = EstimateGIFOverhead(pictures.colors, {}, {}, GetLoopCount(request, pictures));
  for (const FrameArea& area : pictures.areas) bytes += area.bytes;
  return bytes;
}

std::unique_ptr<CFileFormat> TargetFileMaker::MakeFormat(const FileRequest& request, const FormatMetadata& metadata,
                                                         const ImageResources& records, const Pictures& pictures) {
  const TargetSettings& settings = request.picture.settings;
  const MemBlockRef profile = EmbedsICCProfile(settings) ? GetOutputProfile(document_) : nullptr;
  std::unique_ptr<CFileFormat> format = CreateFormatForTarget(settings, metadata, profile, pictures.colors);
  format->SetImageResources(records);
  if (!pictures.areas.empty())
    dynamic_cast<CGIFFormat&>(*format).SetFrameAreas(PlaceInFile(pictures.areas, request.cell));
  const ZonedInfo& zone = settings.zones[Zone::kQuality];
  if (settings.file_format == FileFormat::kJPEG)
    if (const Tamarind::Channel* weights = zones_.Get(Zone::kQuality, zone))
      dynamic_cast<CJPEGFormat&>(*format).SetQualityModulation(*weights, zone.floor, request.cell.Origin());
  return format;
}

TargetFileMaker::Job TargetFileMaker::MakeJob(const FileRequest& request, const FileExtras& extras) {
  if (!extras.make_records) return {request, {}};
  return {request, extras.make_records(request.picture.settings.file_format, request.cell)};
}

int64_t TargetFileMaker::MakeFileSize(std::span<const FileRequest> requests, const FileExtras& extras,
                                      LProgressScope* progress) {
  int64_t known_bytes = 0;
  std::vector<Job> missing;
  for (const FileRequest& request : requests) {
    Job job = MakeJob(request, extras);
    if (const auto size = sizes_.Find(request.picture, request.cell, extras.metadata, &job.records)) {
      known_bytes += *size;
    } else {
      missing.push_back(std::move(job));
    }
  }
  if (missing.empty()) return known_bytes;

  PerfTimer timer("MakeFileSize");
  LProgressScope optimizing(progress, 0.7);
  PrepareIndexes(missing, optimizing);
  LProgressScope writing(progress);
  return known_bytes + Write(missing, extras.metadata, {}, &writing);
}

void TargetFileMaker::ReadBack(std::span<const FileRequest> requests, const FileExtras& extras,
                               const PictureTaker& take, LProgressScope* progress) {
  std::vector<Job> jobs;
  for (const FileRequest& request : requests) jobs.push_back(MakeJob(request, extras));
  Write(jobs, extras.metadata, take, progress);
}

void TargetFileMaker::PrepareIndexes(std::span<const Job> jobs, LProgressScope& progress) {
  std::set<TargetRequest> pictures;
  std::vector<TargetRequest> frames;
  for (const Job& job : jobs) {
    const TargetRequest& picture = job.request.picture;
    if (!IsIndexed(picture.settings) || !pictures.insert(picture).second) continue;
    for (TargetRequest& frame : ListFrames(picture)) frames.push_back(std::move(frame));
  }
  indexed_.MakeSideBySide(frames, &progress);
}

int64_t TargetFileMaker::Write(std::span<const Job> jobs, const FormatMetadata& metadata, const PictureTaker& take,
                               LProgressScope* progress) {
  int64_t bytes = 0;
  for (size_t first = 0; first < jobs.size();) {
    const size_t count = CountFilesAtOnce(jobs.size() - first, [&](size_t i) { return jobs[first + i].request.cell; });
    const std::span<const Job> batch = jobs.subspan(first, count);
    LProgressScope step(progress, double(first + count) / double(jobs.size()));

    std::vector<TargetFile> files;
    for (const Job& job : batch) {
      LProgressScope making(&step, 0.1 * double(files.size() + 1) / double(count));
      files.push_back(MakeFile(job.request, metadata, job.records, &making));
    }
    std::vector<EncodedPicture> pictures(count);
    const auto encode = [&](int64_t i, LProgressScope& file) {
      pictures[size_t(i)] = Encode(files[size_t(i)], batch[size_t(i)].request, bool(take), file);
    };
    LProgressScope encoding(&step);
    RunSideBySide(int64_t(count), encode, &encoding);

    for (size_t i = 0; i < count; ++i, ++first) {
      sizes_.Store(batch[i].request.picture, batch[i].request.cell, metadata, batch[i].records, pictures[i].size);
      bytes += pictures[i].size;
      if (take) take(first, pictures[i].pixels);
    }
  }
  return bytes;
}
