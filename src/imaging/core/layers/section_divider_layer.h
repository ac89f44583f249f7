#pragma once

#include "imaging/core/layers/layer.h"

namespace Tamarind {

// Marks an end of a group of layers: a folder stands above the layers of its group, a group end beneath them. It has no
// pixels; the folder's settings are those of the group.
class SectionDividerLayer : public CLayer {
 public:
  // The numbers are those of layer records.
  enum class Kind : int32_t { kOpenFolder = 1, kClosedFolder = 2, kGroupEnd = 3 };

  SectionDividerLayer(Kind kind, const ColorSpace* color_space, const LayerName& name = {}, LayerID id = kNoLayer)
      : CLayer(LayerType::kSectionDivider, color_space, name, id), kind_(kind) {}

  Kind GetKind() const { return kind_; }
  bool IsFolder() const { return kind_ == Kind::kOpenFolder || kind_ == Kind::kClosedFolder; }
  // A mark that layered files keep with a group.
  bool GetFlag() const { return flag_; }
  void SetFlag(bool flag) { flag_ = flag; }

  std::unique_ptr<CLayer> Clone() const override { return std::make_unique<SectionDividerLayer>(*this); }
  LayerType GetLayerType() const override { return LayerType::kSectionDivider; }
  GRect GetBounds() const override { return GetImageRect(); }
  GRect GetContentBounds() const override { return GetImageRect(); }
  bool HasPixels() const override { return false; }
  bool CanUseBlendMode(BlendMode) const override { return true; }
  void GetTile(ImageTile& tile) const override;
  void GetChannelBuffer(ChannelBuffer& buffer, int channel) const override;

 private:
  Kind kind_;
  bool flag_ = false;
};

}  // namespace Tamarind
