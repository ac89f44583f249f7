#include "formats/jpeg/codec/entropy/jpeg_scan_scripts.h"

#include <span>
#include <string_view>

#include "formats/jpeg/codec/jpeg_codec.h"

namespace {

// A band of coefficients for some components, of which a picture takes those that it has. The DC coefficients of all
// components share a scan; in other bands each has its own.
struct Step {
  std::string_view components;
  uint8_t first_coefficient, last_coefficient, already_sent, lowest_bit, ac_table;
  bool mark_end;
};

// Sharp at once, in two bands.
constexpr Step kLevel1[] = {{"0", 0, 0, 0, 0, 0, false},
                            {"12", 1, 5, 0, 0, 0, true},
                            {"03", 1, 5, 0, 0, 0, true},
                            {"12", 6, 63, 0, 0, 2, false},
                            {"03", 6, 63, 0, 0, 1, true}};

// The lowest bit of the AC coefficients comes last.
constexpr Step kLevel2[] = {{"0", 0, 0, 0, 0, 0, false},
                            {"1203", 1, 5, 0, 1, 0, true},
                            {"12", 6, 63, 0, 1, 2, false},
                            {"03", 6, 63, 0, 1, 1, true},
                            {"1203", 1, 63, 1, 0, 3, true}};

// The two lowest bits come in scans of their own.
constexpr Step kLevel3[] = {{"0", 0, 0, 0, 1, 0, false},     {"0312", 1, 5, 0, 2, 0, true},
                            {"12", 6, 63, 0, 2, 2, false},   {"03", 6, 63, 0, 2, 1, true},
                            {"0312", 1, 63, 2, 1, 3, false}, {"0", 0, 0, 1, 0, 0, true},
                            {"0312", 1, 63, 1, 0, 3, true}};

// Sharp at once, in four bands.
constexpr Step kLevel4[] = {{"0", 0, 0, 0, 0, 0, false},
                            {"1203", 1, 2, 0, 0, 0, true},
                            {"1203", 3, 5, 0, 0, 1, true},
                            {"1203", 6, 14, 0, 0, 2, true},
                            {"1203", 15, 63, 0, 0, 3, true}};

constexpr std::span<const Step> kLevels[kMaxProgressiveLevel] = {kLevel1, kLevel2, kLevel3, kLevel4};

void AddScans(const Step& step, int components, std::vector<JpegScan>& scans) {
  const uint8_t together = uint8_t(step.first_coefficient == 0 ? components : 1);
  // A grey picture refines with the table that colour would have taken.
  const uint8_t ac_table = components == 1 && step.already_sent > 0 && step.first_coefficient > 0 ? 2 : step.ac_table;
  const size_t before = scans.size();
  for (const char digit : step.components)
    if (const uint8_t component = uint8_t(digit - '0'); component < components)
      scans.push_back({component, together, step.first_coefficient, step.last_coefficient, step.already_sent,
                       step.lowest_bit, ac_table, false});
  if (scans.size() > before) scans.back().mark_end = step.mark_end;
}

}  // namespace

std::vector<JpegScan> MakeScanScript(int components, int level) {
  if (level == 0) return {{0, uint8_t(components), 0, kBlockArea - 1, 0, 0, 0, false}};
  CheckJpeg(level > 0 && level <= kMaxProgressiveLevel && components != 2, "no such order of scans");
  std::vector<JpegScan> scans;
  for (const Step& step : kLevels[level - 1]) AddScans(step, components, scans);
  if (components == 1 && level == 1) scans.front().mark_end = true;  // which makes three previews of three scans
  return scans;
}
