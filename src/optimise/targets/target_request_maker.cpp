/*
 * Brings requests into a normal form, so that pictures with the same pixels share one cache entry.
 * The slices are first laid out as regions, cells and files by group, and this layout is kept
 * until they change. MakeRequest() has the frames compared and then calls NormalizeRequest(),
 * which works only from what the source cache knows by then. The trail and the browser dither are
 * added afterwards, as variants of such a request.
 */
#include "optimise/targets/target_request_maker.h"

#include <algorithm>
#include <ranges>

#include "imaging/core/animation/animation.h"
#include "imaging/core/image/image.h"
#include "target_settings/settings_comparison.h"
#include "webdoc/hot_spots/synthetic_states.h"
#include "webdoc/image_doc_data.h"

namespace {

// Blocks and runs begin anew in each file.
bool DependsOnCells(const TargetSettings& settings) {
  if (GetFormatCapabilities(settings.file_format).indexed) return UsesLossyGIF(settings);
  return settings.file_format != FileFormat::kPNG24;
}

}  // namespace

const TargetRequestMaker::Layout& TargetRequestMaker::GetLayout() const {
  const Vireo::SliceList& slices = document_.GetSliceLists();
  const GRect bounds = document_.GetImage().GetBounds();
  // Checked on each call, which is why nobody has to report changed slices. A rebuild replaces the
  // layout, so a reference to it is good only until the next call.
  if (layout_ && layout_->slices.SharesRecordWith(slices) && layout_->bounds == bounds) return *layout_;

  Layout layout{slices, bounds};
  std::map<SliceGroupID, std::vector<GRect>> rects;
  const std::vector<Vireo::Slice> cells = slices.GetAllCells();
  for (const Vireo::Slice& cell : cells) {
    const GRect rect = cell.GetBounds().Intersection(bounds);
    // Cells wholly outside the image count for nothing: they add neither to a group nor to the
    // files.
    if (rect.IsEmpty()) continue;
    rects[cell.GetGroupID()].push_back(rect);
    // A slice without an image still belongs to the region of its group but becomes no file,
    // unless it is the only cell there is.
    if (cell.GetType() != ESliceType::kNoImage || cells.size() == 1)
      layout.files.emplace(cell.GetSliceID(), TargetSlice{cell.GetGroupID(), rect});
  }
  for (const auto& [group, list] : rects)
    layout.groups[group] = {UniteRects(list), std::make_shared<const std::vector<GRect>>(list)};
  return layout_.emplace(std::move(layout));
}

// Returns a copy, which outlasts a rebuilt layout. An unknown group gives an empty region and null
// cells.
TargetRequestMaker::Group TargetRequestMaker::GetGroup(SliceGroupID group) const {
  const Layout& layout = GetLayout();
  const auto found = layout.groups.find(group);
  return found != layout.groups.end() ? found->second : Group();
}

GRegion TargetRequestMaker::GetRegion(SliceGroupID group) const { return GetGroup(group).region; }

std::vector<TargetSlice> TargetRequestMaker::ListFiles(std::optional<SliceID> slice, FrameSetID frame_set,
                                                       int32_t frame) const {
  const auto& all = GetLayout().files;
  // A slice can have several cells, hence a range; for an unknown slice it is empty.
  const auto [first, end] = slice ? all.equal_range(*slice) : std::pair(all.begin(), all.end());
  std::vector<TargetSlice> files;
  for (auto file = first; file != end; ++file)
    files.push_back({file->second.group, file->second.bounds, frame_set, frame});
  return files;
}

TargetRequest TargetRequestMaker::MakeRequest(const TargetSettings& settings, const TargetFrame& frame,
                                              LProgressScope* progress) {
  const GRegion region = GetRegion(frame.group);
  // These two calls are made for what the source cache learns from them, as NormalizeRequest()
  // only peeks. Without them, frames that are alike could count as different and be optimised
  // twice. The first answer also tells whose frames have to be counted.
  const bool is_own = source_.FrameSetsMatch(frame.frame_set, kDocumentFrameSet, region, progress);
  source_.CountDistinctFrames(is_own ? kDocumentFrameSet : frame.frame_set, region, progress);
  return NormalizeRequest(settings, frame, Age::kFresh);
}

