#include "plugin/preference_defaults.h"

#include "foundation/exceptions.h"
#include "framework/core/properties/property_values.h"

namespace {

struct IntegerDefault {
  const char* key;
  int32_t value;
  bool is_of_one_document = false;
};
constexpr IntegerDefault kIntegers[] = {
    {"AutoOptimize", 1},
    {"CurrentToolID", 0},
    {"DefaultOptimizeToSizeValue", 32768},
    {"DefaultSliceHandlerType", 0},
    {"CheckerBoardSize", 8},
    {"ConstrainProportions", 1, true},
    {"InterpolationMethod", 2},
    {"RasterizationAntiAlias", 1},
    {"ClipToArtboard", 0},
    {"DownloadSpeed", 28800},
    {"DisplayMode", 2},
    {"Pane1ColorCompMethod", 0},
    {"Pane2ColorCompMethod", 0},
    {"Pane3ColorCompMethod", 0},
    {"Pane4ColorCompMethod", 0},
    {"Pane1BrowserDither", 0, true},
    {"Pane2BrowserDither", 0, true},
    {"Pane3BrowserDither", 0, true},
    {"Pane4BrowserDither", 0, true},
    {"ShowSlices", 1},
    {"ShowAutoSlices", 1},
    {"NameCompat/Windows", 1},
    {"NameCompat/Mac", 1},
    {"NameCompat/UNIX", 1},
    {"Saving/IncludeCompSettings", 1},
    {"Saving/IncludeCopyright", 1},
    {"Saving/IncludeXMP", 0},
    {"Saving/IncludeThumbnail", 0},
    {"Background/IncludeBackColorHTMLTag", 1},
};

struct TextDefault {
  const char* key;
  const char* text;
};
constexpr TextDefault kTexts[] = {
    {"Prefs/2Up1st/Settings", "$$$/Prefs/Optimization/Original=Original"},
    {"Prefs/2Up2nd/Settings", "$$$/Prefs/Optimization/Current=Current"},
    {"Prefs/4Up1st/Settings", "$$$/Prefs/Optimization/Original=Original"},
    {"Prefs/4Up2nd/Settings", "$$$/Prefs/Optimization/Current=Current"},
    {"Prefs/4Up3rd/Settings", "$$$/Prefs/Optimization/Auto=Auto"},
    {"Prefs/4Up4th/Settings", "$$$/Prefs/Optimization/Auto=Auto"},
};

struct ColorDefault {
  const char* key;
  NativeQuad color;
};
constexpr ColorDefault kColors[] = {
    {"ForegroundColor", NativeQuad::FromNumber(0xFF000000)},
    {"BackgroundColor", NativeQuad::FromNumber(0xFF000000)},
    {"CheckerBoardColor1", NativeQuad::FromNumber(0xFFFFFFFF)},
    {"CheckerBoardColor2", NativeQuad::FromNumber(0xFFD7D7D7)},
};

// Reads every preference as its users do, so that a saved value of another kind fails here and not in their hands.
void FillMissing(PropertyScope& preferences) {
  for (const IntegerDefault& usual : kIntegers)
    preferences.SetInteger(usual.key, preferences.GetInteger(usual.key, usual.value));
  for (const auto& [key, text] : kTexts)
    preferences.SetValue(key, preferences.GetUnicodeString(key, NanoTrellis::LocalizeStringKey(text)));
  for (auto [key, color] : kColors) {
    GetPixelProperty(preferences, key, color);
    SetPixelProperty(preferences, key, color);
  }
}

}  // namespace

void InitPreferenceDefaults(PropertyScope& preferences) {
  try {
    FillMissing(preferences);
  } catch (const NanoTrellis::StringException&) {
    preferences.ResetValues();
    FillMissing(preferences);
  }
}

void ResetPreferencesOfOneDocument(PropertyScope& preferences) {
  for (const IntegerDefault& usual : kIntegers)
    if (usual.is_of_one_document) preferences.SetInteger(usual.key, usual.value);
}
