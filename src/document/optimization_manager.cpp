#include "document/optimization_manager.h"

#include <algorithm>
#include <tuple>

#include "document/image_document.h"
#include "formats/format_helper.h"
#include "foundation/streams/memory_port.h"
#include "foundation/streams/read_stream.h"
#include "foundation/streams/write_stream.h"
#include "framework/core/progress_scope.h"
#include "framework/core/property_scope.h"
#include "html/page/page_slices.h"
#include "imaging/core/animation/animation.h"
#include "imaging/core/image/image.h"
#include "metadata/target_metadata.h"
#include "optimise/targets/target_regions.h"
#include "target_settings/settings_comparison.h"

using Tamarind::ImageTileArray;
using Vireo::Slice;

const MessageId COptimizationManager::kOptimizedImageValidatedMessage = MessageFromString("OptimizedImageValidated");

namespace {

// Preferences that change what is written.
constexpr const char* kPreferences[] = {"UseBoundingBoxOptimization", "UseRedundantPixelRemovalOptimization",
                                        "shouldConvertTosRGB/convertTosRGB"};

std::shared_ptr<CImage> ReadPicture(const MemBlock& bytes, FileFormat format) {
  SReadStream stream(bytes, GetFormatDescription(format).byte_order);
  const std::unique_ptr<CFileFormat> reader = CreateFormat(format);
  reader->Open(stream);
  auto picture = std::make_shared<CImage>(reader->GetWidth(), reader->GetHeight());
  LProgressScope unseen;
  reader->ReadImage(*picture, unseen);
  return picture;
}

}  // namespace

bool COptimizationManager::FileKey::operator<(const FileKey& other) const {
  const auto order = [](const FileKey& key) {
    const GRect& bounds = key.bounds;
    return std::tie(bounds.left, bounds.top, bounds.right, bounds.bottom, key.frame, key.group_region, key.settings);
  };
  return order(*this) < order(other);
}

COptimizationManager::COptimizationManager(CImageDocument& document)
    : document_(document), targets_(document.GetDocData()) {
  document.AddEarlyListener(this);
  document.GetDocData().GetImage().AddListener(this);
  for (const char* preference : kPreferences) GetGlobalProperties().AddPropertyListener(preference, this);
}

COptimizationManager::~COptimizationManager() = default;

void COptimizationManager::ListenToMessage(MessageId message, void*) {
  if (message == kImageAssignedMessage || message == PropertyChangedMessage()) FlushCaches();
  if (message == CImageDocument::kSliceListChangedMessage) targets_.ClearCaches();  // files know their slices
}

void COptimizationManager::FlushCaches() {
  targets_.ClearCaches();
  files_.clear();
}

std::vector<Slice> COptimizationManager::ListCells() const {
  std::vector<Slice> cells = MakeSliceListForSave(document_.GetSliceLists(), u"", {});
  std::erase_if(cells, [](const Slice& cell) { return cell.GetType() != ESliceType::kImage; });
  return cells;
}

COptimizationManager::FileKey COptimizationManager::MakeKey(const COptimizationSettings& settings,
                                                            const Slice& cell) const {
  const TargetSettings target = ReduceToFormat(settings.GetTargetSettings(cell.GetGroupID()));
  const bool has_all_frames = GetFormatCapabilities(target.file_format).animation;
  return {cell.GetBounds(), GetGroupRegion(document_.GetDocData(), cell.GetGroupID()), target,
          has_all_frames ? 0 : document_.GetDocData().GetAnimation().GetCurrentFrame()};
}

const COptimizationManager::File* COptimizationManager::FindFile(const COptimizationSettings& settings,
                                                                 const Slice& cell) const {
  const auto found = files_.find(MakeKey(settings, cell));
  return found == files_.end() ? nullptr : &found->second;
}

const COptimizationManager::File& COptimizationManager::GetFile(const COptimizationSettings& settings,
                                                                const Slice& cell, LProgressScope& progress) {
  if (const File* known = FindFile(settings, cell)) return *known;
  return files_[MakeKey(settings, cell)] = MakeFile(settings, cell, progress);
}

