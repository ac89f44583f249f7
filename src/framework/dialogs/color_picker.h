#pragma once

#include "framework/core/color_picker_handler.h"

// The dialog manager's colour dialog. Its sixteen custom colours are kept in the preferences.
class STrellisColorPickerHandler : public SColorPickerHandler {
 public:
  bool ChooseColor(const ZString& prompt, const RGBColor& initial, RGBColor& chosen) override;
};

// Makes it the picker for when no other is installed.
void RegisterTrellisColorPicker();

// Lets the user choose a colour with the current picker; `chosen` is written only when the answer is true. While one
// choice is under way, a second is refused.
bool PickColour(const NanoTrellis::UnicodeString& prompt, const RGBColor& initial, RGBColor& chosen);
