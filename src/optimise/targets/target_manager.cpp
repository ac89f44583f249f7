/*
 * Turns settings, frames and slices into optimised pictures, files, sizes and colour tables by
 * passing requests between its parts. A public call that makes something opens a StRequest, which
 * trims the caches first and then keeps them in memory; requests_ normalises what is asked for, so
 * that equal pictures share one key, and the makers look in the caches before they work. The Peek
 * methods build the same keys but make nothing. After a change of the document, the Invalidate
 * methods must be called to outdate what depended on it.
 */
#include "optimise/targets/target_manager.h"

#include <algorithm>
#include <utility>

#include "framework/core/progress_scope.h"
#include "imaging/core/animation/animation.h"
#include "imaging/core/image/image.h"
#include "optimise/targets/browser_dither.h"
#include "target_settings/settings_comparison.h"
#include "webdoc/image_doc_data.h"

using Tamarind::Channel;
using Tamarind::ImageTileArray;

// A running request holds references into the caches, so they are trimmed before it and not tossed during it.
class CTargetManager::StRequest {
 public:
  // The order counts: whether the manager is tossable has to be read before keep_ changes that. A
  // nested request finds it not tossable and skips the trimming, which could drop what the outer
  // one still refers to.
  explicit StRequest(CTargetManager& manager) : is_outermost_(manager.IsTossable()), keep_(manager) {
    if (is_outermost_) manager.TrimCaches();
  }

 private:
  const bool is_outermost_;
  const StKeepMemory keep_;
};

// The parts are wired to the same source_ and results_, so what one of them has made serves the
// others too. sizes_ is filled through files_ and read directly by PeekFileSize.
CTargetManager::CTargetManager(CImageDocData& document)
    : document_(document),
      source_(document),
      zones_(document),
      requests_(document, source_),
      indexed_(source_, zones_, results_),
      files_(document, source_, zones_, indexed_, sizes_),
      pictures_(source_, indexed_, files_, results_) {
  SetTossable(true);  // but for the length of each request
}

bool CTargetManager::FrameSetsMatch(FrameSetID a, FrameSetID b, const GRect& rect) {
  const StRequest request(*this);
  return source_.FrameSetsMatch(a, b, rect);
}

int32_t CTargetManager::CountDistinctFrames(FrameSetID frame_set, SliceGroupID group) {
  const StRequest request(*this);
  return source_.CountDistinctFrames(frame_set, requests_.GetRegion(group));
}

std::vector<TargetFrame> CTargetManager::ListFrames(const COptimizationSettings& settings, const TargetSlice& slice) {
  const int32_t count = CountDistinctFrames(slice.frame_set, slice.group);
  // Several differing frames don't fit into such a format, so one is chosen; a negative frame
  // means the current one of the set.
  if (count > 1 && !HoldsAllFrames(settings.GetTargetSettings(slice.group).file_format)) {
    const int32_t frame = slice.frame < 0 ? document_.GetAnimation().GetCurrentFrame(slice.frame_set) : slice.frame;
    return {{slice.group, slice.frame_set, frame}};
  }
  std::vector<TargetFrame> frames;
  // Frames that look alike have a count of 1, so they lead to frame 0 alone, whichever frame the
  // slice names. With 3 distinct frames the list is 0, 1, 2.
  for (int32_t i = 0; i < count; ++i) frames.push_back({slice.group, slice.frame_set, i});
  return frames;
}

ImageTileArray CTargetManager::MakeOptimizedImage(const COptimizationSettings& settings, const TargetRegions& view,
                                                  bool browser_dither, const FileExtras& extras,
                                                  LProgressScope* progress) {
  const StRequest request(*this);
  // A full set of fresh pictures needs just composing, so neither frames are compared nor progress
  // is divided.
  if (IsOptimizedImageCached(settings, view, browser_dither))
    return GetCachedOptimizedImage(settings, view, browser_dither);
  // The scopes end at shares of the whole: with browser dither, the pictures take it to 0.7,
  // dithering to 0.9 and composing to the end. Without it the pictures run to 0.9 themselves and
  // the dithering scope adds nothing.
  LProgressScope optimizing(progress, browser_dither ? 0.7 : 0.9);
  std::vector<TargetResultRef> pictures = MakePictures(settings, view, extras, &optimizing);
  LProgressScope dithering(progress, 0.9);
  if (browser_dither) DitherForBrowser(settings, view, pictures, &dithering);
  LProgressScope composing(progress);
  return Compose(view, pictures, &composing);
}

