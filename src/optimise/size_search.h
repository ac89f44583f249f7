// Finds the best settings whose file fits into a number of bytes: the highest JPEG quality, or the most colours.
#pragma once

#include <cstdint>
#include <functional>
#include <optional>

#include "optimise/photo_analyzer.h"
#include "target_settings/target_settings.h"

inline constexpr int kMostSizeMeasures = 10;  // in one search

// The bytes that a target takes with these settings. Its failure ends the search.
using SizeMeasure = std::function<int64_t(const TargetSettings& settings)>;

// Whether the format has a number to search: not PNG-24 and WBMP.
bool CanSearchFileSize(const TargetSettings& settings);

// The settings with that number as high as the budget allows, or with the smallest file that was seen when nothing
// fits: fewer colours don't always save bytes, least of all with loss. A size that hits the budget exactly ends the
// search. With `picture` the format becomes JPEG for an opaque photograph and GIF for anything else; without it,
// settings that have nothing to search come back as they are.
TargetSettings SearchFileSize(TargetSettings settings, const std::optional<CPhotoAnalyzer::Result>& picture,
                              int64_t budget, const SizeMeasure& measure);

// The settings with that number as low as it goes.
TargetSettings GetSmallestSettings(TargetSettings settings, const std::optional<CPhotoAnalyzer::Result>& picture);
