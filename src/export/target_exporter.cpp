#include "export/target_exporter.h"

#include <algorithm>
#include <numeric>

#include "formats/jpeg_format.h"
#include "foundation/exceptions.h"
#include "foundation/files/safe_file_writer.h"
#include "foundation/parallel.h"
#include "imaging/core/animation/animation.h"
#include "optimise/targets/frame_layer_image.h"
#include "optimise/targets/output_profile.h"
#include "optimise/targets/zone_channel.h"
#include "webdoc/image_doc_data.h"

namespace {

// Files with fewer pixels are written side by side; larger ones have work for all cores in themselves.
constexpr int64_t kSmallPicture = 1 << 20;
constexpr size_t kBatch = 32;  // files between two reports, which are chances to cancel

const NanoTrellis::StringKey kWritingFile("$$$/Oper/TargetExporter/ExportToFile/WritingFile=Could not write the file.");

// The part of a picture inside `rect`, which becomes its whole.
Tamarind::Channel Crop(Tamarind::Channel pixels, const GRect& rect) {
  pixels.SetBounds(rect);
  pixels.SetOrigin({});
  return pixels;
}

Tamarind::ImageTileArray Crop(Tamarind::ImageTileArray pixels, const GRect& rect) {
  pixels.SetBounds(rect);
  pixels.SetOrigin({});
  return pixels;
}

}  // namespace

TargetExporter::TargetExporter(Vireo::TargetGenerationContext& context, CTargetManager& manager)
    : context_(context),
      document_(context.GetImageDocData()),
      manager_(manager),
      metadata_{document_.GetText(DocText::kCaption), document_.GetText(DocText::kCopyright),
                document_.GetOutputSettings().metadata},
      profile_(GetOutputProfile(document_)) {}

uint64_t TargetExporter::ExportTargets(const OutputFilePlan::Files& files, LProgressScope& progress) {
  std::vector<Target> targets;
  for (const auto& [key, file] : files)
    if (!OutputFilePlan::IsSideFile(key)) targets.push_back(MakeTarget(key, file));

  LProgressScope optimizing(&progress, 0.75, progress.GetMessage());
  Optimize(targets, optimizing);
  optimizing.SetProgress(1);

  LProgressScope writing(&progress, 1, progress.GetMessage());
  uint64_t bytes = 0;
  for (size_t first = 0; first < targets.size();) {
    const auto is_small = [](const Target& target) { return target.key.slice.GetBounds().Area() < kSmallPicture; };
    size_t end = first + 1;
    while (is_small(targets[first]) && end < targets.size() && end - first < kBatch && is_small(targets[end])) ++end;
    for (size_t i = first; i < end; ++i) FillIn(targets[i]);
    if (end - first == 1) {
      LProgressScope file(&writing, double(end) / double(targets.size()));
      Write(targets[first], file);
    } else {
      ParallelFor(int64_t(end - first), [&](int64_t i) {
        LProgressScope unheard;
        Write(targets[first + size_t(i)], unheard);
      });
    }
    for (; first < end; ++first) {
      bytes += targets[first].bytes_written;
      targets[first].pictures = {};
    }
    writing.SetProgress(double(end) / double(targets.size()));
  }
  return bytes;
}

TargetExporter::Target TargetExporter::MakeTarget(const OutputFileKey& key,
                                                  const OutputFilePlan::FileToWrite& file) const {
  Target target;
  target.key = key;
  target.file = file;
  target.settings = document_.GetTargetSettings(key.slice.GetGroupID());
  const int32_t count = manager_.CountDistinctFrames(key.frame_set, key.slice.GetGroupID());
  if (GetFormatCapabilities(target.settings.file_format).animation && count > 1) {
    target.frames.resize(size_t(count));
    std::iota(target.frames.begin(), target.frames.end(), 0);
  } else {
    target.frames = {count > 1 ? document_.GetAnimation().GetCurrentFrame(key.frame_set) : 0};
  }
  return target;
}