ImageTileArray CTargetManager::GetCachedOptimizedImage(const COptimizationSettings& settings, const TargetRegions& view,
                                                       bool browser_dither) {
  std::vector<TargetResultRef> pictures;
  for (const auto& [frame, region] : view) {
    // The age goes into the request as well as the lookup, because a stale answer about equal
    // frames may be what leads to the key of the stale picture.
    const auto find = [&, frame = frame](Age age) {
      return results_.FindCachedResult(PeekRequest(settings, frame, browser_dither, age), age);
    };
    const TargetResultRef fresh = find(Age::kFresh);
    // An older picture is better than a gap while a new one is pending. When there is none either,
    // the null entry still goes in, since Compose pairs pictures and view by position.
    pictures.push_back(fresh ? fresh : find(Age::kAny));
  }
  return Compose(view, pictures, nullptr);
}

bool CTargetManager::IsOptimizedImageCached(const COptimizationSettings& settings, const TargetRegions& view,
                                            bool browser_dither) const {
  // One missing or stale picture makes the whole view count as not cached.
  return std::ranges::all_of(view, [&](const auto& target) {
    return results_.IsCached(PeekRequest(settings, target.first, browser_dither, Age::kFresh));
  });
}

TargetRequest CTargetManager::PeekRequest(const COptimizationSettings& settings, const TargetFrame& frame,
                                          bool browser_dither, Age age) const {
  TargetRequest request = requests_.NormalizeRequest(settings.GetTargetSettings(frame.group), frame, age);
  // The trail is part of the key, as in MakePictures; without it the pictures stored there
  // wouldn't be found. Browser dither is put on last, over the finished request.
  request = requests_.WithTrail(std::move(request), frame.group);
  return browser_dither ? requests_.WithBrowserDither(std::move(request), frame.group) : request;
}

// Each is made for its whole group, as the saved files are, also where the view shows only some of the slices.
std::vector<TargetResultRef> CTargetManager::MakePictures(const COptimizationSettings& settings,
                                                          const TargetRegions& view, const FileExtras& extras,
                                                          LProgressScope* progress) {
  // The requests follow the order of the view, and DitherForBrowser and Compose rely on the
  // results coming back in it.
  std::vector<TargetRequest> requests;
  for (const auto& [frame, region] : view)
    requests.push_back(requests_.WithTrail(
        requests_.MakeRequest(settings.GetTargetSettings(frame.group), frame, progress), frame.group));
  return pictures_.MakeTargets(requests, extras, progress);
}

void CTargetManager::DitherForBrowser(const COptimizationSettings& settings, const TargetRegions& view,
                                      std::span<TargetResultRef> pictures, LProgressScope* progress) {
  size_t done = 0;
  for (const auto& [frame, region] : view) {
    // The counter moves on with the view, so each picture meets its own frame. It is raised before
    // the step is set up, which makes the first of 4 steps end at 0.25 and the last at 1.
    TargetResultRef& picture = pictures[done++];
    LProgressScope step(progress, double(done) / double(view.size()));
    const TargetRequest request = PeekRequest(settings, frame, true, Age::kFresh);
    const TargetResultRef known = results_.FindCachedResult(request, Age::kFresh);
    // The dithered picture is stored under a request of its own, beside the plain one it was made
    // from, so switching browser dither doesn't cost either of them. The entry in pictures is
    // replaced for Compose.
    picture = known ? known : results_.Store(request, MakeBrowserDitheredTarget(request, *picture, &step));
  }
}

