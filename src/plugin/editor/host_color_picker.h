#pragma once

#include "api/color_services.h"
#include "framework/core/color_picker_handler.h"

// The editor's colour picker.
class VandelColorPickerHandler : public SColorPickerHandler {
 public:
  explicit VandelColorPickerHandler(VDColorServicesProc services) : services_(services) {}

  bool ChooseColor(const ZString& prompt, const RGBColor& initial, RGBColor& chosen) override;

 private:
  VDColorServicesProc services_;
};

// Makes it the picker of all dialogs for the length of a block, if the editor has one.
class StHostColorPicker {
 public:
  explicit StHostColorPicker(VDColorServicesProc services) {
    if (services) SetColorPickerHandler(std::make_unique<VandelColorPickerHandler>(services));
  }
  ~StHostColorPicker() { SetColorPickerHandler(nullptr); }
  StHostColorPicker(const StHostColorPicker&) = delete;
  StHostColorPicker& operator=(const StHostColorPicker&) = delete;
};

// kVDColorForeground or kVDColorBackground; white when the editor doesn't tell.
NativeQuad GetEditorColor(VDColorServicesProc services, int32_t which);
