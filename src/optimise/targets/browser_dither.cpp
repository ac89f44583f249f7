#include "optimise/targets/browser_dither.h"

#include <memory>
#include <mutex>

#include "framework/core/progress_scope.h"
#include "optimise/dither/diffusion_quantizer.h"
#include "optimise/side_by_side.h"
#include "target_settings/color_tables/built_in_color_tables.h"
#include "target_settings/settings_comparison.h"

using Tamarind::ImageTileArray;

namespace {

constexpr int kBrowserDitherPercent = 88;

ImageTileArray DitherCell(const ImageTileArray& source, const GRect& cell, bool dithers_transparency,
                          const std::shared_ptr<const CNearestColorCache>& search, LProgressScope& progress) {
  QuantizerTarget target{OutputColors(search->GetColorTable(), {}), MatteSpec(), nullptr};
  if (dithers_transparency) {
    target.transparency_dither =
        std::make_shared<CTransparencyDiffusionDither>(target.matte, cell.Width(), kBrowserDitherPercent, true);
  }
  CDiffusionQuantizer quantizer(std::move(target), search, cell.Width(), kBrowserDitherPercent, true);
  ImageTileArray dithered = MakeTransparentPixels(cell);
  ProcessPixelRows(
      source, dithered, cell, nullptr, [&](const PixelRows& rows) { quantizer.QuantizeRows(rows); }, &progress);
  return dithered;
}

}  // namespace

TargetResult MakeBrowserDitheredTarget(const TargetRequest& request, const TargetResult& plain,
                                       LProgressScope* progress) {
  const GRect& bounds = request.region.GetBounds();
  ImageTileArray source = MakeTransparentPixels(bounds), pixels = source;
  LProgressScope expanding(progress, 0.1);
  plain.CopyTo(source, request.region, &expanding);
  const auto search = std::make_shared<const CNearestColorCache>(MakeWebColorTable(), bounds.Area());
  const bool dithers_transparency = UsesTransparencyDither(request.settings);

  const std::span<const GRect> cells = request.GetCells();
  std::mutex writing;
  const auto dither = [&](int64_t i, LProgressScope& step) {
    const GRect& cell = cells[size_t(i)];
    const ImageTileArray dithered = DitherCell(source, cell, dithers_transparency, search, step);
    const std::lock_guard lock(writing);
    pixels.CopyFrom(dithered, cell, cell.Origin());
  };
  LProgressScope dithering(progress);
  RunSideBySide(int64_t(cells.size()), dither, &dithering);
  return {.pixels = pixels};
}
