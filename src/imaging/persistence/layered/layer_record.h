#pragma once

#include <cstdint>
#include <optional>
#include <vector>

#include "imaging/core/layers/layer.h"
#include "imaging/core/layers/layer_factory.h"
#include "imaging/persistence/layer_extra_data.h"
#include "imaging/persistence/layered/channel_record.h"
#include "imaging/persistence/layered/layer_mask_record.h"

namespace Tamarind {

// Which channels are those of the same layer in a reference image, and so aren't in the file.
struct SharedChannelFlags {
  bool colors = false;  // with the transparency
  bool mask = false;    // only read

  // Goes by shared storage, not by comparing pixels.
  static SharedChannelFlags Compute(const CLayer& layer, const CImage* reference_image);
  static SharedChannelFlags Read(SReadStream& stream);
  void Write(SWriteStream& stream) const;
};

// Stands between a layer and its place in a layered file: a rectangle, the list of channels, blend mode, opacity and
// flags, and then the extra data: masks, blend ranges, name, and tagged blocks for everything younger. The pixels of
// all layers follow behind all records.
struct LayerRecord {
  // For writing. The layer must belong to an image, and neither may change while the record lives.
  static LayerRecord BuildFromLayer(const CLayer& layer, const CImage* reference_image, ChannelCompression compression,
                                    bool render_vector_masks, LProgressScope& progress);
  uint64_t GetExtraDataLength() const;
  uint64_t GetRecordLength() const;
  uint64_t GetChannelDataLength() const;
  void WriteChannelData(SWriteStream& stream, LProgressScope& progress) const;

  // Gives a layer that was made for the record its settings and kept data. It takes the ID only if it has none.
  void ApplyToLayer(CLayer& target) const;

  LayerID GetLayerID() const { return settings.GetLayerID(); }
  LayerType GetLayerKind() const;  // kPixels unless a block tells another
  bool HasChannel(int id) const;
  bool HasOnlyColorChannels() const;
  bool IsChannelShared(int id) const;

  // Of two masks the second is the layer's own. One that was drawn from the vector mask doesn't count.
  bool HasUserMask() const;
  int GetMaskChannelID() const { return HasChannel(kSecondMaskChannel) ? kSecondMaskChannel : kLayerMaskChannel; }
  LayerMaskRecord::Mask GetUserMask() const;  // all 0 when there is none
  bool IsMaskInverted() const { return (GetUserMask().flags & LayerMaskRecord::kInverted) != 0; }

  GRect bounds;
  std::vector<ChannelRecord> channels;
  CLayerSettings settings;
  LayerName name;
  LayerLocks locks;
  LayerMaskRecord masks;
  VDPathRef vector_mask;
  GRect document_rect;  // paths are stored as fractions of it
  SharedChannelFlags shared_channels;
  bool clipping = false;
  bool carried_flag = false;

  const CLayer* layer = nullptr;  // which is written

  // These are only read.
  std::optional<LayerKindRecord> kind_block;
  KeptLayerData kept;
  bool has_placed_content = false;
};

void WriteLayerInfoRecords(const LayerRecord& record, SWriteStream& stream);
// What the record holds for frames and comps goes to the image, unless that is null.
LayerRecord ReadLayerInfoRecords(SReadStream& stream, CImage* image);

}  // namespace Tamarind
