#include "plugin/editor/editor_preferences.h"

#include "framework/core/property_scope.h"

void TakeOverEditorPreferences(const HostDocumentRecords& editor) {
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
