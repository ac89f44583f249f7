#pragma once

#include <cstdint>
#include <optional>
#include <span>
#include <vector>

#include "foundation/memory/purgeable.h"
#include "optimise/targets/files/target_file_maker.h"
#include "optimise/targets/target_picture_maker.h"
#include "optimise/targets/target_request_maker.h"
#include "optimise/targets/view_composer.h"
#include "target_settings/optimization_settings.h"

class CImageDocData;
class LProgressScope;

// Answers every request for optimised pictures of a document: their pixels, palettes, files and file sizes. What it
// worked out it keeps, within bounds, so that the same request is answered at once until the document changes.
//
// A save has a manager of its own; the dialog keeps one and tells it of changes. Calls belong to the thread that owns
// the document. Those with a progress (may be null) spread their work over the cores, and a cancel comes through it and
// leaves all caches sound. Those that only look never flatten or compare a frame, and may be called from within a
// progress report; nothing may be invalidated from there. All settings must have a format that can be written.
class CTargetManager : public CTossable {
 public:
  explicit CTargetManager(CImageDocData& document);  // which must outlive the manager

  // Frames. Frame sets match when they show the same pixels in the rectangle for the same time.
  bool FrameSetsMatch(FrameSetID a, FrameSetID b, const GRect& rect);
  // All frames of the set, or 1 when none of them differs in the slices of the group.
  int32_t CountDistinctFrames(FrameSetID frame_set, SliceGroupID group);
  // The frames that go into the file of a slice: all of them when the format can hold an animation, else one.
  std::vector<TargetFrame> ListFrames(const COptimizationSettings& settings, const TargetSlice& slice);

  // The picture of a page, in RGB with transparency: what the saved files show, where CollectTargetRegions() says.
  // JPEG is read back from its files, whose sizes are known from then on; that is what the extras are for.
  Tamarind::ImageTileArray MakeOptimizedImage(const COptimizationSettings& settings, const TargetRegions& view,
                                              bool browser_dither, const FileExtras& extras, LProgressScope* progress);
  // Only looks: shows stale pictures too, and transparent pixels where there is none.
  Tamarind::ImageTileArray GetCachedOptimizedImage(const COptimizationSettings& settings, const TargetRegions& view,
                                                   bool browser_dither);
  bool IsOptimizedImageCached(const COptimizationSettings& settings, const TargetRegions& view,
                              bool browser_dither) const;

  // How many pages are looked at side by side, 1 at first. So many are kept, whatever they take, and one to go back to.
  void SetShownPages(int count) { shown_pages_ = count; }

  // Works out many indexed pictures side by side, which the next calls then find ready. Nobody has to call it.
  void Prepare(const COptimizationSettings& settings, std::span<const TargetFrame> frames, LProgressScope* progress);
  // For GIF (also with loss), PNG-8 and WBMP: the picture as entries of its final palette, in image coordinates and
  // over the bounds of the group.
  Tamarind::Channel MakeColorIndexChannel(const COptimizationSettings& settings, const TargetFrame& frame,
                                          LProgressScope* progress);
  // For the others: the group's pixels as they go into the encoder.
  Tamarind::ImageTileArray MakeMattedSource(const COptimizationSettings& settings, const TargetFrame& frame,
                                            LProgressScope* progress);

  // Files. The cells that become one: those of a slice, or all.
  std::vector<TargetSlice> ListFiles(std::optional<SliceID> slice, FrameSetID frame_set,
                                     int32_t frame = kCurrentFrame) const;
  // The file of a slice as the settings want it, with the texts of `metadata` and the records of `resources`.
  TargetFile MakeTargetFile(const COptimizationSettings& settings, const TargetSlice& slice,
                            const FormatMetadata& metadata, const ImageResources& resources, LProgressScope* progress);
  // The bytes of the real files together; for a slice that doesn't exist 0.
  int64_t MakeFileSize(const COptimizationSettings& settings, std::span<const TargetSlice> files,
                       const FileExtras& extras, LProgressScope* progress);
  int64_t MakeFileSize(const COptimizationSettings& settings, FrameSetID frame_set, int32_t frame, SliceID slice,
                       const FileExtras& extras, LProgressScope* progress);
  // Nothing unless all of them are known.
  std::optional<int64_t> PeekFileSize(const COptimizationSettings& settings, std::span<const TargetSlice> files,
                                      const FormatMetadata& metadata) const;

