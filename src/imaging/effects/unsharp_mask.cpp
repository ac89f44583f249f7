/*
 * Sharpens by pushing each pixel away from its blurred value. The blur goes into a second picture,
 * whose tiles are then overwritten with the sharpened levels, while the prepared copy keeps the
 * unblurred ones to compare with. A table made once per call turns each difference into a
 * correction.
 */
#include "imaging/effects/unsharp_mask.h"

#include <algorithm>
#include <vector>

#include "framework/core/progress_scope.h"
#include "imaging/effects/image_blur.h"
#include "imaging/pixels/scaling/color_spread.h"
#include "imaging/suites/row_loops.h"
#include "imaging/suites/sample_math.h"

using Tamarind::ImageTile;
using Tamarind::ImageTileArray;

namespace {

constexpr float kMinRadius = 0.1f;
constexpr float kMaxRadius = 250;
constexpr int32_t kMaxAmount = 500;

void ApplyUnsharpTable(PlaneRows<const uint8_t> unblurred, PlaneRows<uint8_t> blurred, int32_t rows, int32_t columns,
                       const UnsharpTable& table) {
  // The index is the blurred level less the old one, moved up from -255..255 to 0..510.
  const auto sharpen = [&](uint8_t old, uint8_t& level) { level = Clamp8(old - table[size_t(level - old + 255)]); };
  ForSamples(rows, columns, sharpen, unblurred, blurred);
}

}  // namespace

UnsharpTable MakeUnsharpTable(int32_t amount, int32_t threshold) {
  constexpr int kFractionBits = 12;
  const int32_t step = (std::clamp(amount, 1, kMaxAmount) << kFractionBits) / 100;
  threshold = Clamp8(threshold);
  UnsharpTable table;
  for (int32_t difference = -255; difference <= 255; ++difference) {
    // Shrinking the change by the threshold, instead of just dropping small ones, avoids a jump
    // where it is passed. An amount of 50 makes the step 2048, so a difference of 10 becomes 5,
    // and a threshold of 3 leaves 2: a pixel of 100 with a blurred 110 ends at 98.
    const int32_t change = (difference * step + (1 << (kFractionBits - 1))) >> kFractionBits;
    table[size_t(difference + 255)] = change - std::clamp(change, -threshold, threshold);
  }
  return table;
}

ImageTileArray UnsharpMask(const ImageTileArray& source, const UnsharpMaskOptions& settings, const GRect& rect,
                           LProgressScope* progress) {
  ImageTileArray prepared = source;
  SpreadColors(prepared);
  const GRect area = rect.Intersection(source.GetBounds());
  if (area.IsEmpty()) return prepared;

  LProgressScope blurring(progress, 0.5);
  const float radius = std::clamp(settings.radius, kMinRadius, kMaxRadius);
  ImageTileArray result = BlurImageTileArray(prepared, radius, area, &blurring);

  LProgressScope sharpening(progress);
  const UnsharpTable table = MakeUnsharpTable(settings.amount, settings.threshold);
  std::vector<uint8_t> unblurred;
  // The buffer is reused from tile to tile, so these calls must not run at the same time.
  const auto sharpen = [&](ImageTile& tile) {
    unblurred.resize(static_cast<size_t>(tile.GetBounds().Area()));
    // Where the blur changed nothing, as in channels it doesn't touch, the difference is 0 and so
    // is its table entry, and the level stays.
    for (int channel = 0; channel < tile.GetChannelCount(); ++channel) {
      prepared.GetChannel(channel).ReadPixels(tile.GetBounds(), unblurred.data(), tile.GetWidth());
      ApplyUnsharpTable({unblurred.data(), tile.GetWidth()}, {tile.GetPlane(channel), tile.GetRowBytes()},
                        tile.GetHeight(), tile.GetWidth(), table);
    }
    return true;
  };
  result.ProcessTiles(area, sharpen, &sharpening);
  return result;
}