ImageTileArray CTargetManager::Compose(const TargetRegions& view, std::span<const TargetResultRef> pictures,
                                       LProgressScope* progress) {
  std::vector<ViewComposer::Piece> pieces;
  // The number of pieces so far is also the index of the picture that belongs to this frame, so
  // pictures must hold one entry for each entry of the view.
  for (const auto& [frame, region] : view) pieces.push_back({pictures[pieces.size()], region});
  return views_.Compose(document_.GetImage().GetBounds(), pieces, progress);
}

// Works ahead for calls that follow: nothing is returned, and the gain is what indexed_ leaves in
// the caches. Frames with a format that isn't indexed are passed over, so a mixed list is fine.
void CTargetManager::Prepare(const COptimizationSettings& settings, std::span<const TargetFrame> frames,
                             LProgressScope* progress) {
  const StRequest request(*this);
  std::vector<TargetRequest> requests;
  for (const TargetFrame& frame : frames)
    if (const TargetSettings& target = settings.GetTargetSettings(frame.group); IsIndexed(target))
      requests.push_back(requests_.MakeRequest(target, frame, progress));
  // All requests are gathered first, so that they can be made together and not one after the
  // other.
  indexed_.MakeSideBySide(requests, progress);
}

Channel CTargetManager::MakeColorIndexChannel(const COptimizationSettings& settings, const TargetFrame& frame,
                                              LProgressScope* progress) {
  const StRequest request(*this);
  const TargetSettings& target = settings.GetTargetSettings(frame.group);
  // Other formats have no colour indexes to return, so callers must check the format before.
  NanoTrellis::Require(IsIndexed(target));
  return indexed_.MakeTarget(requests_.MakeRequest(target, frame, progress), progress)->indexes;
}

ImageTileArray CTargetManager::MakeMattedSource(const COptimizationSettings& settings, const TargetFrame& frame,
                                                LProgressScope* progress) {
  const StRequest request(*this);
  // Takes the region of the whole group, not of one slice, as the optimised pictures do.
  return source_.GetMattedFrame(frame.frame_set, frame.frame, requests_.GetRegion(frame.group),
                                settings.GetTargetSettings(frame.group), progress);
}

std::vector<TargetSlice> CTargetManager::ListFiles(std::optional<SliceID> slice, FrameSetID frame_set,
                                                   int32_t frame) const {
  return requests_.ListFiles(slice, frame_set, frame);
}

// The picture is asked for by group, and the slice's bounds then say which part of it the file
// holds; slices of one group thus share a picture. It opens no StRequest, so the caller has to
// hold one.
FileRequest CTargetManager::MakeFileRequest(const COptimizationSettings& settings, const TargetSlice& slice,
                                            LProgressScope* progress) {
  const TargetFrame frame{slice.group, slice.frame_set, slice.frame};
  return {requests_.MakeRequest(settings.GetTargetSettings(slice.group), frame, progress), slice.bounds};
}

TargetFile CTargetManager::MakeTargetFile(const COptimizationSettings& settings, const TargetSlice& slice,
                                          const FormatMetadata& metadata, const ImageResources& resources,
                                          LProgressScope* progress) {
  const StRequest request(*this);
  return files_.MakeFile(MakeFileRequest(settings, slice, progress), metadata, resources, progress);
}

int64_t CTargetManager::MakeFileSize(const COptimizationSettings& settings, std::span<const TargetSlice> files,
                                     const FileExtras& extras, LProgressScope* progress) {
  const StRequest request(*this);
  std::vector<FileRequest> requests;
  // Each file is turned into a request before any is sized, so files_ sees them all in one call.
  for (const TargetSlice& file : files) requests.push_back(MakeFileRequest(settings, file, progress));
  return files_.MakeFileSize(requests, extras, progress);
}

int64_t CTargetManager::MakeFileSize(const COptimizationSettings& settings, FrameSetID frame_set, int32_t frame,
                                     SliceID slice, const FileExtras& extras, LProgressScope* progress) {
  // Needs no request of its own: listing makes no pictures, and the overload it calls opens one.
  return MakeFileSize(settings, ListFiles(slice, frame_set, frame), extras, progress);
}

