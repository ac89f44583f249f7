#include "plugin/editor/editor_preferences.h"

#include "framework/core/property_scope.h"
#include "ui/panes/slice_display_settings.h"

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
      {kVDPropertyConvertToSRGB, "shouldConvertTosRGB/convertTosRGB"},
  };
  for (const auto& [property, preference] : kPreferences) {
    const auto number = editor.GetNumber(property);
    if (number && GetGlobalProperties().GetInteger(preference, 0) != *number)
      GetGlobalProperties().SetInteger(preference, int32_t(*number));
  }
}
