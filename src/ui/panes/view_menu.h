// The options of a view, as its two menus list them: the one beside the tabs, and the one at the pointer.
#pragma once

#include <array>
#include <cstdint>
#include <optional>
#include <vector>

#include "ui/panes/color_comp_method.h"

// IDs of entries. Those of download rates are their bits a second, those of zooms their percent.
namespace ViewCommand {
inline constexpr int32_t kBrowserDither = 1;
inline constexpr int32_t kFirstColorCompMethod = 2;
inline constexpr int32_t kHideAutoSlices = 7;
inline constexpr int32_t kZoomToFit = 0x7FFFFFFF;

std::optional<ColorCompMethod> GetColorCompMethod(int32_t id);
std::optional<double> GetZoom(int32_t id);
bool IsDownloadRate(int32_t id);
}  // namespace ViewCommand

struct ViewMenuState {
  struct Pane {
    bool optimized = false;
    bool browser_dither = false;
    ColorCompMethod method = ColorCompMethod::kNone;
    double zoom = 1;
  };

  std::optional<Pane> pane;
  std::array<bool, kColorCompMethodCount> can_draw{};  // by method
  bool shows_auto_slices = true;
  int32_t download_speed = 0;
};

struct ViewMenuEntry {
  const char* key = nullptr;  // none for a separator
  int32_t id = 0;
  bool checked = false;
  bool enabled = true;
};

// Which entries there are depends on `can_draw` alone: colours are left out when there is no choice.
std::vector<ViewMenuEntry> ListViewMenu(const ViewMenuState& state, bool with_zooms);
