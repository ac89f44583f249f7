/*
 * Builds the list of view options from a plain state, and translates the ID of a chosen entry back
 * into its meaning. Commands, colour methods, download rates and zooms share one range of numbers,
 * so a new ID must differ from those of all other kinds. ListViewMenu sets the order and adds the
 * separators, partly through AddMethods and AddZooms.
 */
#include "ui/panes/view_menu.h"

#include <algorithm>
#include <cmath>

#include "ui/panes/annotations/download_time.h"

namespace {

using Entries = std::vector<ViewMenuEntry>;

// Indexed by the number of the method, so the order must be that of ColorCompMethod.
constexpr const char* kMethodKeys[kColorCompMethodCount] = {
    "$$$/Trimwell/ViewOptionsMenu/UncompColor=Uncompensated Color",
    "$$$/Trimwell/ViewOptionsMenu/WindowsColor=Standard Windows Color",
    "$$$/Trimwell/ViewOptionsMenu/MacintoshColor=Standard Macintosh Color",
    "$$$/Trimwell/ViewOptionsMenu/VandelColor=Use Document Color Profile",
};

struct Zoom {
  double zoom;
  const char* key;

  // Cuts off the fraction: 0.125 becomes 12. Two zooms with the same whole percent would get the
  // same ID.
  constexpr int32_t GetID() const { return int32_t(zoom * 100); }
};
constexpr Zoom kZooms[] = {
    {16, "$$$/Trimwell/ImageContextMenu/Zoom1600=1600%"},  {8, "$$$/Trimwell/ImageContextMenu/Zoom800=800%"},
    {4, "$$$/Trimwell/ImageContextMenu/Zoom400=400%"},     {3, "$$$/Trimwell/ImageContextMenu/Zoom300=300%"},
    {2, "$$$/Trimwell/ImageContextMenu/Zoom200=200%"},     {1, "$$$/Trimwell/ImageContextMenu/Zoom100=100%"},
    {0.5, "$$$/Trimwell/ImageContextMenu/Zoom50=50%"},     {0.25, "$$$/Trimwell/ImageContextMenu/Zoom25=25%"},
    {0.125, "$$$/Trimwell/ImageContextMenu/Zoom12=12.5%"},
};

void AddMethods(const ViewMenuState& state, Entries& entries) {
  // Starts behind method 0: if that is the only one that can be drawn, there is no choice, and the
  // group goes with its separator.
  if (std::none_of(state.can_draw.begin() + 1, state.can_draw.end(), std::identity())) return;
  for (int method = 0; method < kColorCompMethodCount; ++method)
    entries.push_back({kMethodKeys[method], ViewCommand::kFirstColorCompMethod + method,
                       state.pane && state.pane->method == ColorCompMethod(method),
                       state.pane && state.can_draw[size_t(method)]});
  entries.push_back({});
}

void AddZooms(const ViewMenuState& state, Entries& entries) {
  // Zooms are compared with some play, since a computed one may miss the listed value by a
  // rounding error.
  constexpr double kTolerance = 0.0001;
  // The download rates before this group end without a separator, so it brings its own.
  entries.push_back({});
  for (const Zoom& entry : kZooms)
    entries.push_back({entry.key, entry.GetID(), state.pane && std::abs(state.pane->zoom - entry.zoom) < kTolerance});
  entries.push_back({});
  entries.push_back({"$$$/Trimwell/ImageContextMenu/ZoomToFit=Fit on Screen", ViewCommand::kZoomToFit});
}

}  // namespace

std::optional<ColorCompMethod> ViewCommand::GetColorCompMethod(int32_t id) {
  // IDs from 2 up, one for each method. More methods must not reach kHideAutoSlices at 7.
  if (id < kFirstColorCompMethod || id >= kFirstColorCompMethod + kColorCompMethodCount) return std::nullopt;
  return ColorCompMethod(id - kFirstColorCompMethod);
}

std::optional<double> ViewCommand::GetZoom(int32_t id) {
  // Looks the ID up instead of dividing by 100, so 12 gives 0.125 and not 0.12.
  const auto found = std::ranges::find(kZooms, id, &Zoom::GetID);
  return found != std::end(kZooms) ? std::optional(found->zoom) : std::nullopt;
}

// The rate found has to match exactly, or the ID isn't a rate's.
bool ViewCommand::IsDownloadRate(int32_t id) { return FindDownloadRate(id).bits_per_second == id; }

std::vector<ViewMenuEntry> ListViewMenu(const ViewMenuState& state, bool with_zooms) {
  // Without a pane, or with one that isn't optimized, the entry stays in the list but is disabled
  // and unchecked.
  const bool can_dither = state.pane && state.pane->optimized;
  Entries entries{
      {"$$$/Trimwell/ViewOptionsMenu/BrowserDither=Browser Dither", ViewCommand::kBrowserDither,
       can_dither && state.pane->browser_dither, can_dither},
      {},
      {"$$$/Trimwell/ViewOptionsMenu/HideAutoSlices=Hide Auto Slices", ViewCommand::kHideAutoSlices,
       !state.shows_auto_slices},
      {},
  };
  AddMethods(state, entries);
  for (const DownloadRate& rate : GetDownloadRates())
    entries.push_back({rate.menu_key, rate.bits_per_second, rate.bits_per_second == state.download_speed});
  if (with_zooms) AddZooms(state, entries);
  return entries;
}
