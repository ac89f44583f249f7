/*
 * Converts what a layer says about its mask to and from the sized mask field of a layer record.
 * `FromLayer` picks the layer's own mask, or else one drawn from its vector mask, and `Write`
 * stores that behind its size. `Read` takes the size from the caller and fills in one or two
 * masks, as far as the size reaches. It can stop early, so the caller must move the stream to the
 * end of the field.
 */
#include "imaging/persistence/layered/layer_mask_record.h"

#include "foundation/streams/read_stream.h"
#include "foundation/streams/write_stream.h"
#include "imaging/core/image/image.h"
#include "imaging/geometry/paths/vector_path.h"
#include "imaging/pixels/storage/stored_rows.h"
#include "imaging/pixels/storage/unknown_format.h"

namespace Tamarind {
namespace {

using Mask = LayerMaskRecord::Mask;

// One mask is 16 bytes of rectangle, a color, flags and 2 bytes of filler: 20. With two, the
// second's flags, color and rectangle stand in place of the filler: 18 + 2 + 16 = 36.
constexpr uint32_t kRectSize = 16, kOneMaskSize = 20, kTwoMasksSize = 36;

uint8_t MakeFlags(bool linked, bool enabled) {
  return uint8_t((linked ? 0 : LayerMaskRecord::kUnlinked) | (enabled ? 0 : LayerMaskRecord::kDisabled));
}

// A path may reach much farther than pixels can.
GRect GetDrawnRect(const CLayer& layer) {
  const GRect rect = ToGRect(GetPathBoundsRect(*layer.GetVectorMask()));
  // Sound bounds stay whole, even where they reach outside the image. Only others are cut to it.
  const GRect drawn = AreSoundBounds(rect) ? rect : rect.Intersection(layer.GetImage()->GetBounds());
  return drawn.IsEmpty() ? GRect{} : drawn;
}

std::optional<Mask> DescribeMask(const CLayer& layer, bool render_vector_masks) {
  if (layer.HasLayerMask()) {
    return Mask{layer.GetMaskRect(), layer.GetLayerMaskDefaultColor(),
                MakeFlags(layer.IsLayerMaskLinked(), layer.IsLayerMaskEnabled())};
  }
  if (!render_vector_masks) return std::nullopt;
  if (layer.HasEnabledVectorMask()) {
    return Mask{GetDrawnRect(layer), uint8_t(layer.IsVectorMaskInverted() ? 255 : 0),
                uint8_t(MakeFlags(layer.IsVectorMaskLinked(), true) | LayerMaskRecord::kDrawn)};
  }
  // The empty rectangle makes the default color, 255, hold everywhere. An adjustment layer whose
  // vector mask is disabled ends here too.
  if (layer.GetLayerType() == LayerType::kAdjustment) return Mask{{}, 255, LayerMaskRecord::kDrawn};
  return std::nullopt;
}

}  // namespace

LayerMaskRecord LayerMaskRecord::FromLayer(const CLayer& layer, bool render_vector_masks) {
  return {.first = DescribeMask(layer, render_vector_masks), .second = std::nullopt};
}

void LayerMaskRecord::Write(SWriteStream& stream) const {
  stream.WriteCount(!first ? 0 : second ? kTwoMasksSize : kOneMaskSize);
  if (!first) return;
  WriteStoredRect(stream, first->rect, EdgeOrder::kTopFirst);
  stream.WriteByte(first->default_color);
  stream.WriteByte(first->flags);
  if (!second) return stream.WriteZeros(2);
  stream.WriteByte(second->flags);
  stream.WriteByte(second->default_color);
  WriteStoredRect(stream, second->rect, EdgeOrder::kTopFirst);
}

LayerMaskRecord LayerMaskRecord::Read(SReadStream& stream, uint32_t size) {
  LayerMaskRecord record;
  if (size < kRectSize) return record;
  record.first = Mask{ReadRecordRect(stream)};
  if (size > kRectSize) record.first->default_color = stream.ReadByte();
  if (size > kRectSize + 1) record.first->flags = stream.ReadByte();
  if (size < kTwoMasksSize) return record;
  // Flags come before the color here, the reverse of the first mask.
  const uint8_t flags = stream.ReadByte(), default_color = stream.ReadByte();
  record.second = Mask{ReadRecordRect(stream), default_color, flags};
  return record;
}

GRect ReadRecordRect(SReadStream& stream) {
  const GRect rect = ReadStoredRect(stream, EdgeOrder::kTopFirst);
  if (rect.IsEmpty()) return {};
  if (!kSoundCoordinates.Contains(rect)) ThrowUnknownLayeredFormat();
  return rect;
}

}  // namespace Tamarind
