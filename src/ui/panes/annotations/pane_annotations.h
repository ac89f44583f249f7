// The three lines beneath a preview: what it shows, how large that is, how long it takes, and its main settings.
#pragma once

#include <array>
#include <cstdint>
#include <functional>
#include <optional>
#include <vector>

#include "foundation/regions/grect.h"
#include "framework/core/texts/zstring.h"
#include "target_settings/optimization_settings.h"
#include "ui/panes/annotations/download_time.h"

class CImageDocument;
struct ImagePaneTarget;
namespace Vireo {
class SliceList;
}

// What is known of the results of some settings without making any.
struct KnownResults {
  std::function<std::optional<int64_t>(SliceID)> get_size;
  std::function<int(SliceGroupID)> count_colors;  // 0 when unknown
};

// The settings of one slice or several, as texts; "--" stands for those that differ.
struct PaneTargetInfo {
  int64_t size = -1;                      // of all their files; -1 when unknown
  FileFormat format = FileFormat::kNone;  // none when they differ
  ZString palette;
  ZString dither;
  ZString colors;
  ZString quality;  // or what a format has in its place
  bool is_lossy = false;
};

// What is told of the selected slices, or of all when there are none.
PaneTargetInfo ComputeTargetInfo(const Vireo::SliceList& slices, const COptimizationSettings& settings,
                                 const std::vector<SliceID>& selection, const KnownResults& results);

struct AnnotationLine {
  ZString left;
  ZString right;
};
using Annotations = std::array<AnnotationLine, 3>;

Annotations AnnotateOriginal(const ZString& document_name, int64_t size);
Annotations AnnotateOptimized(const PaneTargetInfo& info, const ZString& document_name, bool has_selection,
                              const DownloadRate& rate);
Annotations Annotate(const CImageDocument& document, const ImagePaneTarget& target);  // optimises nothing

struct PlacedText {
  ZString text;
  GPoint baseline_start;
};

// The right texts form a column at the right edge; one that would run into its left text is left out.
std::vector<PlacedText> LayOutAnnotations(const Annotations& lines, const GRect& area,
                                          const std::function<int32_t(const ZString&)>& measure);
