// Layers to and from their records, and a record of each kind of adjustment.
#pragma once

#include <gtest/gtest.h>

#include "foundation/streams/read_stream.h"
#include "imaging/core/image/image.h"
#include "imaging/core/layers/layer_factory.h"
#include "tests/imaging/record_bytes.h"

struct LayerRecord {
  std::string key;
  // Empty by default, for kinds whose key says it all, such as "nvrt".
  RecordBytes data{};
};

// As from a file, in which other bytes lie around the data.
inline std::unique_ptr<CLayer> ReadLayer(const Tamarind::LayerFactory& factory, const LayerRecord& record,
                                         const CImage& image = CImage()) {
  std::vector<uint8_t> file = RecordBytes().Text(record.key).bytes;
  file.insert(file.end(), record.data.bytes.begin(), record.data.bytes.end());
  // Ones instead of zeros or an early end, so that a reader running past its data picks up wrong
  // values.
  file.resize(file.size() + 1000, 1);
  SReadStream stream(file, std::endian::big);
  const uint32_t key = stream.ReadOSType();
  // Away from the data, which starts at 4 after the key. The factory has to go there by the offset
  // it is given and then put the stream back to 1.
  stream.SetPosition(1);
  auto layer = factory.CreateLayer(image, {key, 4, uint32_t(record.data.bytes.size())}, stream, kNoLayer);
  EXPECT_EQ(stream.GetPosition(), 1u);
  return layer;
}

inline void ExpectWrittenAs(const CLayer& layer, const LayerRecord& record) {
  RecordBytes expected;
  // The length counts the whole data with any closing zeros, as in the 56 bytes of the "curv"
  // sample.
  expected.Text("7QIM").Text(record.key).Longs({std::ssize(record.data.bytes)});
  expected.bytes.insert(expected.bytes.end(), record.data.bytes.begin(), record.data.bytes.end());
  // Writes a clone, so a setting lost in copying fails here as well.
  EXPECT_EQ(WrittenBy([&](SWriteStream& stream) { layer.Clone()->WriteAdditionalInfo(stream); }), expected.bytes)
      << record.key;
}

// The sets from the composite on, as we write them.
inline LayerRecord LevelsOf(std::initializer_list<int> sets) {
  const std::initializer_list<int> neutral{0, 255, 0, 255, 100};
  RecordBytes data;
  // Five numbers make a set, so the list must hold whole sets. Ten numbers are two sets and 27
  // neutral ones follow; these 29 and the 32 at the end make the 61 written after "Lvls".
  data.Shorts({2}).Shorts(sets).Repeat(29 - int(sets.size()) / 5, neutral);
  return {"levl", data.Text("Lvls").Shorts({3, 61}).Repeat(32, neutral)};
}

inline LayerRecord HueSaturationOf(bool colorize, std::initializer_list<int> tint, std::initializer_list<int> master) {
  RecordBytes data;
  // The shift puts the flag in the first byte of its pair: true is 01 00.
  data.Shorts({2, colorize << 8}).Shorts(tint).Shorts(master);
  // Six ranges, each rising over 30 degrees and falling over 30. Hue 0 gives 315, 345, 15, 45, and
  // its fall from 15 to 45 is the rise of hue 60. Only the first two can wrap, as 300 + 45 stays
  // below 360.
  for (int hue = 0; hue < 360; hue += 60)
    data.Shorts({(hue + 315) % 360, (hue + 345) % 360, hue + 15, hue + 45, 0, 0, 0});
  return {"hue2", data};
}

// Each as we would write it, and strong enough to be seen.
inline std::vector<LayerRecord> GetSampleAdjustments() {
  // The leading 4 counts the pairs after it.
  const std::initializer_list<int> curve{4, 0, 0, 30, 64, 225, 192, 255, 255};
  RecordBytes map;
  // The closing 2 counts the two entries of the next line.
  map.Shorts({1, 1}).Longs({1}).Shorts({0, 2});
  map.Longs({0, 50}).Shorts({0, 0, 0, 30000, 0, 0}).Longs({4096, 40}).Shorts({0, 65535, 55000, 20000, 0, 0});
  map.Shorts({1}).Longs({0, 50}).Shorts({255, 2, 4096, 32}).Zeros(14).Shorts({3}).Zeros(18);
  return {
      LevelsOf({30, 220, 0, 255, 140, 0, 255, 40, 255, 100}),
      {"curv",
       RecordBytes().Zeros(1).Shorts({1, 0, 1}).Shorts(curve).Text("Crv ").Shorts({4, 0, 1, 0}).Shorts(curve).Zeros(1)},
      {"brit", RecordBytes().Shorts({30, 40, 127, 0x100})},
      {"blnc", RecordBytes().Shorts({-40, 0, 40, 10, -30, 0, 40, 0, -40, 0x100})},
      {"hue ", RecordBytes().Shorts({1, 0x100, 20, -10, 5}).Shorts({1, 2, 3, 4, 5, 6, 7}).Repeat(14, {-9})},
      {"selc", RecordBytes().Shorts({1, 1}).Zeros(8).Repeat(9, {-30, 20, 0, 10})},
      {"thrs", RecordBytes().Shorts({128, 0})},
      {"nvrt"},
      {"post", RecordBytes().Shorts({4, 0})},
      HueSaturationOf(false, {-30, 25, 0}, {120, 30, -10}),
      {"mixr", RecordBytes().Shorts({1, 0, 0, 0, 100, 0, 0, 20, 80, 0, 0, 0, 100, 0, 0, 0, 5, 0, 0, 0, 100, 0})},
      {"grdm", map},
      {"phfl", RecordBytes().Shorts({3}).Longs({32768, 26000, 9000, 80}).Shorts({0x100})},
  };
}