void TargetExporter::Optimize(const std::vector<Target>& targets, LProgressScope& progress) {
  std::vector<TargetFrame> frames;
  for (const Target& target : targets)
    for (int32_t frame : target.frames) frames.push_back({target.key.slice.GetGroupID(), target.key.frame_set, frame});
  std::sort(frames.begin(), frames.end());
  frames.erase(std::unique(frames.begin(), frames.end()), frames.end());
  manager_.Prepare(document_.GetOptimizationSettings(), frames, &progress);
}

// Gathers what belongs to the document's thread: its optimised pictures and its records.
void TargetExporter::FillIn(Target& target) {
  for (size_t i = 0; i < target.frames.size(); ++i)
    target.pictures.Put(MakePicture(target, target.frames[i]), kDefaultSliceGroup, int32_t(i));
  // The palette is known once a picture has been made with it.
  target.colors = manager_.GetFinalColorTable(target.settings, target.key.frame_set, target.key.slice.GetGroupID());
  target.quality_channel = GetQualityChannel(target.settings);
  const GRect& cell = target.key.slice.GetBounds();
  context_.AddTargetMetadata({GetFormatDescription(target.settings.file_format).mime_type, cell.Width(), cell.Height()},
                             metadata_.output);
  target.resources = document_.GetImageResources();
}

std::shared_ptr<CImage> TargetExporter::MakePicture(const Target& target, int32_t frame) {
  const COptimizationSettings& settings = document_.GetOptimizationSettings();
  const TargetFrame request{target.key.slice.GetGroupID(), target.key.frame_set, frame};
  const GRect& cell = target.key.slice.GetBounds();
  if (!GetFormatCapabilities(target.settings.file_format).indexed) {
    return std::make_shared<CImage>(
        MakeFrameLayerImage(Crop(manager_.MakeMattedSource(settings, request, nullptr), cell)));
  }
  const Tamarind::Channel indexes = Crop(manager_.MakeColorIndexChannel(settings, request, nullptr), cell);
  return std::make_shared<CImage>(
      MakeFrameLayerImage(indexes, manager_.GetFinalColorTable(target.settings, request.frame_set, request.group)));
}

std::optional<Tamarind::Channel> TargetExporter::GetQualityChannel(const TargetSettings& settings) {
  if (settings.file_format != FileFormat::kJPEG) return std::nullopt;
  const auto [entry, is_new] = quality_channels_.try_emplace(settings.zones[Zone::kQuality]);
  if (is_new) entry->second = MakeZoneChannel(settings.zones, Zone::kQuality, document_.GetImage());
  return entry->second;
}

void TargetExporter::Write(Target& target, LProgressScope& progress) const {
  try {
    if (!target.file.xmp_path.IsEmpty() && target.resources.Has(ResourceID::kXMP)) {
      StSafeFileWriter writer(target.file.xmp_path, std::endian::big);
      target.resources.GetData(ResourceID::kXMP).WriteToStream(writer.GetStream());
      writer.Commit();
    }
    StSafeFileWriter writer(target.file.path, GetFormatDescription(target.settings.file_format).byte_order);
    WriteImage(target, writer.GetStream(), progress);
    target.bytes_written = writer.GetStream().GetPosition();
    writer.Commit();
  } catch (const NanoTrellis::BaseException& failure) {
    RethrowAsOperationFailed(failure, kWritingFile);
  } catch (const std::exception& failure) {
    RethrowStdAsOperationFailed(failure, kWritingFile);
  }
}

void TargetExporter::WriteImage(const Target& target, SWriteStream& stream, LProgressScope& progress) const {
  const OutputFileKey& key = target.key;
  const CImage& picture = *target.pictures.Get(kDefaultSliceGroup, 0);
  const std::unique_ptr<CFileFormat> format =
      CreateFormatForTarget(target.settings, metadata_, profile_, target.colors);
  format->SetImageResources(target.resources);
  if (target.frames.size() > 1) {
    format->WriteAnimation(target.pictures, document_.GetImage(), key.frame_set, stream, progress);
    return;
  }
  if (target.quality_channel) {
    dynamic_cast<CJPEGFormat&>(*format).SetQualityModulation(
        *target.quality_channel, target.settings.zones[Zone::kQuality].floor, key.slice.GetBounds().Origin());
  }
  format->WriteImage(picture, stream, progress);
}
