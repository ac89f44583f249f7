// What each pane shows when a view is entered.
#pragma once

#include <functional>
#include <optional>
#include <string>
#include <vector>

#include "target_settings/optimization_settings.h"

namespace Vireo {
class SliceList;
}

// The document as it is, or as some settings make it.
struct ImagePaneTarget {
  bool optimized = false;
  bool browser_dither = false;  // as a browser with 216 colours shows it
  COptimizationSettings settings;

  static ImagePaneTarget Original() { return {}; }
  static ImagePaneTarget Optimized(const COptimizationSettings& settings, bool browser_dither = false) {
    return {true, browser_dither, settings};
  }
};

// The preferences of the pane in a slot from 0 to 3.
std::string GetBrowserDitherKey(int slot);
std::string GetColorCompMethodKey(int slot);

// A smaller variant of the settings, to compare them with: the one at `position` (from 1) of `count` (up to 3).
TargetSettings MakeAutoVariant(const TargetSettings& settings, int position, int count);
COptimizationSettings MakeAutoSettings(const COptimizationSettings& settings, const Vireo::SliceList& slices,
                                       int position, int count);

using NamedSettingsFinder = std::function<std::optional<TargetSettings>(const NanoTrellis::UnicodeString& name)>;

// The targets that the preferences ask for in a view of 1, 2 or 4 panes, which show `targets` now. A preference names
// the original, the current settings, a variant of them, or named settings; any other counts as the current settings.
// The first pane has no variant: it keeps its target instead.
std::vector<ImagePaneTarget> ChoosePaneTargets(std::vector<ImagePaneTarget> targets,
                                               const COptimizationSettings& current, const Vireo::SliceList& slices,
                                               const NamedSettingsFinder& find_named);
