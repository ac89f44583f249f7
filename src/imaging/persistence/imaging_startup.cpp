/*
 * Registers what images and layers need and gives each image mode its colour space. The three
 * start-ups share InitLayers() and differ in their modes, editors and filters. A termination
 * builds the same list of modes as its start-up and removes it, while ShutDownImaging() takes back
 * layer kinds and extensions but no modes. A program therefore has to pair start-ups with
 * terminations itself.
 */
#include "imaging/persistence/imaging_startup.h"

#include <vector>

#include "imaging/colors/cmyk_color_space.h"
#include "imaging/colors/color_space_registry.h"
#include "imaging/colors/gray_color_space.h"
#include "imaging/colors/lab_color_space.h"
#include "imaging/colors/layers/adjustment_factory.h"
#include "imaging/colors/layers/generated_layer.h"
#include "imaging/colors/multichannel_color_space.h"
#include "imaging/core/animation/animation.h"
#include "imaging/core/layers/extension_slot.h"
#include "imaging/core/layers/section_divider_layer.h"
#include "imaging/core/register_core.h"
#include "imaging/editing/image_editor.h"
#include "imaging/editing/layer_editor.h"
#include "imaging/editing/register_editing.h"
#include "imaging/filters/built_in_filter.h"
#include "imaging/persistence/image_extra_data.h"
#include "imaging/persistence/layer_extra_data.h"
#include "imaging/persistence/layered/write_reserve.h"
#include "imaging/pixels/colors/rgb_color_space.h"

using namespace Tamarind;

namespace {

// What every start-up begins with. Each of these may be called again.
void InitLayers() {
  RegisterImagingCore();
  InitSectionDividerLayer();
  InitAdjustmentLayer();
  InitGeneratedLayer();
  RegisterLayerRenderer();
  RegisterPersistence();
  TakeWriteReserve();
}

struct Mode {
  ImageMode mode;
  const ColorSpace* space;
};
using Modes = std::vector<Mode>;

// Indexed documents share the RGB space, as the colours of their palettes are RGB. Start-up and
// termination both call this function, so a mode added here is also taken back.
Modes RGBModes() {
  return {{ImageMode::kRGB, RGBColorSpace::Instance()},
          {ImageMode::kIndexed, RGBColorSpace::Instance()},
          {ImageMode::kGrayscale, GrayColorSpace::Instance()}};
}

Modes StandardModes() {
  return {{ImageMode::kRGB, RGBColorSpace::Instance()},
          {ImageMode::kCMYK, CMYKColorSpace::Instance()},
          {ImageMode::kLab, LabColorSpace::Instance()},
          {ImageMode::kGrayscale, GrayColorSpace::Instance()},
          {ImageMode::kIndexed, RGBColorSpace::Instance()}};
}

Modes AllModes() {
  // The modes of this list are a superset of the standard ones, which in turn hold those of
  // RGBModes(). Mixed start-ups thus add the same pairs of mode and space more than once.
  Modes modes = StandardModes();
  modes.push_back({ImageMode::kDuotone, GrayColorSpace::Instance()});
  modes.push_back({ImageMode::kMultichannel, MultichannelColorSpace::Instance()});
  return modes;
}

void Add(const Modes& modes) {
  for (const Mode& entry : modes) AddModeRegistration(entry.mode, entry.space);
}

void Remove(const Modes& modes) {
  // Goes backwards, so that the mode added last goes first. Mode and space must be the same pair
  // that Add() registered.
  for (auto entry = modes.rbegin(); entry != modes.rend(); ++entry) RemoveModeRegistration(entry->mode, entry->space);
}

}  // namespace

void RegisterPersistence() {
  RegisterImageExtraData();
  RegisterLayerExtraData();
}

void InitImagingForRGBModes() {
  InitLayers();
  Add(RGBModes());
  RegisterEditing();
}

void InitImagingForStandardModes() {
  InitLayers();
  Add(StandardModes());
}

void InitImagingForAllModes() {
  InitLayers();
  Add(AllModes());
  RegisterEditing();
  InitBuiltinFilters();
}

void TermImagingForRGBModes() { Remove(RGBModes()); }
void TermImagingForStandardModes() { Remove(StandardModes()); }
void TermImagingForAllModes() { Remove(AllModes()); }

void ShutDownImaging() {
  // This also runs after a start-up for the standard modes, which doesn't call RegisterEditing().
  // Unregistering has to bear an editor that was not registered.
  LayerExtensionSlot<LayerEditor>::Unregister();
  LayerExtensionSlot<LayerExtraData>::Unregister();
  ImageExtensionSlot<ImageExtraData>::Unregister();
  ImageExtensionSlot<ImageEditor>::Unregister();
  // The factories go after the extensions of layers, and the animation goes last.
  UnregisterLayerFactory(GeneratedLayerFactory());
  UnregisterLayerFactory(AdjustmentLayerFactory());
  UnregisterLayerFactory(SectionDividerLayerFactory());
  ImageExtensionSlot<Animation>::Unregister();
}
