/*
 * Maps the selection to the pixels of a zoomed view. Regions are found at full size and then have
 * their edges scaled; masks and outlines go the other way and look up the source pixel of each
 * scaled one through `ScaledRows`. Both ways rest on `Unscale`, so that they agree on which source
 * pixel a scaled one shows.
 */
#include "imaging/editing/selection_outline.h"

#include <algorithm>
#include <cmath>
#include <vector>

#include "foundation/exceptions.h"
#include "foundation/regions/gregion_builder.h"
#include "foundation/rounding.h"
#include "imaging/core/image/cache_source.h"
#include "imaging/editing/image_editor.h"
#include "imaging/pixels/tiles/channel_buffer.h"

namespace Tamarind {

namespace {

template <class Real>
int32_t Unscale(int32_t position, Real scale) {
  // Floor, not truncation, keeps positions left of 0 apart from those right of it: at scale 2, -1
  // belongs to pixel -1, not to 0.
  return RoundToLong(std::floor(Real(position) / scale));
}

// The first scaled pixel that shows `position`, or one behind it.
int32_t FirstScaled(int32_t position, double scale) {
  // At scale 0.5, position 3 gives ceil(1.5) = 2, which shows pixel 4: pixel 3 itself is skipped.
  const int32_t first = RoundToLong(std::ceil(position * scale));
  if (Unscale(first - 1, scale) >= position) return first - 1;  // product and quotient were rounded differently
  return Unscale(first, scale) < position ? first + 1 : first;
}

// Gives rows of a channel as they look at a scale.
template <class Real>
class ScaledRows {
 public:
  // `right` must lie beyond `left`, as the first and last columns are used below. Columns never
  // decrease, so these two span all that has to be read, at most the channel's width and 2 more.
  ScaledRows(const Channel& channel, int32_t left, int32_t right, Real scale)
      : channel_(channel), scale_(scale), row_(size_t(right - left)) {
    NanoTrellis::Require(scale > 0);
    // One column on either side stands for all that lies outside.
    const GRect& bounds = channel.GetBounds();
    for (int32_t x = left; x < right; ++x)
      columns_.push_back(std::clamp(Unscale(x, scale), bounds.left - 1, std::max(bounds.left, bounds.right)));
    line_.resize(size_t(columns_.back() - columns_.front() + 1));
  }

  // The result is overwritten by the next call that needs another source row; copy it to keep it
  // longer. At scale 4, four rows in succession cost one read.
  const std::vector<uint8_t>& Get(int32_t y) {
    const int32_t source_y = Unscale(y, scale_);
    if (source_y == source_y_) return row_;
    source_y_ = source_y;
    const int32_t first = columns_.front();
    channel_.ReadPixels({first, source_y, columns_.back() + 1, source_y + 1}, line_.data(), ptrdiff_t(line_.size()), 1,
                        EdgeMode::kDefault);
    std::ranges::transform(columns_, row_.begin(), [&](int32_t x) { return line_[size_t(x - first)]; });
    return row_;
  }

