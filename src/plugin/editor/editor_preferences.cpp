#include "plugin/editor/editor_preferences.h"

#include "framework/core/properties/property_scope.h"
#include "imaging/colors/srgb_choice.h"
#include "ui/panes/slices/slice_display_settings.h"

namespace {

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
  DecideConvertToSRGB(editor.GetNumber(kVDPropertyConvertToSRGB));
}
