#include "optimise/targets/sources/emphasis_channel.h"

#include <utility>

#include "imaging/core/image/image.h"
#include "imaging/core/image/layer_structure.h"
#include "imaging/effects/combine_channels.h"

namespace {

constexpr LayerType kTextLayer{5};
constexpr uint8_t kAllButOpaque = 229;  // 90 %

std::shared_ptr<const CMakeCBOChannelFromDocContent>& GetMaker() {
  static std::shared_ptr<const CMakeCBOChannelFromDocContent> maker;
  return maker;
}

// Groups count, so that what they hold stays visible.
bool IsEmphasized(const CLayer& layer, bool emphasize_text, bool emphasize_vectors) {
  const LayerType type = layer.GetLayerType();
  if (layer.IsClipped()) return false;
  return type == LayerType::kSectionDivider || (emphasize_text && type == kTextLayer) ||
         (emphasize_vectors && type == LayerType::kFill && layer.HasEnabledVectorMask());
}

bool HidesWhatLiesBelow(const CLayer& layer) {
  return layer.HasPixels() && !layer.IsBackground() && layer.GetOpacity() >= kAllButOpaque &&
         layer.GetBlendMode() == BlendMode::kNormal;
}

void SwitchEffectsOff(CLayer& layer) {
  CLayerFX effects = layer.GetLayerEffects();
  if (!effects.HasActiveEffect()) return;
  effects.SetAllEffectsOff(false);
  layer.SetLayerEffects(effects);
}

}  // namespace

std::optional<Tamarind::Channel> CStandardMakeCBOChannelFromDocContent::MakeChannel(const CImage& image,
                                                                                    bool emphasize_text,
                                                                                    bool emphasize_vectors) const {
  if (!emphasize_text && !emphasize_vectors) return {};
  CImage stencil(image);
  bool has_content = false;
  for (int32_t position = 0; position < stencil.GetLayerCount(); ++position) {
    CLayer& layer = stencil.GetLayer(position);
    if (!IsEffectivelyVisible(layer)) continue;
    SwitchEffectsOff(layer);
    if (IsEmphasized(layer, emphasize_text, emphasize_vectors)) {
      has_content = true;
    } else if (HidesWhatLiesBelow(layer)) {
      layer.SetBlendMode(BlendMode::kClear);
      layer.SetOpacity(255);
    } else {
      layer.SetVisible(false);
    }
  }
  if (!has_content) return {};
  return MakeCompositeTransparencyChannel(stencil);
}

void SetDocContentChannelMaker(std::shared_ptr<const CMakeCBOChannelFromDocContent> maker) {
  GetMaker() = std::move(maker);
}

const CMakeCBOChannelFromDocContent& GetDocContentChannelMaker() {
  static const CStandardMakeCBOChannelFromDocContent standard;
  return GetMaker() ? *GetMaker() : standard;
}

std::optional<Tamarind::Channel> MakeEmphasisChannel(const CImage& image, bool emphasize_text, bool emphasize_vectors) {
  if (!emphasize_text && !emphasize_vectors) return {};
  return GetDocContentChannelMaker().MakeChannel(image, emphasize_text, emphasize_vectors);
}
