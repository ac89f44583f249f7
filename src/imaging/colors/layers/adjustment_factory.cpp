/*
 * Turns a layer's key and record into the adjustment layer of the matching class. ReadLayer()
 * checks the key, maps it to an AdjustmentKind and passes that to CreateAdjustmentLayer(), whose
 * switch picks the class; the constructor then reads the record from the stream.
 * InitAdjustmentLayer() has to run before the registered factory can be found for such keys.
 */
#include "imaging/colors/layers/adjustment_factory.h"

#include "imaging/colors/layers/balance_mixer_adjustments.h"
#include "imaging/colors/layers/curves_adjustment.h"
#include "imaging/colors/layers/gradient_map_photo_filter.h"
#include "imaging/colors/layers/hue_saturation_adjustment.h"
#include "imaging/colors/layers/levels_adjustment.h"
#include "imaging/colors/layers/selective_color_adjustment.h"
#include "imaging/colors/layers/simple_adjustments.h"

namespace Tamarind {

std::unique_ptr<AdjustmentLayer> CreateAdjustmentLayer(AdjustmentKind kind, const LayerBasics& basics,
                                                       SReadStream& record) {
  switch (kind) {
    case AdjustmentKind::kLevels:
      return std::make_unique<CLevelsAdjustmentLayer>(basics, record);
    case AdjustmentKind::kCurves:
      return std::make_unique<CCurvesAdjustmentLayer>(basics, record);
    case AdjustmentKind::kBrightnessContrast:
      return std::make_unique<CBrightnessContrastAdjustmentLayer>(basics, record);
    case AdjustmentKind::kColorBalance:
      return std::make_unique<CColorBalanceAdjustmentLayer>(basics, record);
    // Old and new hue and saturation records have different keys but share one class, which gets
    // no word here of which kind it was.
    case AdjustmentKind::kOldHueSaturation:
    case AdjustmentKind::kHueSaturation:
      return std::make_unique<CHueSaturationAdjustmentLayer>(basics, record);
    case AdjustmentKind::kSelectiveColor:
      return std::make_unique<CSelectiveColorAdjustmentLayer>(basics, record);
    case AdjustmentKind::kThreshold:
      return std::make_unique<CThresholdAdjustmentLayer>(basics, record);
    case AdjustmentKind::kInvert:
      // The record of an inversion is empty, so the stream is not passed on.
      return std::make_unique<CInvertAdjustmentLayer>(basics);
    case AdjustmentKind::kPosterize:
      return std::make_unique<CPosterizeAdjustmentLayer>(basics, record);
    case AdjustmentKind::kChannelMixer:
      return std::make_unique<CChannelMixerAdjustmentLayer>(basics, record);
    case AdjustmentKind::kGradientMap:
      return std::make_unique<CGradientMapAdjustmentLayer>(basics, record);
    case AdjustmentKind::kPhotoFilter:
      return std::make_unique<PhotoFilterAdjustmentLayer>(basics, record);
  }
  // Reached only by a number outside the enumeration, such as 13 cast to AdjustmentKind, as each
  // named kind returns above.
  return nullptr;
}

std::unique_ptr<CLayer> AdjustmentLayerFactory::ReadLayer(const LayerBasics& basics, uint32_t key,
                                                          SReadStream& data) const {
  // This check must come first: it raises the exception for an unknown key, and the line below
  // dereferences the optional without testing it.
  RequireKnownAdjustment(KnowsKey(key));
  return CreateAdjustmentLayer(*FindAdjustmentKind(key), basics, data);
}

void InitAdjustmentLayer() {
  // Static, so the factory outlives this call, and a second call hands over the same object.
  static const AdjustmentLayerFactory factory;
  RegisterLayerFactory(factory);
}

}  // namespace Tamarind
