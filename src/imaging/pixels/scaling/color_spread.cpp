#include "imaging/pixels/scaling/color_spread.h"

#include <algorithm>
#include <array>
#include <vector>

#include "foundation/parallel.h"
#include "imaging/pixels/scaling/extend_borders.h"
#include "imaging/pixels/scaling/line_bands.h"
#include "imaging/suites/progress_steps.h"
#include "imaging/suites/support_error.h"

using Tamarind::Channel;
using Tamarind::ImageTileArray;
using Tamarind::kAlphaChannel;

namespace {

std::vector<uint8_t> Read(const Channel& channel, const VRect& rect) { return ReadBand(channel, rect, false, 0); }

// A line of pixels in one of the four directions.
struct Line {
  ptrdiff_t first;
  ptrdiff_t step;
  int32_t count;

  Line Reversed() const { return {first + (count - 1) * step, -step, count}; }
};

// Carries colours along a line. Opaque pixels have the strength 255; a colour loses 1 with each pixel it is carried,
// and gives way to a stronger one. Pixels before the first opaque one keep theirs until a sweep comes from the other
// side.
void Sweep(const Line& line, uint8_t* strengths, const std::vector<uint8_t*>& planes) {
  ptrdiff_t source = line.first;
  uint8_t strength = strengths[source];
  for (int32_t i = 1; i < line.count; ++i) {
    const ptrdiff_t here = line.first + i * line.step;
    if (strength > 1) --strength;
    if (strength == 0 || strengths[here] > strength) {
      source = here;
      strength = strengths[here];
    } else {
      for (uint8_t* plane : planes) plane[here] = plane[source];
      strengths[here] = strength;
    }
  }
}

// All rows both ways, then all columns.
void SweepAll(VPoint size, std::vector<uint8_t>& strengths, std::vector<std::vector<uint8_t>>& colors) {
  std::vector<uint8_t*> planes;
  for (auto& color : colors) planes.push_back(color.data());
  const auto sweep_both_ways = [&](const Line& line) {
    Sweep(line, strengths.data(), planes);
    Sweep(line.Reversed(), strengths.data(), planes);
  };
  ParallelRows(size.v, size.h, [&](int64_t y) { sweep_both_ways({y * size.h, 1, size.h}); });
  VDProgressScope::UpdateCurrent();
  ParallelRows(size.h, size.v, [&](int64_t x) { sweep_both_ways({x, size.h, size.v}); });
}

std::vector<int> GetActiveSlots(const PlaneArray& sources, const PlaneArray& destinations) {
  std::vector<int> slots;
  for (int slot = 0; slot < PlaneArray::kTransparencySlot; ++slot) {
    if (sources[slot] && destinations[slot] && sources[slot] != destinations[slot]) slots.push_back(slot);
  }
  return slots;
}

}  // namespace

void SpreadColors(ImageTileArray& image) {
  const GRect bounds = image.GetBounds();
  if (bounds.IsEmpty() || image.IsOpaque() || image.IsTransparent(bounds)) return;
  const VRect area = ToVRect(bounds);
  std::vector<uint8_t> strengths = Read(image.GetChannel(kAlphaChannel), area);
  for (uint8_t& strength : strengths) strength = strength != 0 ? 255 : 0;
  std::vector<std::vector<uint8_t>> colors;
  for (int i = 0; i < image.GetColorChannelCount(); ++i) colors.push_back(Read(image.GetChannel(i), area));
  SweepAll(area.GetSize(), strengths, colors);
  for (int i = 0; i < image.GetColorChannelCount(); ++i)
    image.GetChannel(i).WritePixels(bounds, colors[size_t(i)].data(), area.Width());
}

void PrepareColourWithThreshold(const PlaneArray& sources, const PlaneArray& destinations,
                                const CountedBlockRef& transparency, uint8_t threshold) {
  if (!transparency) return;
  const VRect area = destinations.GetBounds().Intersection(GetPlaneBounds(*transparency));
  if (area.IsEmpty()) return;
  const CountedBlockRef mask = MakeZeroPlane(area);
  CopyPlane(*mask, *transparency);
  std::array<uint8_t, 256> is_opaque{};
  std::fill(is_opaque.begin() + threshold, is_opaque.end(), 255);
  ApplyPlaneLUT(*mask, is_opaque);
  SpreadColourUnderMask(*mask, sources, destinations, area, 0);
}

void SpreadColourUnderMask(PixelPlane& mask, const PlaneArray& sources, const PlaneArray& destinations,
                           const VRect& rect, int16_t error_code) {
  if (!sources.FirstPlane() || !destinations.FirstPlane()) return;
  const std::vector<int> slots = GetActiveSlots(sources, destinations);
  const VRect bounds = destinations.GetBounds();
  const VRect area =
      bounds.Intersection(sources.GetBounds()).Intersection(GetPlaneContentBounds(mask)).Intersection(rect);
  if (area.IsEmpty() && error_code != 0) ThrowVDSupportError(error_code);

  StVDProgressStep spreading(0.8);
  if (area.IsEmpty() || IsPlaneAll255(mask, area)) {
    for (const int slot : slots) CopyPlane(*destinations[slot], *sources[slot]);
  } else if (!slots.empty()) {
    std::vector<uint8_t> strengths = Read(PlaneToChannel(mask), area);
    std::vector<std::vector<uint8_t>> colors;
    for (const int slot : slots) colors.push_back(Read(PlaneToChannel(*sources[slot]), area));
    SweepAll(area.GetSize(), strengths, colors);
    WritePlanePixels(mask, area, strengths.data(), area.Width());
    for (size_t i = 0; i < slots.size(); ++i)
      WritePlanePixels(*destinations[slots[i]], area, colors[i].data(), area.Width());
  }
  spreading.Close();

  int64_t done = 0;
  for (const int slot : slots) {
    VDProgressScope::StepCurrentByCount(1, done, std::ssize(slots));
    ExtendBorders(*destinations[slot], area, bounds);
    VDProgressScope::PopSubRange();
  }
}
