#pragma once

#include "imaging/core/layers/record_layer.h"

namespace Tamarind {

// Marks an end of a group of layers: a folder stands above the layers of its group, a group end beneath them. It has no
// pixels; the folder's settings are those of the group.
class SectionDividerLayer : public RecordLayer {
 public:
  // The numbers are those of layer records. Any other is kept, and ends a group.
  enum class Kind : int32_t { kOpenFolder = 1, kClosedFolder = 2, kGroupEnd = 3 };

  SectionDividerLayer(Kind kind, const ColorSpace* color_space, const LayerName& name = {}, LayerID id = kNoLayer)
      : RecordLayer(LayerType::kSectionDivider, {color_space, name, id}), kind_(kind) {}

  Kind GetKind() const { return kind_; }
  void SetKind(Kind kind);
  bool IsFolder() const { return kind_ == Kind::kOpenFolder || kind_ == Kind::kClosedFolder; }
  // A mark that layered files keep with a group.
  bool GetFlag() const { return flag_; }
  void SetFlag(bool flag) { flag_ = flag; }

  std::unique_ptr<CLayer> Clone() const override { return std::make_unique<SectionDividerLayer>(*this); }
  LayerType GetLayerType() const override { return LayerType::kSectionDivider; }
  bool IsRenderable() const override { return false; }
  bool CanUseBlendMode(BlendMode) const override { return true; }
  uint32_t AdditionalInfoKey() const override;

 private:
  void WriteRecordData(SWriteStream& stream) const override;

  Kind kind_;
  bool flag_ = false;
};

// What a record is too short for stays as in a new divider: an open folder, in normal mode.
class SectionDividerLayerFactory final : public RecordLayerFactory {
 public:
  LayerType GetLayerType() const override { return LayerType::kSectionDivider; }

 private:
  bool KnowsKey(uint32_t key) const override;
  std::unique_ptr<CLayer> ReadLayer(const LayerBasics& basics, uint32_t key, SReadStream& data) const override;
};

void InitSectionDividerLayer();  // registers the factory

}  // namespace Tamarind
