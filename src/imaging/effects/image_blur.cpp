/*
 * Blurs tiled channels in two one-dimensional passes, along the rows and then along the columns,
 * each reading a channel and writing the result back to it. A ChannelPass takes in the rectangle
 * with the blur's margin as one flat buffer before it writes anything, so that pieces already
 * written don't feed into the neighbours of later ones. BlurImageTileArray does this to the colour
 * channels of a copy, BlurChannel to the given channel itself.
 */
#include "imaging/effects/image_blur.h"

#include <algorithm>
#include <memory>

#include "foundation/parallel.h"
#include "foundation/regions/grect_tile_iterator.h"
#include "foundation/regions/rect_fitting.h"
#include "foundation/rounding.h"
#include "framework/core/progress_scope.h"
#include "imaging/effects/gaussian_blur.h"
#include "imaging/pixels/tiles/channel_bands.h"

namespace {

using Tamarind::Channel;

enum class Direction { kRows, kColumns };

std::unique_ptr<uint8_t[]> AllocatePixels(const GRect& rect) {
  return std::make_unique_for_overwrite<uint8_t[]>(static_cast<size_t>(rect.Area()));
}

// Blurs the rectangle of a channel in one direction. It is divided into pieces of whole lines, after each of which the
// user can cancel, and these into strips for the cores.
class ChannelPass {
 public:
  ChannelPass(const GaussianBlur& blur, const GRect& rect, Direction direction)
      : blur_(blur),
        rect_(rect),
        direction_(direction),
        around_(GrownBy(rect, blur.GetMargin())),
        strip_lines_(GetStripLines(direction == Direction::kRows ? rect.Width() : rect.Height())) {}

  void Run(Channel& channel, LProgressScope& progress) {
    LProgressScope reading(&progress, 0.2);
    const auto source = ReadChannelInBands(channel, around_, Tamarind::EdgeMode::kRepeat, reading);

    LProgressScope blurring(&progress);
    GRectTileIterator piece = DivideIntoLines(rect_, kPieceStrips * strip_lines_);
    // One buffer serves all pieces, so no later piece may be larger than the first.
    const auto blurred = AllocatePixels(*piece);
    for (int64_t done = 0; piece.More(); piece.Next()) {
      BlurPiece(*piece, source.get(), blurred.get());
      channel.WritePixels(*piece, blurred.get(), (*piece).Width());
      done += (*piece).Area();
      blurring.SetProgress(static_cast<double>(done) / static_cast<double>(rect_.Area()));
    }
  }

 private:
  static constexpr int32_t kPieceStrips = 8;
  static constexpr int32_t kStripArea = 1 << 17;  // less isn't worth a thread
  static constexpr int32_t kLineBlock = 32;       // lines that are blurred together

  // Gives whole blocks of lines with at most kStripArea pixels, but at least one block. A length
  // of 1000 gives 131072 / 1000 = 131, cut to 128 lines; one of 10000 gives 13, cut to 0 and
  // raised to 32. The length must not be 0, so empty rectangles have to be turned away before a
  // ChannelPass is made.
  static int32_t GetStripLines(int32_t length) {
    return std::max(kLineBlock, kStripArea / length / kLineBlock * kLineBlock);
  }

  GRectTileIterator DivideIntoLines(const GRect& rect, int32_t lines) const {
    return direction_ == Direction::kRows ? GRectTileIterator(rect, rect.Width(), lines)
                                          : GRectTileIterator(rect, lines, rect.Height());
  }

  void BlurPiece(const GRect& piece, const uint8_t* source, uint8_t* blurred) const {
    const int32_t lines = direction_ == Direction::kRows ? piece.Height() : piece.Width();
    ParallelFor(DivideUp(lines, strip_lines_), [&](int64_t index) {
      const auto start = static_cast<int32_t>(index) * strip_lines_;
      const int32_t end = std::min(lines, start + strip_lines_);
      GRect strip = piece;
      if (direction_ == Direction::kRows) {
        strip.top = piece.top + start;
        strip.bottom = piece.top + end;
      } else {
        strip.left = piece.left + start;
        strip.right = piece.left + end;
      }
      // The planes differ in origin and width: the source includes the margin, the result is just
      // the piece. Strips share no output pixels, so the threads need no lock.
      const uint8_t* from = source + OffsetIn(around_, strip);
      uint8_t* to = blurred + OffsetIn(piece, strip);
      if (direction_ == Direction::kRows) {
        blur_.BlurRows(from, to, strip.Height(), strip.Width(), around_.Width(), piece.Width());
      } else {
        blur_.BlurColumns(from, to, strip.Height(), strip.Width(), around_.Width(), piece.Width());
      }
    });
  }

  static ptrdiff_t OffsetIn(const GRect& plane, const GRect& part) {
    // The row difference is widened first, so that the product can exceed 32 bits. In a plane at
    // left 10, top 20 and 100 wide, a part at left 12, top 23 begins at 3 * 100 + 2 = 302.
    return (ptrdiff_t{part.top} - plane.top) * plane.Width() + (part.left - plane.left);
  }

  const GaussianBlur& blur_;
  GRect rect_;
  Direction direction_;
  GRect around_;
  int32_t strip_lines_;
};

}  // namespace

Tamarind::ImageTileArray BlurImageTileArray(const Tamarind::ImageTileArray& source, float sigma, const GRect& rect,
                                            LProgressScope* progress) {
  Tamarind::ImageTileArray result = source;
  const GaussianBlur blur(sigma);
  if (rect.IsEmpty() || !blur.ChangesAnything()) return result;

  LProgressScope whole(progress);
  const int passes = 2 * result.GetColorChannelCount();
  int pass = 0;
  for (int channel = 0; channel < result.GetColorChannelCount(); ++channel) {
    // The second direction reads what the first one wrote.
    for (const Direction direction : {Direction::kRows, Direction::kColumns}) {
      // The fraction is cumulative: with three colour channels the six steps end at 1/6, 2/6 and
      // so on up to 1.
      LProgressScope step(&whole, static_cast<double>(++pass) / passes);
      ChannelPass(blur, rect, direction).Run(result.GetChannel(channel), step);
    }
  }
  return result;
}

void BlurChannel(Channel& channel, const GRect& rect, double sigma, LProgressScope* progress) {
  const size_t taps = BuildFineGaussianWeights(sigma).size();
  const GRect area = GrownBy(rect, static_cast<int32_t>(taps / 2));
  // The fine weights decide here whether the blur is narrow: 13 of them, 6 pixels to either side,
  // still are, more are not.
  const GaussianBlur blur(static_cast<float>(sigma), taps <= GaussianBlur::kMaxTaps);
  if (area.Overlaps(channel.GetBounds()) && blur.ChangesAnything()) {
    LProgressScope rows(progress, 0.5);
    // This pass already covers the grown area, because the columns then need blurred rows above
    // and below `rect` as well.
    ChannelPass(blur, area, Direction::kRows).Run(channel, rows);
    LProgressScope columns(progress);
    ChannelPass(blur, area, Direction::kColumns).Run(channel, columns);
  }
  if (progress) progress->SetProgress(1);
}
