#pragma once

#include <memory>

#include "foundation/values/rgb_color.h"
#include "framework/core/texts/zstring.h"

// Lets the user choose a colour: with the editor's picker, or with the framework's own where none is installed.
class SColorPickerHandler {
 public:
  virtual ~SColorPickerHandler() = default;

  // True when the user chose one; only then is `chosen` written.
  virtual bool ChooseColor(const ZString& prompt, const RGBColor& initial, RGBColor& chosen) = 0;
};

// The installed handler. Without one the default is made and installed; null when nobody said how to make it.
SColorPickerHandler* GetColorPickerHandler();

// Destroys the handler before it; null leaves none installed.
void SetColorPickerHandler(std::unique_ptr<SColorPickerHandler> handler);

using ColorPickerMaker = std::unique_ptr<SColorPickerHandler> (*)();
void RegisterDefaultColorPicker(ColorPickerMaker maker);
