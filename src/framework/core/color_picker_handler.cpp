/*
 * Keeps the one installed handler and makes the default only when a handler is asked for and there
 * is none.
 */
#include "framework/core/color_picker_handler.h"

namespace {

ColorPickerMaker make_default = nullptr;

std::unique_ptr<SColorPickerHandler>& Installed() {
  static std::unique_ptr<SColorPickerHandler> handler;
  return handler;
}

}  // namespace

SColorPickerHandler* GetColorPickerHandler() {
  // After a null was set, the next call makes a fresh default.
  if (!Installed() && make_default) Installed() = make_default();
  return Installed().get();
}

void SetColorPickerHandler(std::unique_ptr<SColorPickerHandler> handler) { Installed() = std::move(handler); }

void RegisterDefaultColorPicker(ColorPickerMaker maker) { make_default = maker; }