  // For GIF: the frames of the file that shows `cell`, which must be one of ListFiles().
  AnimationData MakeAnimationData(const TargetSettings& settings, FrameSetID frame_set, const GRect& cell,
                                  LProgressScope* progress);
  // For GIF with loss: the size of that file without texts and records, as counted while the pixels were chosen. It is
  // exact as long as no edits make entries of the palette equal. The file holds those as one, which changes its runs by
  // some bytes.
  int64_t EstimateLossyFileSize(const TargetSettings& settings, FrameSetID frame_set, const GRect& cell,
                                LProgressScope* progress);

  // The palettes of a group, the same for all its frames; empty for formats without one. The final one stands in files,
  // the generated one is what it was before the user's edits.
  ColorTable GetFinalColorTable(const TargetSettings& settings, FrameSetID frame_set, SliceGroupID group,
                                LProgressScope* progress = nullptr);
  ColorTable GetGeneratedColorTable(const TargetSettings& settings, FrameSetID frame_set, SliceGroupID group,
                                    LProgressScope* progress = nullptr);
  // These only look, and are also empty for a palette that isn't made yet.
  ColorTable PeekFinalColorTable(const TargetSettings& settings, FrameSetID frame_set, SliceGroupID group) const;
  ColorTable PeekGeneratedColorTable(const TargetSettings& settings, FrameSetID frame_set, SliceGroupID group) const;
  bool IsColorTableCached(const TargetSettings& settings, FrameSetID frame_set, SliceGroupID group) const;
  // Whether all that isn't transparent in a group has one colour. `color` becomes the most frequent one, or 0.
  bool IsSingleColor(const TargetSettings& settings, FrameSetID frame_set, SliceGroupID group, NativeQuad& color);

  // Changes of the document. Pictures that one touches become stale, everything else that it touches goes.
  void InvalidateArea(const GRegion& area);                           // the slices there
  void InvalidateFrameArea(FrameSetID frame_set, const GRect& rect);  // pixels
  void InvalidateTiming();                                            // delays, disposals or loop counts
  void ClearCaches();  // anything else: the profile, channels, the list of frames, preferences
  void Toss() override { ClearCaches(); }

 private:
  class StRequest;

  void TrimCaches();
  void Invalidate(const ChangeTest& is_touched);
  TargetRequest PeekRequest(const COptimizationSettings& settings, const TargetFrame& frame, bool browser_dither,
                            Age age) const;
  FileRequest MakeFileRequest(const COptimizationSettings& settings, const TargetSlice& slice,
                              LProgressScope* progress);
  FileRequest FindFileRequest(const TargetSettings& settings, FrameSetID frame_set, const GRect& cell,
                              LProgressScope* progress);
  std::vector<TargetResultRef> MakePictures(const COptimizationSettings& settings, const TargetRegions& view,
                                            const FileExtras& extras, LProgressScope* progress);
  void DitherForBrowser(const COptimizationSettings& settings, const TargetRegions& view,
                        std::span<TargetResultRef> pictures, LProgressScope* progress);
  Tamarind::ImageTileArray Compose(const TargetRegions& view, std::span<const TargetResultRef> pictures,
                                   LProgressScope* progress);
  EditedColorTable MakeColorTables(const TargetSettings& settings, const TargetFrame& frame, LProgressScope* progress);
  std::optional<EditedColorTable> PeekColorTables(const TargetSettings& settings, const TargetFrame& frame) const;

  CImageDocData& document_;
  int shown_pages_ = 1;
  CSrcBufferCache source_;
  ZoneChannelCache zones_;
  TargetResultCache results_;
  FileSizeCache sizes_;
  TargetRequestMaker requests_;
  IndexedTargetMaker indexed_;
  TargetFileMaker files_;
  TargetPictureMaker pictures_;
  ViewComposer views_;
};
