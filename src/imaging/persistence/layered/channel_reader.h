// Reads the stored rows of channels into layers and channels of 8 bits. No more than one row of tiles is held at a
// time, but for the colours of 32-bit RGB, which are toned together.
#pragma once

#include <array>
#include <cstdint>
#include <functional>
#include <optional>
#include <span>
#include <vector>

#include "imaging/persistence/layered/layered_file.h"

namespace Tamarind {

// The rows of one channel, which begin where the stream stands.
struct StoredChannel {
  GRect rect;
  ChannelCompression compression = ChannelCompression::kRaw;
  std::span<const uint16_t> row_sizes = {};  // one for each row with kPacked, else none
};

// The compression word; nothing for one that we don't know.
std::optional<ChannelCompression> ReadCompression(SReadStream& stream);
// The table for so many rows; empty for a compression that has none.
std::vector<uint16_t> ReadRowSizes(SReadStream& stream, ChannelCompression compression, uint64_t rows);

// Fails unless the file is long enough for so many channels over the rectangle, however well packed. Ask before making
// anything of a size that a file names.
void RequireRoomForPixels(SReadStream& stream, const GRect& rect, uint32_t channels = 1);

// Reads the channels of one layer, in any order. A row that doesn't decode fails.
class LayerChannelReader {
 public:
  // Without `has_transparency`, an indexed file's palette tells the opacity.
  LayerChannelReader(SReadStream& stream, const LayeredFileInfo& file, CLayer& layer, bool has_transparency)
      : stream_(stream), file_(file), layer_(layer), has_transparency_(has_transparency) {}

  // A colour channel of the file, kAlphaChannel or kLayerMaskChannel.
  void ReadChannelRowsIntoLayer(const StoredChannel& stored, int channel);
  void Finish();

 private:
  void Stage(const StoredChannel& stored, int channel);
  void WriteToLayer(ChannelBuffer& strip, int channel);
  void ToneHDRIntoLayer();

  SReadStream& stream_;
  const LayeredFileInfo& file_;
  CLayer& layer_;
  bool has_transparency_;
  GRect staged_rect_;
  std::array<Channel, 3> staged_;  // red, green and blue as the file has them: four bytes a pixel, from (0, 0)
};

// A row that doesn't decode keeps what it has, and is 0 behind that.
Channel ReadChannelRows(SReadStream& stream, int depth, const StoredChannel& stored);
void SkipChannelRows(SReadStream& stream, int depth, const StoredChannel& stored);

}  // namespace Tamarind