COptimizationManager::File COptimizationManager::MakeFile(const COptimizationSettings& settings, const Slice& cell,
                                                          LProgressScope& progress) {
  CImageDocData& data = document_.GetDocData();
  const FileFormat format = settings.GetTargetSettings(cell.GetGroupID()).file_format;
  const GRect& bounds = cell.GetBounds();
  const FormatMetadata metadata{data.GetText(DocText::kCaption), data.GetText(DocText::kCopyright),
                                data.GetOutputSettings().metadata};
  AddTargetMetadata(data, {GetFormatDescription(format).mime_type, bounds.Width(), bounds.Height()}, metadata.output,
                    document_.GetImageSource().GetDocumentPath());
  LProgressScope optimizing(&progress, 0.8);
  const TargetSlice slice{cell.GetGroupID(), bounds, data.GetAnimation().GetCurrentFrameSet()};
  const TargetFile file = targets_.MakeTargetFile(settings, slice, metadata, data.GetImageResources(), &optimizing);
  LProgressScope writing(&progress);
  MemBlockPort port;
  SWriteStream stream(port, file.GetByteOrder());
  file.Write(stream, writing);
  stream.Finish();
  return {ReadPicture(*port.GetBlock(), format), int64_t(port.GetLength())};
}

// A user who drags a slider makes a new page every time.
void COptimizationManager::DropOldFiles() {
  constexpr int64_t kMostPixels = 1 << 26;
  int64_t pixels = 0;
  for (const auto& [key, file] : files_) pixels += key.bounds.Area();
  if (pixels > kMostPixels) files_.clear();
}

ImageTileArray COptimizationManager::Compose(const COptimizationSettings& settings) const {
  Tamarind::Animation& animation = document_.GetDocData().GetAnimation();
  const int32_t frame = animation.GetCurrentFrame();
  ImageTileArray result = animation.GetFramePixels(frame);
  for (const Slice& cell : ListCells()) {
    const File* file = FindFile(settings, cell);
    if (!file) continue;
    Tamarind::Animation& frames = Tamarind::GetAnimation(*file->picture);
    const ImageTileArray picture = frames.GetFramePixels(std::min(frame, frames.GetFrameCount() - 1));
    result.CopyFrom(picture, picture.GetBounds(), cell.GetBounds().Origin());
  }
  return result;
}

bool COptimizationManager::IsOptimized(const COptimizationSettings& settings) const {
  return std::ranges::all_of(ListCells(), [&](const Slice& cell) { return FindFile(settings, cell) != nullptr; });
}

ImageTileArray COptimizationManager::GetOptimizedImage(const COptimizationSettings& settings,
                                                       LProgressScope& progress) {
  if (GetGlobalProperties().GetInteger("AutoOptimize", 0) != 0) return MakeOptimizedImage(settings, progress);
  progress.SetProgress(1);
  return Compose(settings);
}

ImageTileArray COptimizationManager::MakeOptimizedImage(const COptimizationSettings& settings,
                                                        LProgressScope& progress) {
  const bool was_optimized = IsOptimized(settings);
  if (!was_optimized) DropOldFiles();
  const std::vector<Slice> cells = ListCells();
  for (size_t i = 0; i < cells.size(); ++i) {
    LProgressScope step(&progress, double(i + 1) / double(cells.size()));
    GetFile(settings, cells[i], step);
  }
  progress.SetProgress(1);
  if (!was_optimized) BroadcastMessage(kOptimizedImageValidatedMessage);
  return Compose(settings);
}

int64_t COptimizationManager::GetFileSize(const COptimizationSettings& settings, SliceID slice,
                                          LProgressScope& progress) {
  try {
    int64_t size = 0;
    for (const Slice& cell : ListCells())
      if (cell.GetSliceID() == slice) size += GetFile(settings, cell, progress).size;
    return size;
  } catch (...) {
    return -1;
  }
}

ColorTable COptimizationManager::GetFinalColorTable(const COptimizationSettings& settings, SliceGroupID group) {
  const FrameSetID frame_set = document_.GetDocData().GetAnimation().GetCurrentFrameSet();
  return targets_.GetFinalColorTable(settings.GetTargetSettings(group), frame_set, group);
}

ColorTable COptimizationManager::GetGeneratedColorTable(const COptimizationSettings& settings, SliceGroupID group) {
  const FrameSetID frame_set = document_.GetDocData().GetAnimation().GetCurrentFrameSet();
  return targets_.GetGeneratedColorTable(settings.GetTargetSettings(group), frame_set, group);
}
