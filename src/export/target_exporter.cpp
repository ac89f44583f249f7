/*
 * Makes optimised images out of a document and writes them to files or into a port. ExportTargets
 * first has the manager prepare the frames that the images need, then goes through them in
 * batches: each batch is made on the calling thread and then written, in parallel when it holds
 * more than one. ExportToPort takes a single image straight to a port instead. Both turn writing
 * failures into one kind of failed operation.
 */
#include "export/target_exporter.h"

#include <algorithm>

#include "export/whole_file.h"
#include "foundation/exceptions.h"
#include "foundation/parallel.h"
#include "webdoc/image_doc_data.h"

namespace {

const NanoTrellis::StringKey kWritingFile("$$$/Oper/TargetExporter/ExportToFile/WritingFile=Could not write the file.");

TargetSlice MakeTargetSlice(const OutputFileKey& key) {
  return {key.slice.GetGroupID(), key.slice.GetBounds(), key.frame_set};
}

// Each catch must leave by throwing, since there is nothing to return after it.
template <class Write>
uint64_t TellWritingFailures(const Write& write) {
  try {
    return write();
  } catch (const NanoTrellis::BaseException& failure) {
    RethrowAsOperationFailed(failure, kWritingFile);
  } catch (const std::exception& failure) {
    RethrowStdAsOperationFailed(failure, kWritingFile);
  }
}

uint64_t WriteTarget(const OutputFilePlan::FileToWrite& paths, const TargetFile& image,
                     const std::optional<VMBuffer>& xmp, LProgressScope& progress) {
  return TellWritingFailures([&] {
    // The metadata goes first, so if it fails no image is written. Its size isn't part of the
    // answer, which counts the image alone.
    if (xmp)
      WriteWholeFile(paths.xmp_path, std::endian::big, [&](SWriteStream& stream) { xmp->WriteToStream(stream); });
    return WriteWholeFile(paths.path, image.GetByteOrder(),
                          [&](SWriteStream& stream) { image.Write(stream, progress); });
  });
}

}  // namespace

TargetExporter::TargetExporter(Vireo::TargetGenerationContext& context, CTargetManager& manager)
    : context_(context),
      document_(context.GetImageDocData()),
      manager_(manager),
      metadata_{document_.GetText(DocText::kCaption), document_.GetText(DocText::kCopyright),
                document_.GetOutputSettings().metadata, document_.GetText(DocText::kAuxiliary)} {}

uint64_t TargetExporter::ExportTargets(const OutputFilePlan::Files& files, LProgressScope& progress) {
  std::vector<const FileEntry*> images;
  for (const FileEntry& file : files)
    if (!OutputFilePlan::IsSideFile(file.first)) images.push_back(&file);

  LProgressScope optimizing(&progress, 0.75, progress.GetMessage());
  Optimize(images, optimizing);
  optimizing.SetProgress(1);

  LProgressScope writing(&progress, 1, progress.GetMessage());
  uint64_t bytes = 0;
  // Each round starts where the last ended: five images in batches of three and two go from 0 to 3
  // and 3 to 5, with progress 0.6 and 1. CountFilesAtOnce must answer at least 1, or the loop
  // would stand still.
  for (size_t first = 0, end; first < images.size(); first = end) {
    end = first +
          CountFilesAtOnce(images.size() - first, [&](size_t i) { return images[first + i]->first.slice.GetBounds(); });
    std::vector<Target> targets;
    for (size_t i = first; i < end; ++i) targets.push_back(MakeTarget(*images[i]));
    const double done = double(end) / double(images.size());
    if (targets.size() == 1) {
      LProgressScope file(&writing, done);
      bytes += WriteTarget(*targets[0].paths, targets[0].image, targets[0].xmp, file);
    } else {
      std::vector<uint64_t> sizes(targets.size());
      // Each task fills only its own place in `sizes`, so the sum can wait until all are done and
      // needs no lock. The tasks get progress scopes of their own instead of sharing `writing`,
      // which moves on once per batch.
      ParallelFor(int64_t(targets.size()), [&](int64_t i) {
        const Target& target = targets[size_t(i)];
        LProgressScope unheard;
        sizes[size_t(i)] = WriteTarget(*target.paths, target.image, target.xmp, unheard);
      });
      for (uint64_t size : sizes) bytes += size;
    }
    writing.SetProgress(done);
  }
  return bytes;
}

uint64_t TargetExporter::ExportToPort(const OutputFileKey& key, FilePort& port, LProgressScope& progress) {
  // A copy, so leaving out the colour profile doesn't touch the document's settings.
  COptimizationSettings settings = document_.GetOptimizationSettings();
  TargetSettings target = settings.GetTargetSettings(key.slice.GetGroupID());
  target.embed_icc_profile = false;
  settings.SetTargetSettings(target, key.slice.GetGroupID());
  const TargetFile image =
      manager_.MakeTargetFile(settings, MakeTargetSlice(key), metadata_, document_.GetImageResources(), nullptr);
  return TellWritingFailures([&] {
    SWriteStream stream(port, image.GetByteOrder());
    image.Write(stream, progress);
    // Flushed inside the guard, so a failure here is reported like any other writing failure.
    stream.Flush();
    return stream.GetPosition();
  });
}

void TargetExporter::Optimize(const std::vector<const FileEntry*>& files, LProgressScope& progress) {
  const COptimizationSettings& settings = document_.GetOptimizationSettings();
  std::vector<TargetFrame> frames;
  for (const FileEntry* file : files)
    for (const TargetFrame& frame : manager_.ListFrames(settings, MakeTargetSlice(file->first)))
      frames.push_back(frame);
  // Cells of one group are cut out of the same pictures.
  std::sort(frames.begin(), frames.end());
  // Only equal neighbours are dropped, hence the sort: A, B, A becomes A, A, B and then A, B, so
  // no frame is listed twice for Prepare.
  frames.erase(std::unique(frames.begin(), frames.end()), frames.end());
  manager_.Prepare(settings, frames, &progress);
}

TargetExporter::Target TargetExporter::MakeTarget(const FileEntry& file) {
  const auto& [key, paths] = file;
  const FileFormat format = document_.GetTargetSettings(key.slice.GetGroupID()).file_format;
  const GRect& cell = key.slice.GetBounds();
  context_.AddTargetMetadata({GetFormatDescription(format).mime_type, cell.Width(), cell.Height()}, metadata_.output);
  const ImageResources& resources = document_.GetImageResources();
  std::optional<VMBuffer> xmp;
  // Needs both a planned path and XMP in the document; if one is missing, WriteTarget writes the
  // image alone.
  if (!paths.xmp_path.IsEmpty() && resources.Has(ResourceID::kXMP)) xmp = resources.GetData(ResourceID::kXMP);
  return {
      &paths,
      manager_.MakeTargetFile(document_.GetOptimizationSettings(), MakeTargetSlice(key), metadata_, resources, nullptr),
      std::move(xmp)};
}
