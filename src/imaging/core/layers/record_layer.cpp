#include "imaging/core/layers/record_layer.h"

#include <vector>

#include "foundation/streams/counting_port.h"
#include "foundation/streams/read_stream.h"
#include "foundation/streams/write_stream.h"
#include "imaging/core/image/image.h"
#include "imaging/pixels/tiles/channel_buffer.h"
#include "imaging/pixels/tiles/image_tile.h"
#include "imaging/suites/editor_signature.h"

namespace Tamarind {
namespace {

std::vector<uint8_t> PeekData(SReadStream& stream, const LayerKindRecord& record) {
  const uint64_t position = stream.GetPosition();
  stream.SetPosition(record.data_offset);
  std::vector<uint8_t> data = stream.ReadBlock(record.data_length);
  stream.SetPosition(position);
  return data;
}

}  // namespace

void RecordLayer::GetTile(ImageTile& tile) const { tile.Fill(255, 255); }

void RecordLayer::GetChannelBuffer(ChannelBuffer& buffer, int /*channel*/) const { buffer.SetConstant(255); }

uint32_t RecordLayer::AdditionalInfoLength() const {
  return uint32_t(CountWrittenBytes([this](SWriteStream& stream) { WriteRecordData(stream); }));
}

void RecordLayer::WriteAdditionalInfo(SWriteStream& stream) const {
  for (uint32_t number : {kEditorSignature, AdditionalInfoKey(), AdditionalInfoLength()})
    stream.WriteLong(int32_t(number));
  WriteRecordData(stream);
}

bool RecordLayerFactory::Accepts(uint32_t signature, uint32_t key) const {
  return signature == kEditorSignature && KnowsKey(key);
}

std::unique_ptr<CLayer> RecordLayerFactory::CreateLayer(const CImage& image, const LayerKindRecord& record,
                                                        SReadStream& stream, LayerID id) const {
  const std::vector<uint8_t> bytes = PeekData(stream, record);
  SReadStream data(bytes, stream.GetByteOrder());
  const LayerName name = MakeNumberedLayerName(image.GetLayerCount() + 1);
  std::unique_ptr<CLayer> layer = ReadLayer({image.GetColorSpace(), name, id}, record.key, data);
  layer->SetLayerMaskDefaultColor(record.mask_default_color);
  return layer;
}

}  // namespace Tamarind