TargetRequest TargetRequestMaker::NormalizeRequest(const TargetSettings& settings, const TargetFrame& frame,
                                                   Age age) const {
  const Group group = GetGroup(frame.group);
  const bool is_own = source_.PeekFrameSetsMatch(frame.frame_set, kDocumentFrameSet, group.region, age);
  const FrameSetID frame_set = is_own ? kDocumentFrameSet : frame.frame_set;
  const int32_t count = source_.PeekDistinctFrames(frame_set, group.region, age);
  const Tamarind::Animation& animation = document_.GetAnimation();
  // The current frame is that of the set asked for, even when the document's own set stands in for
  // it.
  const int32_t wanted = frame.frame < 0 ? animation.GetCurrentFrame(frame.frame_set) : frame.frame;

  // When all frames are alike the count is 1, so that frame 3 becomes frame 0; with 5 distinct
  // frames it stays 3, and a frame beyond the end becomes the last.
  TargetRequest request{ReduceToFormat(settings), frame_set, std::min(wanted, count - 1), group.region};
  if (DependsOnCells(request.settings)) request.cells = group.cells;
  // This and the other optional fields are filled only where they affect the pixels, as any
  // needless difference would split the cache.
  if (count > 1 && UsesLossyGIF(request.settings)) request.disposals = ListDisposals(frame_set);
  if (request.settings.rollover_master_palette) request.palette_sets = ListLastingFrameSets();
  return request;
}

std::vector<FrameDisposal> TargetRequestMaker::ListDisposals(FrameSetID frame_set) const {
  const Tamarind::Animation& animation = document_.GetAnimation();
  std::vector<FrameDisposal> disposals;
  for (int32_t i = 0; i < animation.GetFrameCount(frame_set); ++i)
    disposals.push_back(animation.GetFrameDisposal(i, frame_set));
  return disposals;
}

// Without those that a save with a page adds for its run: its palettes are the ones that the user has seen.
std::vector<FrameSetID> TargetRequestMaker::ListLastingFrameSets() const {
  const std::optional<Vireo::SyntheticStates> added = Vireo::SyntheticStates::Find(document_);
  std::vector<FrameSetID> frame_sets;
  for (const auto& [id, frame_set] : document_.GetAnimation().GetFrameSets())
    if (!added || !added->FindState(id)) frame_sets.push_back(id);
  return frame_sets;
}

TargetRequest TargetRequestMaker::WithTrail(TargetRequest request, SliceGroupID group) const {
  if (request.settings.file_format != FileFormat::kGIF || request.frame <= 0) return request;
  std::vector<FrameDisposal> disposals = ListDisposals(request.frame_set);
  // Compares the position of the first frame that is left in place with the wanted one. If only
  // frame 1 of three is left, frames 0 and 1 stay plain and frame 2 gets a trail. If none is left,
  // the position is the number of frames, which is beyond any frame.
  if (std::ranges::find(disposals, FrameDisposal::kLeave) - disposals.begin() >= request.frame) return request;
  request.trail = std::move(disposals);
  // Needed also for GIF without loss, whose plain requests have no cells.
  request.cells = GetGroup(group).cells;
  return request;
}

TargetRequest TargetRequestMaker::WithoutTrail(TargetRequest request) {
  request.trail.clear();
  // Takes the cells back where only the trail needed them, so that the request equals the plain
  // one and finds its cached result.
  if (!DependsOnCells(request.settings)) request.cells = nullptr;
  return request;
}

TargetRequest TargetRequestMaker::WithBrowserDither(TargetRequest request, SliceGroupID group) const {
  request.browser_dither = true;
  request.cells = GetGroup(group).cells;
  return request;
}