std::optional<int64_t> CTargetManager::PeekFileSize(const COptimizationSettings& settings,
                                                    std::span<const TargetSlice> files,
                                                    const FormatMetadata& metadata) const {
  int64_t bytes = 0;
  for (const TargetSlice& file : files) {
    // Normalised from fresh answers alone, since a stale one could lead to the size of an outdated
    // picture.
    const TargetRequest picture = requests_.NormalizeRequest(settings.GetTargetSettings(file.group),
                                                             {file.group, file.frame_set, file.frame}, Age::kFresh);
    const std::optional<int64_t> size = sizes_.Find(picture, file.bounds, metadata, nullptr);
    // One unknown size makes the whole sum unknown, as a partial sum would look like a real
    // result. Sizes of 1200 and 800 give 2000, but 1200 and a missing one give nothing. An empty
    // list gives 0.
    if (!size) return {};
    bytes += *size;
  }
  return bytes;
}

FileRequest CTargetManager::FindFileRequest(const TargetSettings& settings, FrameSetID frame_set, const GRect& cell,
                                            LProgressScope* progress) {
  const std::vector<TargetSlice> files = ListFiles(std::nullopt, frame_set);
  // The cell has to equal the bounds of a file exactly; one that merely overlaps a slice or lies
  // within it fails the requirement below.
  const auto file = std::ranges::find(files, cell, &TargetSlice::bounds);
  NanoTrellis::Require(file != files.end());
  // MakeFileRequest looks settings up by group, so the single settings are wrapped to suit it.
  return MakeFileRequest(COptimizationSettings(settings), *file, progress);
}

AnimationData CTargetManager::MakeAnimationData(const TargetSettings& settings, FrameSetID frame_set, const GRect& cell,
                                                LProgressScope* progress) {
  // Opened before the file is looked up, because making the request may already fill the caches
  // with comparisons of frames.
  const StRequest request(*this);
  return files_.MakeAnimationData(FindFileRequest(settings, frame_set, cell, progress), progress);
}

int64_t CTargetManager::EstimateLossyFileSize(const TargetSettings& settings, FrameSetID frame_set, const GRect& cell,
                                              LProgressScope* progress) {
  const StRequest request(*this);
  return files_.EstimateLossyFileSize(FindFileRequest(settings, frame_set, cell, progress), progress);
}

EditedColorTable CTargetManager::MakeColorTables(const TargetSettings& settings, const TargetFrame& frame,
                                                 LProgressScope* progress) {
  // A format without a colour table gets an empty one at once, without trimming or comparing
  // frames.
  if (!IsIndexed(settings)) return {};
  const StRequest request(*this);
  return indexed_.MakeColorTable(requests_.MakeRequest(settings, frame, progress), progress);
}

std::optional<EditedColorTable> CTargetManager::PeekColorTables(const TargetSettings& settings,
                                                                const TargetFrame& frame) const {
  // An empty table is the full answer for such a format, unlike nullopt, which says that the table
  // hasn't been made yet.
  if (!IsIndexed(settings)) return EditedColorTable();
  return indexed_.PeekColorTable(requests_.NormalizeRequest(settings, frame, Age::kFresh));
}

ColorTable CTargetManager::GetFinalColorTable(const TargetSettings& settings, FrameSetID frame_set, SliceGroupID group,
                                              LProgressScope* progress) {
  // Leaves the frame at the default of TargetFrame, as do the other calls here that take a frame
  // set and a group.
  return MakeColorTables(settings, {group, frame_set}, progress).final_table;
}

ColorTable CTargetManager::GetGeneratedColorTable(const TargetSettings& settings, FrameSetID frame_set,
                                                  SliceGroupID group, LProgressScope* progress) {
  return MakeColorTables(settings, {group, frame_set}, progress).generated;
}

ColorTable CTargetManager::PeekFinalColorTable(const TargetSettings& settings, FrameSetID frame_set,
                                               SliceGroupID group) const {
  // Empty may mean that nothing is known or that the format has no table; IsColorTableCached tells
  // whether there was an answer.
  return PeekColorTables(settings, {group, frame_set}).value_or(EditedColorTable()).final_table;
}

