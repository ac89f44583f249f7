#include "optimise/targets/lossy/lossy_target.h"

#include <algorithm>
#include <mutex>
#include <utility>

#include "formats/gif/gif_frame.h"
#include "framework/core/progress_scope.h"
#include "imaging/suites/blend/blend_suite.h"
#include "optimise/side_by_side.h"
#include "optimise/targets/frames/frame_differ.h"
#include "optimise/targets/lossy/lossy_quantizer.h"
#include "target_settings/color_tables/color_table_search.h"

using Tamarind::Channel;
using Ground = CLossyQuantizer::Ground;

namespace {

// The area that GifFramePlanner will find in the indexes. `follows` when the cell still shows the frame before.
FrameArea PlanFrameArea(const IndexedTargetSource& source, const GRect& cell, bool follows) {
  const CFrameDiffer differ(source);
  const FrameDisposal disposal = source.animation.disposal;
  const GRect vanishing = disposal == FrameDisposal::kLeave ? GRect() : differ.FindVanishingBounds(cell);
  FrameArea area{.rect = cell, .is_restored = disposal == FrameDisposal::kRestoreBackground || !vanishing.IsEmpty()};
  if (follows && source.animation.crop_to_changes) area.rect = differ.FindChangedBounds(cell).Union(vanishing);
  if (area.rect.IsEmpty()) area.rect = GRect::FromSize(1, 1).MovedBy(cell.Origin());  // no frame is empty
  return area;
}

// What transparent pixels become. An entry that only the user has made transparent isn't for them.
int FindTransparentEntry(const EditedColorTable& tables) {
  if (FindTransparentColorIndex(tables.generated) == kNoColorIndex) return kNoColorIndex;
  return FindTransparentColorIndex(tables.final_table);
}

// What the areas are written over: the frame before. Where a frame that stays is transparent over drawn pixels, its
// area doesn't reach.
Channel MakeGround(const IndexedTargetSource& source) {
  if (!source.animation.previous) return Channel(source.region.GetBounds());
  Channel indexes = source.animation.previous->result->indexes;
  const int transparent = FindTransparentEntry(source.tables);
  if (source.animation.disposal != FrameDisposal::kLeave || transparent == kNoColorIndex || source.pixels.IsOpaque())
    return indexes;
  indexes.ProcessTiles(indexes.GetBounds(), [&](const GRect& piece, uint8_t* pixels, ptrdiff_t row_bytes) {
    std::vector<uint8_t> alpha(size_t(piece.Area()));
    source.pixels.GetChannel(Tamarind::kAlphaChannel).ReadPixels(piece, alpha.data(), piece.Width());
    BlendSuite::SetWhereZero8(alpha.data(), pixels, piece.Height(), piece.Width(), piece.Width(), row_bytes,
                              uint8_t(transparent));
    return true;
  });
  return indexes;
}

std::vector<Ground> ListGrounds(const IndexedTargetSource& source, bool follows) {
  if (!follows) return {Ground::kNothing};
  if (!source.animation.shows_through || source.search->GetTransparentIndex() < 0) return {Ground::kCoveredFrame};
  return {Ground::kShownFrame, Ground::kCoveredFrame};
}

struct QuantizedArea {
  Channel indexes;
  int64_t bytes = 0;
};

// Where everything moves, pixels that are the same by chance would be holes in the runs of the others. Nobody can tell
// beforehand what they cost.
QuantizedArea QuantizeLossyArea(const IndexedTargetSource& source, const GRect& rect, bool follows,
                                LProgressScope& progress) {
  const std::vector<Ground> grounds = ListGrounds(source, follows);
  std::vector<QuantizedArea> areas(grounds.size());
  const auto quantize = [&](int64_t i, LProgressScope& step) {
    CLossyQuantizer quantizer(source, rect.Width(), grounds[size_t(i)]);
    areas[size_t(i)].indexes = QuantizeToIndexes(source, rect, quantizer, &step);
    areas[size_t(i)].bytes = quantizer.FinishCount();
  };
  RunSideBySide(int64_t(areas.size()), quantize, &progress);
  return *std::ranges::min_element(areas, {}, &QuantizedArea::bytes);
}

}  // namespace

TargetResult MakeLossyGIFTarget(const IndexedTargetSource& source, LProgressScope* progress) {
  const std::optional<PreviousFrame>& previous = source.animation.previous;
  TargetResult result{.indexes = MakeGround(source),
                      .colors = source.tables.final_table,
                      .areas = std::vector<FrameArea>(source.cells.size())};
  std::mutex writing;
  const auto make_cell = [&](int64_t i, LProgressScope& step) {
    const bool follows = previous && !previous->result->areas[size_t(i)].is_restored;
    FrameArea& area = result.areas[size_t(i)] = PlanFrameArea(source, source.cells[size_t(i)], follows);
    const auto [indexes, bytes] = QuantizeLossyArea(source, area.rect, follows, step);
    area.bytes = kGifFrameHeaderBytes + bytes;
    const std::lock_guard lock(writing);
    result.indexes.CopyFrom(indexes, area.rect, area.rect.Origin());
  };
  RunSideBySide(int64_t(source.cells.size()), make_cell, progress);
  return result;
}

PreviousFrame TakeAwayRestored(PreviousFrame frame, const EditedColorTable& tables) {
  const int transparent = FindTransparentEntry(tables);
  if (transparent == kNoColorIndex || !frame.pixels.HasAlpha()) return frame;  // what is seen there then, nobody knows
  TargetResult left = *frame.result;
  for (FrameArea& area : left.areas) {
    if (!std::exchange(area.is_restored, false)) continue;
    left.indexes.FillRect(area.rect, uint8_t(transparent));
    frame.pixels.FillRect(area.rect, 0, 0);
  }
  frame.result = std::make_shared<const TargetResult>(std::move(left));
  return frame;
}
