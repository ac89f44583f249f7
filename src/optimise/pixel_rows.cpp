#include "optimise/pixel_rows.h"

#include <algorithm>
#include <vector>

#include "foundation/parallel.h"
#include "framework/core/progress_scope.h"

namespace {

constexpr int64_t kChunkPixels = 1 << 20;

// Rows of a region that hold the same runs, as many as are worked on at once.
struct Chunk {
  GRect rect;  // as wide as the region's bounds
  std::span<const GRect> runs;
};

std::vector<Chunk> CutIntoChunks(const GRegion& region) {
  const GRect& bounds = region.GetBounds();
  const int32_t rows = int32_t(std::max<int64_t>(1, kChunkPixels / std::max(1, bounds.Width())));
  std::vector<Chunk> chunks;
  for (GRegionRowIterator bands(region); bands.Next();) {
    const GRegionBand& band = bands.Band();
    for (int32_t top = band.top; top < band.bottom; top += rows) {
      chunks.push_back({{bounds.left, top, bounds.right, std::min(band.bottom, top + rows)}, band.runs});
    }
  }
  return chunks;
}

class RowBuffer {
 public:
  void Read(const GRect& rect, const Tamarind::ImageTileArray& source, const Tamarind::Channel* weights) {
    rect_ = rect;
    pixels_.resize(size_t(rect.Area()));
    if (weights) weights_.resize(size_t(rect.Area()));
    constexpr int32_t kRows = Tamarind::Channel::kTileSize;
    ParallelFor((rect.Height() + kRows - 1) / kRows, [&](int64_t piece) {
      const int32_t top = rect.top + int32_t(piece) * kRows;
      const GRect part{rect.left, top, rect.right, std::min(rect.bottom, top + kRows)};
      const ptrdiff_t start = ptrdiff_t(piece) * kRows * rect.Width();
      source.ReadInterleaved(part, pixels_.data() + start, RowBytes());
      if (weights) {
        weights->ReadPixels(part, weights_.data() + start, rect.Width(), 1, Tamarind::EdgeMode::kRepeat);
      }
    });
  }

  void Write(std::span<const GRect> runs, const PixelStore& store) const {
    for (const GRect& run : runs) {
      store({run.left, rect_.top, run.right, rect_.bottom}, pixels_.data() + (run.left - rect_.left), RowBytes());
    }
  }

  PixelRows Rows() { return {rect_, pixels_.data(), weights_.empty() ? nullptr : weights_.data()}; }

 private:
  ptrdiff_t RowBytes() const { return ptrdiff_t{rect_.Width()} * ptrdiff_t{sizeof(NativeQuad)}; }

  GRect rect_;
  std::vector<NativeQuad> pixels_;
  std::vector<uint8_t> weights_;
};

}  // namespace

void ProcessPixelRows(const Tamarind::ImageTileArray& source, const GRegion& region, const Tamarind::Channel* weights,
                      const PixelWork& work, const PixelStore& store, LProgressScope* progress) {
  const GRect& bounds = region.GetBounds();
  RowBuffer buffer;
  for (const Chunk& chunk : CutIntoChunks(region)) {
    buffer.Read(chunk.rect, source, weights);
    work(buffer.Rows());
    buffer.Write(chunk.runs, store);
    if (progress) progress->SetProgress(double(chunk.rect.bottom - bounds.top) / bounds.Height());
  }
}

void ProcessPixelRows(const Tamarind::ImageTileArray& source, Tamarind::ImageTileArray& destination,
                      const GRegion& region, const Tamarind::Channel* weights, const PixelWork& work,
                      LProgressScope* progress) {
  const auto store = [&](const GRect& rect, const NativeQuad* pixels, ptrdiff_t row_bytes) {
    destination.WriteInterleaved(rect, pixels, row_bytes);
  };
  ProcessPixelRows(source, region, weights, work, store, progress);
}
