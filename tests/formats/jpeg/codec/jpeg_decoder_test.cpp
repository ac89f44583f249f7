#include "formats/jpeg/codec/jpeg_decoder.h"

#include <gtest/gtest.h>

#include "foundation/file_exceptions.h"
#include "tests/formats/jpeg/codec/sample_pictures.h"

namespace {

using Bytes = std::vector<uint8_t>;

bool Fails(std::span<const uint8_t> file) {
  try {
    Decode(file);
    return false;
  } catch (const JpegError&) {
    return true;
  } catch (const ReadOffEndException&) {
    return true;
  }
}

constexpr std::pair<int, int> kSizes[] = {{1, 1}, {7, 9}, {17, 16}, {300, 75}};

TEST(JpegDecoder, ReadsFilesOfOthers) {
  const ForeignFile kFiles[] = {{},
                                {.columns = 2, .rows = 2},
                                {.columns = 2, .rows = 1, .restart_interval = 2},
                                {.columns = 1, .rows = 2, .progressive = true},
                                {.columns = 4, .rows = 1},
                                {.columns = 2, .rows = 2, .progressive = true, .restart_interval = 3},
                                {.components = 1},
                                {.components = 1, .progressive = true, .quality = 100},
                                {.components = 4, .quality = 10},
                                {.quality = 100}};
  for (const auto& [width, height] : kSizes)
    for (const ForeignFile& settings : kFiles) {
      const Bytes file = EncodeElsewhere(MakePicture(width, height), settings);
      EXPECT_LE(LargestDifference(Decode(file), DecodeElsewhere(file)), 2)
          << width << "x" << height << " file " << &settings - kFiles;
    }
}

TEST(JpegDecoder, ReadsOurFiles) {
  for (const auto& [width, height] : kSizes)
    for (int components : {1, 3})
      for (int level = 0; level <= kMaxProgressiveLevel; ++level)
        for (float scale : {2.4f, 0.1f}) {
          JpegSettings settings = Scaled(scale);
          settings.progressive_level = level;
          const Bytes file = Encode(MakePicture(width, height), settings, components);
          EXPECT_LE(LargestDifference(Decode(file), DecodeElsewhere(file)), 2) << width << " level " << level;
        }
}

// A file may lack its end marker, but no other byte.
TEST(JpegDecoder, FailsForFilesThatAreCutOff) {
  for (bool progressive : {false, true}) {
    const Bytes file = EncodeElsewhere(MakePicture(20, 20), {.columns = 2, .rows = 2, .progressive = progressive});
    for (size_t size = 0; size + 3 < file.size(); ++size) EXPECT_TRUE(Fails(std::span(file).first(size))) << size;
    EXPECT_FALSE(Fails(std::span(file).first(file.size() - 2)));
  }
}

// Whatever one byte becomes, there is a picture or a failure. The sanitisers watch.
TEST(JpegDecoder, SurvivesDamagedFiles) {
  for (bool progressive : {false, true}) {
    const Bytes sound = EncodeElsewhere(MakePicture(20, 20),
                                        {.columns = 2, .rows = 2, .progressive = progressive, .restart_interval = 1});
    int failures = 0;
    for (size_t i = 0; i < sound.size(); ++i)
      for (int change : {0x01, 0x10, 0x80, 0xFF}) {
        Bytes file = sound;
        file[i] = uint8_t(file[i] ^ change);
        failures += Fails(file);
      }
    EXPECT_GT(failures, 100);
  }
}

TEST(JpegDecoder, KeepsSegmentsButItsOwn) {
  JpegSettings settings = Scaled(1);
  settings.segments = {{0xFF, 0xE1, 0, 4, 'a', 'b'}};
  const Bytes file = Encode(MakePicture(8, 8), settings);
  const JpegDecoder decoder(file);
  ASSERT_EQ(decoder.GetSegments().size(), 1u);
  EXPECT_EQ(decoder.GetSegments()[0].marker, JpegMarker::kApp1);
  EXPECT_EQ(decoder.GetSegments()[0].content.size(), 2u);
}

}  // namespace
