#include "plugin/editor/editor_preferences.h"

#include <algorithm>

#include "document/image_document.h"
#include "framework/core/properties/property_scope.h"
#include "imaging/colors/srgb_choice.h"
#include "target_settings/settings_comparison.h"
#include "ui/panes/slices/slice_display_settings.h"

namespace {

// Whether the editor decides by itself that colours are converted; nothing when it leaves that to others.
std::optional<bool> GetEditorsConversion(std::optional<intptr_t> answer) {
  return answer && *answer != kVDConvertUnlessEmbedded ? std::optional(*answer != 0) : std::nullopt;
}

bool EveryImageEmbedsProfile(const CImageDocument& document) {
  return std::ranges::all_of(document.GetSliceLists().GetAllCells(), [&](const Vireo::Slice& slice) {
    return slice.GetType() == ESliceType::kNoImage ||
           EmbedsICCProfile(document.GetDocData().GetTargetSettings(slice.GetGroupID()));
  });
}

void TakeOverSliceDisplay(const HostDocumentRecords& editor) {
  CSliceDisplaySettings& display = CSliceDisplaySettings::Instance();
  display.Reload();
  display.SetLinesOnly(editor.GetNumber(kVDPropertySliceDisplay).value_or(0) == 0);
  // Red, green and blue, each in the second of two bytes.
  if (const auto color = editor.GetData(kVDPropertySliceLineColor); color && color->size() >= 6)
    display.SetLineColor({.blue = (*color)[5], .green = (*color)[3], .red = (*color)[1], .alpha = 255});
}

}  // namespace

void TakeOverEditorPreferences(const HostDocumentRecords& editor) {
  TakeOverSliceDisplay(editor);
  constexpr struct {
    VDCode property;
    const char* preference;
  } kPreferences[] = {
      {kVDPropertyCropFrames, "UseBoundingBoxOptimization"},
      {kVDPropertyRemoveRedundantPixels, "UseRedundantPixelRemovalOptimization"},
  };
  for (const auto& [property, preference] : kPreferences)
    GetTransientProperties().SetInteger(preference, editor.GetNumber(property).value_or(1) != 0);
  DecideConvertToSRGB(GetEditorsConversion(editor.GetNumber(kVDPropertyConvertToSRGB)));
}

void FitConversionToSettings(const VDExportRecord& record, const CImageDocument& document) {
  const bool converts = !EveryImageEmbedsProfile(document);
  SetUsualConvertToSRGB(converts);
  // Without a window this goes before what the user has chosen in one.
  if (document.IsNoDialog() && GetHostNumber(record, kVDPropertyConvertToSRGB) == kVDConvertUnlessEmbedded)
    DecideConvertToSRGB(converts);
}
