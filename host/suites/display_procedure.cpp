#include "api/display_procedure.h"

#include <array>
#include <vector>

#include "host/documents/color_conversion.h"
#include "host/suites/procedures.h"

namespace {

constexpr int32_t kSquareSize = 8;
constexpr uint8_t kLightSquare = 255, kDarkSquare = 215;

// Red, green and blue of one row.
using Planes = std::array<std::vector<uint8_t>, 3>;

// The screen counts as sRGB.
const platform::SRGBTransform& GetTransform(int32_t kind) {
  Session& session = CurrentSession();
  auto& transforms = session.window->display_transforms;
  if (const auto found = transforms.find(kind); found != transforms.end()) return found->second;
  const Bytes profile = kind == kVDDisplayDocumentProfile ? session.document.profile
                        : kind == kVDDisplayGamma18       ? MakeProfile(1.8, kSRGBPrimaries)
                                                          : Bytes();
  return transforms.emplace(kind, platform::ColorProfile(profile)).first->second;
}

// `x` and `y` count from the map's corner.
void ReadRow(const VDPixelMap& map, int64_t x, int64_t y, Planes& planes) {
  const uint8_t* first = map.samples + y * map.row_bytes + x * map.column_bytes;
  for (std::vector<uint8_t>& plane : planes) {
    for (size_t i = 0; i < plane.size(); ++i) plane[i] = first[int64_t(i) * map.column_bytes];
    first += map.plane_bytes;
  }
}

void LayOverCheckerboard(const VDPixelMap& map, int64_t x, int64_t y, Planes& planes) {
  const VDPixelMask& mask = *map.mask;
  for (size_t i = 0; i < planes[0].size(); ++i, ++x) {
    const int opacity = mask.samples[y * mask.row_bytes + x * mask.column_bytes];
    if (opacity == 255) continue;
    const int square =
        ((x + map.mask_phase_column) ^ (y + map.mask_phase_row)) & kSquareSize ? kDarkSquare : kLightSquare;
    for (std::vector<uint8_t>& plane : planes)
      plane[i] = uint8_t((plane[i] * opacity + square * (255 - opacity) + 127) / 255);
  }
}

void Interleave(const Planes& planes, uint8_t* bgra) {
  for (size_t i = 0; i < planes[0].size(); ++i)
    for (uint8_t sample : {planes[2][i], planes[1][i], planes[0][i], uint8_t(255)}) *bgra++ = sample;
}

bool LiesInside(const VDRect& part, const VDRect& whole) {
  return part.top >= whole.top && part.left >= whole.left && part.bottom <= whole.bottom && part.right <= whole.right;
}

}  // namespace

VDError DisplayPixels(const VDPixelMap* map, const VDRect* source, int32_t row, int32_t column, void* drawer) {
  if (map == nullptr || source == nullptr || drawer == nullptr || map->samples == nullptr ||
      map->image_mode != kVDImageModeRGB || !LiesInside(*source, map->bounds))
    return kVDErrorBadParameter;
  const int32_t width = source->right - source->left, height = source->bottom - source->top;
  if (width <= 0 || height <= 0) return kVDNoError;
  return Guard([&] {
    const platform::SRGBTransform& transform = GetTransform(map->mask_kind);
    const size_t row_bytes = size_t(width) * 4;
    std::vector<uint8_t> pixels(row_bytes * size_t(height));
    Planes planes;
    planes.fill(std::vector<uint8_t>(size_t(width)));
    for (int32_t i = 0; i < height; ++i) {
      const int64_t x = source->left - map->bounds.left, y = source->top - map->bounds.top + i;
      ReadRow(*map, x, y, planes);
      if (transform.ChangesColors())
        transform.Convert(planes[0].data(), planes[1].data(), planes[2].data(), size_t(width));
      if (map->version == kVDPixelMapMasked && map->mask != nullptr) LayOverCheckerboard(*map, x, y, planes);
      Interleave(planes, &pixels[row_bytes * size_t(i)]);
    }
    CurrentSession().window->drawers.DrawPixels(static_cast<KVXDrawerHandle>(drawer), pixels.data(), int32_t(row_bytes),
                                                {column, row, column + width, row + height});
  });
}