ColorTable CTargetManager::PeekGeneratedColorTable(const TargetSettings& settings, FrameSetID frame_set,
                                                   SliceGroupID group) const {
  return PeekColorTables(settings, {group, frame_set}).value_or(EditedColorTable()).generated;
}

bool CTargetManager::IsColorTableCached(const TargetSettings& settings, FrameSetID frame_set,
                                        SliceGroupID group) const {
  // Also true for formats that aren't indexed, whose empty table is known without any work.
  return PeekColorTables(settings, {group, frame_set}).has_value();
}

bool CTargetManager::IsSingleColor(const TargetSettings& settings, FrameSetID frame_set, SliceGroupID group,
                                   NativeQuad& color) {
  const StRequest request(*this);
  // Two entries are enough to tell one colour from several, so the rest of the histogram needn't
  // be ranked.
  const std::vector<ColorCount> top =
      indexed_.MakeHistogram(requests_.MakeRequest(settings, {group, frame_set}, nullptr)).GetTopColors(2);
  // Set in either case: the first of the top colours even when there are more, and a zero quad
  // when nothing was counted. The return value is true just for exactly one colour, so an empty
  // histogram gives false.
  color = top.empty() ? NativeQuad{} : top.front().color;
  return top.size() == 1;
}

void CTargetManager::InvalidateArea(const GRegion& area) {
  // Each cached item knows the region it was made from, and those that meet the area are outdated.
  // An empty area meets none, so the walk through the caches is saved.
  if (!area.IsEmpty()) Invalidate([&](const SourceDependence& source) { return source.region.Intersects(area); });
}

void CTargetManager::InvalidateFrameArea(FrameSetID frame_set, const GRect& rect) {
  if (rect.IsEmpty()) return;
  // One description of the change serves all the steps below, so source_ and the caches of results
  // judge by the same areas.
  FrameChange change(document_.GetImage(), frame_set, rect);
  source_.InvalidateFrameArea(change);
  // The emphasis is drawn from the layers over the whole image, so these channels go whatever the
  // rectangle is.
  zones_.InvalidateEmphasis();
  Invalidate([&](const SourceDependence& source) { return change.Touches(source); });
}

void CTargetManager::InvalidateTiming() {
  const Tamarind::Animation& animation = document_.GetAnimation();
  // Delays and loops don't alter pixels, so pictures and colour tables stay. What may change is
  // whether two sets match, and the size of files that hold an animation.
  source_.InvalidateTiming();
  sizes_.InvalidateAnimations(
      [&](FrameSetID set) { return !animation.HasFrameSet(set) || animation.GetFrameCount(set) > 1; });
}

// Anything cached by what it was made from has to be listed here, or it would outlive the change.
// The test may run for many entries in each of the three caches.
void CTargetManager::Invalidate(const ChangeTest& is_touched) {
  indexed_.Invalidate(is_touched);
  results_.Invalidate(is_touched);
  sizes_.Invalidate(is_touched);
}

void CTargetManager::ClearCaches() {
  zones_.Clear();
  indexed_.Clear();
  results_.Clear();
  sizes_.Clear();
  views_.Clear();
  // Does more than empty a cache: it also rebuilds the transform to sRGB, which is why a new
  // profile or a switch of that wish has to come through here.
  source_.Clear();
}

void CTargetManager::TrimCaches() {
  constexpr int kPlanes = 3;
  const int64_t page = TargetResultCache::EstimateBytes(document_.GetImage().GetBounds(), kPlanes);
  // The limit grows with what is on show, so that making one page doesn't push out another that is
  // still seen. With 4 shown pages of 60 MB each there is room for 5, or 300 MB, unless the usual
  // limit is higher. The extra page leaves space for the one being made.
  results_.SetByteLimit(std::max(TargetResultCache::kUsualByteLimit, (shown_pages_ + 1) * page));
  source_.Trim();
  zones_.Trim();
  indexed_.Trim();
  sizes_.Trim();
}
