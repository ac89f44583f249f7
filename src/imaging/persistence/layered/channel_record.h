#pragma once

#include <cstdint>
#include <functional>
#include <vector>

#include "framework/core/progress_scope.h"
#include "imaging/persistence/layered/layered_file.h"
#include "imaging/pixels/tiles/image_tile.h"

namespace Tamarind {

inline constexpr int kSecondMaskChannel = -3;  // the layer's own mask, where kLayerMaskChannel is a drawn vector mask

// One channel of a layered file. For writing it knows where its pixels come from, and has measured them: lengths stand
// in front of the data. They are asked for in strips, and must not change until they are written.
class ChannelRecord {
 public:
  using Source = std::function<void(ChannelBuffer& strip)>;

  // A layer's channel has a compression of its own, and is packed only if that makes it smaller. Over an empty
  // rectangle it has no data.
  static ChannelRecord ForLayer(int id, const GRect& rect, Source source, ChannelCompression compression,
                                LProgressScope& progress);
  // The channels of the merged image all keep the compression that they are given.
  static ChannelRecord ForChannel(const Channel& channel, const GRect& rect, ChannelCompression compression,
                                  LProgressScope& progress);

  // The entry in a layer record: the ID, and the length of the data with their compression word and table.
  static ChannelRecord Read(SReadStream& stream);
  void WriteEntry(SWriteStream& stream) const;
  int GetID() const { return id_; }
  int64_t GetLength() const { return length_; }  // negative when it isn't known

  void WriteRowCounts(SWriteStream& stream) const;
  void WriteRows(SWriteStream& stream, LProgressScope& progress) const;
  void WriteLayerData(SWriteStream& stream, LProgressScope& progress) const;  // the compression word, and these two

 private:
  void Measure(LProgressScope& progress);
  void MakeRaw();
  void ForEachRow(LProgressScope& progress, const std::function<void(std::span<const uint8_t>)>& visit) const;

  int id_ = 0;
  int64_t length_ = 0;
  GRect rect_;
  ChannelCompression compression_ = ChannelCompression::kRaw;
  std::vector<uint32_t> row_counts_;
  Source source_;
};

}  // namespace Tamarind
