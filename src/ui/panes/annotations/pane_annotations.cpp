#include "ui/panes/annotations/pane_annotations.h"

#include <algorithm>
#include <set>

#include "document/image_document.h"
#include "document/optimization_manager.h"
#include "foundation/text/languages.h"
#include "framework/core/texts/number_texts.h"
#include "target_settings/settings_comparison.h"
#include "target_settings/vector_options.h"
#include "ui/panes/annotations/format_names.h"
#include "ui/panes/pane_targets.h"
#include "ui/panes/slices/slice_display_settings.h"
#include "webdoc/slices/slice_iterator.h"

namespace {

ZString SizeText(int64_t size, int digits) {
  return size < 0 ? GetUnknownText() : FormatByteSize(uint64_t(size), digits, GetNumberFormatInfo());
}

ZString DitherText(const TargetSettings& settings) {
  const int32_t percent = settings.dither_algorithm == DitherAlgorithm::kNone ? 0 : settings.dither_percent;
  return ZString::FromKey("$$$/ImageWindow/Helpers/DitherPercentage=^1%", {ZString::FromInteger(percent)});
}

PaneTargetInfo DescribeGroup(const TargetSettings& settings, SliceGroupID group, const KnownResults& results) {
  PaneTargetInfo info;
  info.format = settings.file_format;
  switch (settings.file_format) {
    case FileFormat::kGIF:
      info.quality = AllowsLossyCompression(settings) ? ZString::FromInteger(settings.lossy) : GetUnknownText();
      info.is_lossy = AllowsLossyCompression(settings) && settings.lossy >= 1;
      [[fallthrough]];
    case FileFormat::kPNG8: {
      const int colors = results.count_colors(group);
      info.colors = colors > 0 ? ZString::FromInteger(colors) : GetUnknownText();
      info.palette = GetPaletteName(settings);
    }
      [[fallthrough]];
    case FileFormat::kWBMP:
      info.dither = DitherText(settings);
      break;
    case FileFormat::kJPEG:
      info.quality = ZString::FromInteger(settings.quality);
      break;
    case FileFormat::kSWF:
      info.quality = ZString::FromInteger(SWFExportOptions(settings.extra_options).curve_quality);
      break;
    case FileFormat::kSVG:
      info.quality = ZString::FromInteger(SVGExportOptions(settings.extra_options).decimals);
      break;
    default:
      break;
  }
  return info;
}

PaneTargetInfo Merge(PaneTargetInfo info, const PaneTargetInfo& other) {
  if (info.format != other.format) info.format = FileFormat::kNone;
  if (info.quality != other.quality) info.is_lossy = false;
  for (auto text :
       {&PaneTargetInfo::palette, &PaneTargetInfo::dither, &PaneTargetInfo::colors, &PaneTargetInfo::quality})
    if (info.*text != other.*text) info.*text = GetUnknownText();
  return info;
}

std::array<ZString, 3> DescribeSettings(const PaneTargetInfo& info) {
  const ZString dither = ZString::FromKey("$$$/ImageWindow/Annotations/Dither=^1 dither", {info.dither});
  switch (info.format) {
    case FileFormat::kGIF:
    case FileFormat::kPNG8: {
      std::u16string colors =
          ZString::FromKey("$$$/ImageWindow/Annotations/Colors=^1 colors", {info.colors}).ToStdWString();
      if (info.is_lossy)
        colors += ZString::FromKey("$$$/ImageWindow/Annotations/Lossy=, ^1 lossy", {info.quality}).ToStdWString();
      return {dither, ZString::FromKey("$$$/ImageWindow/Annotations/Palette=^1 palette", {info.palette}),
              ZString(colors)};
    }
    case FileFormat::kWBMP:
      return {dither};
    case FileFormat::kJPEG:
      return {ZString::FromKey("$$$/ImageWindow/Annotations/Quality=^1 quality", {info.quality})};
    case FileFormat::kSWF:
      return {ZString::FromKey("$$$/ImageWindow/Annotations/CurveQuality=^1 curve quality", {info.quality})};
    case FileFormat::kSVG:
      return {ZString::FromKey("$$$/ImageWindow/Annotations/Precision=^1 decimal places", {info.quality})};
    default:
      return {};
  }
}

}  // namespace

