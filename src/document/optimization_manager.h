#pragma once

#include <cstdint>
#include <map>
#include <memory>
#include <vector>

#include "framework/core/listener.h"
#include "imaging/core/pixels/image_tile_array.h"
#include "optimise/targets/target_manager.h"
#include "target_settings/optimization_settings.h"
#include "webdoc/slices/slice.h"

class CImage;
class CImageDocument;
class LProgressScope;

// Shows a dialog how the document will look on the web: its current frame, palettes and file sizes. Pictures are read
// back from the very bytes that a save would write. What was made is kept for as long as it holds, so that nothing is
// made twice while the user tries settings.
class COptimizationManager : public SBroadcaster, private SListener {
 public:
  static const MessageId kOptimizedImageValidatedMessage;  // new files were made

  explicit COptimizationManager(CImageDocument& document);  // which must outlive the manager
  ~COptimizationManager() override;

  // The whole page, with the document's own pixels where it shows no image. While the preference "AutoOptimize" is off,
  // they also stand for what isn't optimised yet.
  Tamarind::ImageTileArray GetOptimizedImage(const COptimizationSettings& settings, LProgressScope& progress);
  Tamarind::ImageTileArray MakeOptimizedImage(const COptimizationSettings& settings, LProgressScope& progress);
  bool IsOptimized(const COptimizationSettings& settings) const;

  // Bytes of all files that a slice becomes; -1 when they can't be made or the user cancels.
  int64_t GetFileSize(const COptimizationSettings& settings, SliceID slice, LProgressScope& progress);

  // The palette of a group of slices as its files hold it, and as it was before the user's edits.
  ColorTable GetFinalColorTable(const COptimizationSettings& settings, SliceGroupID group);
  ColorTable GetGeneratedColorTable(const COptimizationSettings& settings, SliceGroupID group);

  void FlushCaches();

 private:
  struct File {
    std::shared_ptr<CImage> picture;  // with all its frames
    int64_t size = 0;
  };
  // All that a file depends on, beside the pixels of the document.
  struct FileKey {
    GRect bounds;
    GRegion group_region;
    TargetSettings settings;
    int32_t frame = 0;  // of still pictures

    bool operator<(const FileKey& other) const;
  };

  void ListenToMessage(MessageId message, void* parameter) override;

  std::vector<Vireo::Slice> ListCells() const;  // that become image files
  FileKey MakeKey(const COptimizationSettings& settings, const Vireo::Slice& cell) const;
  const File* FindFile(const COptimizationSettings& settings, const Vireo::Slice& cell) const;
  const File& GetFile(const COptimizationSettings& settings, const Vireo::Slice& cell, LProgressScope& progress);
  File MakeFile(const COptimizationSettings& settings, const Vireo::Slice& cell, LProgressScope& progress);
  void DropOldFiles();
  Tamarind::ImageTileArray Compose(const COptimizationSettings& settings) const;

  CImageDocument& document_;
  CTargetManager targets_;
  std::map<FileKey, File> files_;
};
