#pragma once

#include <cstdint>
#include <map>
#include <optional>
#include <vector>

#include "imaging/core/image_ids.h"
#include "imaging/core/layers/layer_extension.h"
#include "imaging/persistence/pattern_sets.h"
#include "imaging/persistence/vm_buffer.h"
#include "imaging/pixels/patterns/effects_point.h"

class CImage;

namespace Tamarind {

class Color;

// Something that another program noted about a layer.
struct MetadataItem {
  uint32_t signature = 0;
  uint32_t key = 0;
  VMBuffer data = {};
  bool copy_on_duplicate = false;
};

// A whole block of a layer record, such as the text of a type layer.
struct RawLayerRecord {
  uint32_t signature = 0;
  uint32_t key = 0;
  VMBuffer data = {};
};

// What a layer record holds beside pixels and settings. A reader fills it before there is a layer.
struct KeptLayerData {
  std::vector<RawLayerRecord> raw_records;
  std::vector<MetadataItem> metadata_items;
  std::vector<PatternSet> pattern_sets;
  std::map<UUID, UUID> pattern_id_map;  // from the identifiers in its frames to those of the image's patterns
  int16_t color_label = 0;

  // For the reader to put into the layer; what is written comes from the layer itself.
  std::optional<uint32_t> propagation_flags;
  bool divider_group_flag = false;

  // The ties to what the image's animation has taken out of the record.
  bool has_frame_data = false;
  LayerID frame_data_layer_id = kNoLayer;
  std::optional<EffectsPoint> frame_reference_point;  // that of the layer's effects when its comps were written

  // Takes the data of any block that the record doesn't read itself, and leaves the stream behind them. Blocks that
  // aren't worth keeping are skipped. The settings of frames and comps go to `image`, unless that is null.
  void ReadLayerExtraRecord(uint32_t signature, uint32_t key, uint64_t length, CImage* image, SReadStream& stream);
};

// What a layer keeps from one layered file for the next, without showing it.
class LayerExtraData : public LayerExtension {
 public:
  using LayerExtension::LayerExtension;

  // For a layer that was made before the registration the first answers null, and the second fails an assertion.
  static LayerExtraData* Find(const CLayer& layer);
  static LayerExtraData& FromLayer(const CLayer& layer);

  const KeptLayerData& GetKept() const { return kept_; }
  void SetKept(KeptLayerData kept) { kept_ = std::move(kept); }
  // After SetKept(), when the layer has its ID and its settings: makes the frames and comps that were read fit them.
  void AdjustFramePositions();
  void DiscardNonCopied();  // what doesn't hold for a duplicate of the layer

  bool HasFrameData() const { return kept_.has_frame_data; }
  void SetHasFrameData(bool has) { kept_.has_frame_data = has; }
  UUID MapPatternID(const UUID& id) const;
  static Color ColorLabelToColor(int16_t label);

  // The last blocks of a layer record, with the layer's settings in all frames and comps of its image.
  void Write(SWriteStream& stream) const;
  uint64_t GetWrittenLength() const;

  // LayerExtension
  std::unique_ptr<LayerExtension> Clone(CLayer& new_layer) const override;
  void Assign(const LayerExtension& other) override;
  bool HasPersistentData() const override;
  std::optional<int16_t> GetColorLabel() const override { return kept_.color_label; }
  void SetColorLabel(int16_t label) override { kept_.color_label = label; }

 private:
  KeptLayerData kept_;
};

void RegisterLayerExtraData();  // by RegisterPersistence()

}  // namespace Tamarind
