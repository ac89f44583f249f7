#include "host/export/format_losses.h"

#include <cstring>
#include <set>

#include "api/export_keys.h"
#include "host/documents/visible_slices.h"
#include "host/names.h"

namespace {

// Those of the slices that have such a pixel. It is shown to `is_lost` with the one that the first frame has there.
template <typename IsLost>
std::vector<int32_t> FindSlicesWith(const Document& document, std::set<int32_t> slices, IsLost is_lost) {
  std::vector<int32_t> found;
  int settled = -1;  // the slice whose pixel was the last such one: it needs no second look
  for (int y = 0; y < document.height && !slices.empty(); ++y) {
    const std::vector<int> owners = FindSlicesInRow(document, y);
    const uint8_t* first = document.frames[0].picture.Row(y);
    for (const Frame& frame : document.frames)
      for (size_t x = 0; x < owners.size(); ++x) {
        if (owners[x] == settled || !is_lost(frame.picture.Row(y) + 4 * x, first + 4 * x)) continue;
        settled = owners[x];
        if (slices.erase(settled) > 0) found.push_back(settled);
      }
  }
  return found;
}

}  // namespace

void WarnOfLosses(const Document& document, std::span<const ImageFormat> images, const ExportWatcher& watcher) {
  std::set<int32_t> still, opaque;
  for (const auto& [slice, format] : images) {
    if (format != kVDFormatGIF) still.insert(slice);
    if (format == kVDFormatJPEG || format == kVDFormatWBMP) opaque.insert(slice);
  }
  const auto warn = [&](const std::string& what, const std::vector<int32_t>& slices, const std::string& remedy) {
    const std::string whose = IsCut(document) ? " of " + JoinNames(NameSlices(document, slices)) : "";
    if (!slices.empty()) watcher.show_warning(what + whose + remedy);
  };
  const auto moves = [](const uint8_t* pixel, const uint8_t* first) { return std::memcmp(pixel, first, 4) != 0; };
  const auto is_clear = [](const uint8_t*, const uint8_t* first) { return first[3] != 255; };  // others aren't saved
  if (document.frames.size() > 1)
    warn("only the first frame", FindSlicesWith(document, still, moves), " is saved: GIF alone keeps the others");
  if (document.has_transparency)
    warn("the transparent parts", FindSlicesWith(document, opaque, is_clear),
         " are filled with the matte: GIF and PNG keep them");
}
