#include "metadata/public_picture.h"

#include <gtest/gtest.h>

#include "formats/png/parallel_deflate.h"
#include "formats/png/png_writer.h"
#include "tests/imaging/record_bytes.h"

namespace {

using Bytes = std::vector<uint8_t>;

struct Kind {
  PngColorType type;
  uint8_t depth = 8;
  bool interlaced = false;
  int frames = 0;  // of an animation
};

// The packed rows of two pixels, the second of which is transparent.
Bytes MakeRows(const Kind& kind, uint8_t hidden) {
  const size_t sample_bytes = std::max(1, kind.depth / 8), pixel_bytes = GetSampleCount(kind.type) * sample_bytes;
  Bytes rows(1, 0);
  if (kind.type == PngColorType::kPalette) {
    rows.push_back(hidden == 0 ? 0x01 : 0x02);  // half a byte each
  } else {
    rows.insert(rows.end(), pixel_bytes, 200);
    if (kind.interlaced) rows.push_back(0);  // it has a row of its own
    rows.insert(rows.end(), pixel_bytes - sample_bytes, hidden);
    rows.insert(rows.end(), sample_bytes, 0);
  }
  ParallelDeflate deflate(2);
  deflate.Add(rows, true);
  return deflate.TakeStream();
}

Bytes MakePicture(const Kind& kind, uint8_t hidden) {
  const Bytes rows = MakeRows(kind, hidden);
  const auto write = [&](SWriteStream& out) {
    PngWriter writer(out);
    out.WriteBytes(kPngSignature);
    writer.WriteChunk("IHDR", Bytes{0, 0, 0, 2, 0, 0, 0, 1, kind.depth, uint8_t(kind.type), 0, 0, kind.interlaced});
    if (kind.type == PngColorType::kPalette) {
      writer.WriteChunk("PLTE", Bytes{9, 9, 9, hidden, 0, 0, 0, hidden, 0});
      writer.WriteChunk("tRNS", Bytes{255, 0, 0});
    }
    if (kind.frames == 0) writer.WriteChunk("IDAT", rows);
    uint8_t number = 0;
    for (int frame = 0; frame < kind.frames; ++frame) {
      writer.WriteChunk("fcTL",
                        Bytes{0, 0, 0, number++, 0, 0, 0, 2, 0, 0, 0, 1, 0, 0, 0, 0, 0, 0, 0, 0, 0, 1, 0, 9, 0, 0});
      const size_t piece = hidden == 0 ? rows.size() : 5;
      for (size_t start = 0; start < rows.size(); start += piece) {
        Bytes data(rows.begin() + ptrdiff_t(start), rows.begin() + ptrdiff_t(std::min(rows.size(), start + piece)));
        if (frame > 0) data.insert(data.begin(), {0, 0, 0, number++});
        writer.WriteChunk(frame > 0 ? "fdAT" : "IDAT", data);
      }
    }
    writer.WriteEnd();
  };
  return WrittenBy(write);
}

}  // namespace

// What was cut away from a picture must not be published with it.
TEST(PublicPicture, DoesNotDependOnWhatTransparentPixelsHide) {
  const Kind kKinds[] = {{PngColorType::kRGBA},
                         {PngColorType::kRGBA, 16, true},
                         {PngColorType::kGrayAlpha, 16},
                         {PngColorType::kPalette, 4},
                         {PngColorType::kRGBA, 8, false, 3}};
  for (const Kind& kind : kKinds) {
    const auto publish = [&](uint8_t hidden) {
      return WrittenBy([&](SWriteStream& out) { WritePublicPicture(MakePicture(kind, hidden), true, out); });
    };
    EXPECT_EQ(publish(0), MakePicture(kind, 0)) << int(kind.type) << " " << int(kind.depth);
    EXPECT_EQ(publish(77), publish(0)) << int(kind.type) << " " << int(kind.depth);
  }
}