PaneTargetInfo ComputeTargetInfo(const Vireo::SliceList& slices, const COptimizationSettings& settings,
                                 const std::vector<SliceID>& selection, const KnownResults& results) {
  const std::set<SliceID> selected(selection.begin(), selection.end());
  std::set<SliceGroupID> groups;
  PaneTargetInfo info;
  std::optional<int64_t> total = 0;
  for (const Vireo::Slice& slice : SliceIterator(slices, SliceDepth::kAll, SliceMask::kNotSets)) {
    if (!selected.empty() && !selected.contains(slice.GetSliceID())) continue;
    if (const SliceGroupID group = slice.GetGroupID(); groups.insert(group).second) {
      const PaneTargetInfo described = DescribeGroup(settings.GetTargetSettings(group), group, results);
      info = groups.size() == 1 ? described : Merge(info, described);
    }
    const std::optional<int64_t> size = total ? results.get_size(slice.GetSliceID()) : std::nullopt;
    total = size ? std::optional(*total + *size) : std::nullopt;
  }
  info.size = groups.empty() ? -1 : total.value_or(-1);
  return info;
}

Annotations AnnotateOriginal(const ZString& document_name, int64_t size) {
  return {{{ZString::FromKey("$$$/ImageWindow/Annotations/Original=Original: \"^1\"", {document_name}), {}},
           {SizeText(size, 3), {}}}};
}

Annotations AnnotateOptimized(const PaneTargetInfo& info, const ZString& document_name, bool has_selection,
                              const DownloadRate& rate) {
  const ZString title =
      info.format != FileFormat::kNone ? GetFormatName(info.format)
      : has_selection
          ? ZString::FromKey("$$$/ImageWindow/Annotations/Mixed=Mixed: \"^1\"", {document_name})
          : ZString::FromKey("$$$/ImageWindow/Annotations/NoSelection=No selection: \"^1\"", {document_name});
  if (title.IsEmpty()) return {};
  const auto settings = DescribeSettings(info);
  return {
      {{title, settings[0]}, {SizeText(info.size, 4), settings[1]}, {DownloadTimeText(info.size, rate), settings[2]}}};
}

Annotations Annotate(const CImageDocument& document, const ImagePaneTarget& target) {
  const ZString name(document.GetDocumentName());
  if (!target.optimized) return AnnotateOriginal(name, document.GetImageMemorySize());

  const COptimizationManager& manager = document.GetOptimizationManager();
  const KnownResults results{
      [&](SliceID slice) { return manager.PeekFileSize(target.settings, slice); },
      [&](SliceGroupID group) { return manager.PeekFinalColorTable(target.settings, group).GetCount(); }};
  const std::vector<SliceID> selection = AreSlicesShown() ? document.GetSelectedSlices() : std::vector<SliceID>();
  const PaneTargetInfo info = ComputeTargetInfo(document.GetSliceLists(), target.settings, selection, results);
  return AnnotateOptimized(info, name, !selection.empty(), GetPreferredDownloadRate());
}

std::vector<PlacedText> LayOutAnnotations(const Annotations& lines, const GRect& area,
                                          const std::function<int32_t(const ZString&)>& measure) {
  constexpr int32_t kMargin = 5, kColumnGap = 4, kTopMargin = 2, kLineHeight = 12, kWidestSingleColumn = 120;
  int32_t column_width = 0;
  for (const AnnotationLine& line : lines) column_width = std::max(column_width, measure(line.right));
  const int32_t left = area.left + kMargin, column = area.right - kMargin - column_width;

  std::vector<PlacedText> texts;
  int32_t baseline = area.top + kTopMargin;
  for (const AnnotationLine& line : lines) {
    baseline += kLineHeight;
    if (!line.left.IsEmpty()) texts.push_back({line.left, {left, baseline}});
    const bool has_room =
        line.left.IsEmpty() || (area.Width() > kWidestSingleColumn && left + measure(line.left) + kColumnGap <= column);
    if (!line.right.IsEmpty() && has_room) texts.push_back({line.right, {column, baseline}});
  }
  return texts;
}