 private:
  const Channel& channel_;
  Real scale_;
  std::vector<int32_t> columns_;
  std::vector<uint8_t> line_;
  std::vector<uint8_t> row_;
  // Wider than a row number, so that the start value matches none and the first call reads.
  int64_t source_y_ = INT64_MIN;  // of `row_`
};

}  // namespace

GRegion GetSelectionRegion(const ImageEditor& editor, uint8_t threshold) {
  return MakeRegionAboveLevel(editor.GetSelection(), editor.GetSelectionBounds(threshold), threshold);
}

GRegion GetScaledSelectionRegion(const ImageEditor& editor, uint8_t threshold, double scale) {
  NanoTrellis::Require(scale > 0);
  const GRegion region = GetSelectionRegion(editor, threshold);
  if (scale == 1 || region.IsEmpty()) return region;
  GRegionBuilder builder;
  for (GRegionRowIterator rows(region); rows.Next();) {
    // Both edges go through the same function, so that bands and runs that touch still touch when
    // scaled. When zoomed out, thin ones can vanish.
    const int32_t top = FirstScaled(rows.Band().top, scale), bottom = FirstScaled(rows.Band().bottom, scale);
    if (top == bottom) continue;
    for (const GRect& run : rows.Band().runs)
      if (const int32_t left = FirstScaled(run.left, scale), right = FirstScaled(run.right, scale); left < right)
        builder.AddRun(left, right);
    builder.EndRows(top, bottom);
  }
  // Only scaled pixels that lie inside the bounds as a whole count.
  const GRect& bounds = region.GetBounds();
  // At scale 1.5, bounds from 1 to 3 become 1.5 to 4.5. The runs cover 2 to 5, but the pixel at 4
  // ends beyond 4.5, so the cut leaves 2 to 4.
  const auto up = [scale](int32_t edge) { return RoundToLong(std::ceil(edge * scale)); };
  const auto down = [scale](int32_t edge) { return RoundToLong(std::floor(edge * scale)); };
  return builder.Finish() & GRect{up(bounds.left), up(bounds.top), down(bounds.right), down(bounds.bottom)};
}

GRegion GetRegionAbove127(const ImageEditor& editor, const GRect& rect) {
  if (!editor.HasSelection()) return {};
  const auto read = [&](ChannelBuffer& buffer) { editor.GetSelection().ReadBuffer(buffer, EdgeMode::kRepeat); };
  return MakeRegionAboveLevel(MakeChannel(rect, read), rect, ImageEditor::kHalfSelected);
}

void FillScaledSelectionMask(const ImageEditor& editor, ChannelBuffer& buffer, double scale) {
  const GRect& bounds = buffer.GetBounds();
  if (scale == 1 || bounds.IsEmpty() || !editor.HasSelection()) return editor.FillSelectionMask(buffer);
  ScaledRows rows(editor.GetSelection(), bounds.left, bounds.right, scale);
  buffer.Materialize();
  for (int32_t y = bounds.top; y < bounds.bottom; ++y)
    std::ranges::copy(rows.Get(y), buffer.GetAddress({bounds.left, y}));
}

void FillSelectionEdgeMask(const ImageEditor& editor, const GRect& rect, float scale, ptrdiff_t row_bytes,
                           uint8_t* bitmap) {
  if (rect.IsEmpty()) return;
  // Set bits mean no outline, so a view without one is finished after this.
  std::fill_n(bitmap, row_bytes * rect.Height(), uint8_t{255});
  if (!editor.HasSelectionAbove(ImageEditor::kHalfSelected)) return;
  // One more column on either side gives the pixels at the border their neighbours. Pixel x of the
  // rectangle is therefore at x + 1 in the rows.
  ScaledRows rows(editor.GetSelection(), rect.left - 1, rect.right + 1, scale);
  std::vector<uint8_t> above = rows.Get(rect.top - 1), row = rows.Get(rect.top);
  for (int32_t y = rect.top; y < rect.bottom; ++y, bitmap += row_bytes) {
    const std::vector<uint8_t>& below = rows.Get(y + 1);
    // The neighbours are scaled pixels too, which keeps the outline one pixel of the view wide at
    // any zoom. Pixel 10 clears 0x20 in byte 1.
    for (size_t x = 0; x < size_t(rect.Width()); ++x)
      if (row[x + 1] > ImageEditor::kHalfSelected &&
          std::min({row[x], row[x + 2], above[x + 1], below[x + 1]}) <= ImageEditor::kHalfSelected)
        bitmap[x / 8] &= uint8_t(~(0x80 >> x % 8));
    // `below` refers to the buffer inside `rows`, so it is copied before the next `Get` changes
    // it.
    above.swap(row);
    row = below;
  }
}

}  // namespace Tamarind
