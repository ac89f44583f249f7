#include "optimise/pixel_rows.h"

#include <algorithm>
#include <vector>

#include "framework/core/progress_scope.h"

namespace {

constexpr int64_t kChunkPixels = 1 << 20;  // worked on at once

class RowBuffer {
 public:
  void Read(const GRect& rect, const Tamarind::ImageTileArray& source, const Tamarind::Channel* weights) {
    rect_ = rect;
    pixels_.resize(size_t(rect.Area()));
    if (weights) weights_.resize(size_t(rect.Area()));
    source.ReadInterleaved(rect, pixels_.data(), RowBytes());
    if (weights) weights->ReadPixels(rect, weights_.data(), rect.Width(), 1, Tamarind::EdgeMode::kRepeat);
  }

  // Colours between the runs may be far from all of the palette, and what dithering makes of that would be seen below
  // them. The pixels beside them go on in their place.
  void FillGaps(std::span<const GRect> runs) {
    for (size_t start = 0; start < pixels_.size(); start += size_t(rect_.Width())) {
      NativeQuad* const row = pixels_.data() + start;
      int32_t end = 0;  // of the run before
      for (const GRect& run : runs) {
        const int32_t left = run.left - rect_.left;
        std::fill(row + end, row + left, row[end > 0 ? end - 1 : left]);
        end = run.right - rect_.left;
      }
      if (end > 0) std::fill(row + end, row + rect_.Width(), row[end - 1]);
    }
  }

  void Write(std::span<const GRect> runs, const PixelStore& store) const {
    for (const GRect& run : runs) {
      store({run.left, rect_.top, run.right, rect_.bottom}, pixels_.data() + (run.left - rect_.left), RowBytes());
    }
  }

  PixelRows Rows(LProgressScope& progress) {
    return {rect_, pixels_.data(), weights_.empty() ? nullptr : weights_.data(), &progress};
  }

 private:
  ptrdiff_t RowBytes() const { return ptrdiff_t{rect_.Width()} * ptrdiff_t{sizeof(NativeQuad)}; }

  GRect rect_;
  std::vector<NativeQuad> pixels_;
  std::vector<uint8_t> weights_;
};

}  // namespace

void PixelRows::Report(double done) const {
  if (progress) progress->SetProgress(done);
}

void ProcessPixelRows(const Tamarind::ImageTileArray& source, const GRegion& region, const Tamarind::Channel* weights,
                      const PixelWork& work, const PixelStore& store, LProgressScope* progress) {
  const GRect& bounds = region.GetBounds();
  const int32_t rows_at_once = int32_t(std::max<int64_t>(1, kChunkPixels / std::max(1, bounds.Width())));
  RowBuffer buffer;
  for (GRegionRowIterator rows(region); rows.Next();) {
    const GRegionBand& band = rows.Band();
    for (int32_t top = band.top; top < band.bottom; top += rows_at_once) {
      const int32_t bottom = std::min(band.bottom, top + rows_at_once);
      buffer.Read({bounds.left, top, bounds.right, bottom}, source, weights);
      buffer.FillGaps(band.runs);
      LProgressScope step(progress, double(bottom - bounds.top) / bounds.Height());
      work(buffer.Rows(step));
      step.SetProgress(1);
      buffer.Write(band.runs, store);
    }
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
