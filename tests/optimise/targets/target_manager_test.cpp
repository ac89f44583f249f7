#include "optimise/targets/target_manager.h"

#include <gtest/gtest.h>

#include <limits>
#include <random>
#include <set>

#include "formats/gif/gif_writer.h"
#include "imaging/core/animation/animation.h"
#include "optimise/targets/sources/matted_source.h"
#include "tests/optimise/targets/target_fixture.h"
#include "tests/webdoc/slices/slice_fixtures.h"

using Tamarind::Channel;
using Tamarind::ImageTileArray;

namespace {

class TargetManagerTest : public TargetTest {
 protected:
  Channel MakeIndexes(int32_t frame = 0) {
    return manager.MakeColorIndexChannel(document.GetOptimizationSettings(),
                                         {kDefaultSliceGroup, kDocumentFrameSet, frame}, nullptr);
  }
  ColorTable GetTable() {
    return manager.GetFinalColorTable(document.GetTargetSettings(kDefaultSliceGroup), kDocumentFrameSet,
                                      kDefaultSliceGroup);
  }
};

TEST_F(TargetManagerTest, EveryIndexIsInThePalette) {
  for (FileFormat format : {FileFormat::kGIF, FileFormat::kWBMP})
    for (bool transparency : {true, false})
      for (auto reduction : {ReductionAlgorithm::kSelective, ReductionAlgorithm::kMacOSSystem,
                             ReductionAlgorithm::kWindowsSystem, ReductionAlgorithm::kWeb, ReductionAlgorithm::kFast})
        for (int dither = 0; dither < 6; ++dither) {
          TargetSettings settings = MakeDefaultSettings(format);
          settings.transparency = transparency;
          settings.reduction_algorithm = reduction;
          settings.num_colors = 12;
          settings.dither_algorithm = settings.transparency_dither_algorithm = DitherAlgorithm(dither);
          Use(settings);
          const Channel indexes = MakeIndexes();
          const ColorTable table = GetTable();
          const auto label = testing::Message() << int(format) << transparency << int(reduction) << dither;
          ASSERT_LE(table.GetCount(), 12) << label;
          EXPECT_EQ(indexes.GetBounds(), GRect::FromSize(kWidth, kHeight));
          bool has_transparent_pixel = false;
          for (int32_t y = 0; y < kHeight; ++y)
            for (int32_t x = 0; x < kWidth; ++x) {
              ASSERT_LT(indexes.GetPixel({x, y}), table.GetCount()) << label;
              has_transparent_pixel |= table.GetColor(indexes.GetPixel({x, y})).alpha == 0;
            }
          EXPECT_EQ(has_transparent_pixel, transparency && format == FileFormat::kGIF) << label;
        }
}

TEST_F(TargetManagerTest, AnOddStoredPaletteStillGivesAPicture) {
  const ColorTable odd[] = {ColorTable(), {NativeQuad{0, 0, 0, 100}, NativeQuad{255, 255, 255, 255}}};
  for (const ColorTable& stored : odd)
    for (int lossy : {0, 30})
      for (bool transparency : {false, true})
        for (bool auto_reduce : {false, true})
          for (auto reduction : {ReductionAlgorithm::kFileBased, ReductionAlgorithm::kCustom}) {
            TargetSettings settings = MakeDefaultSettings(FileFormat::kGIF);
            settings.transparency = transparency;
            settings.auto_reduce = auto_reduce;
            settings.reduction_algorithm = reduction;  // of a name that nobody knows
            settings.color_table = stored;
            settings.lossy = lossy;
            Use(settings);
            std::vector<uint8_t> indexes(kWidth * kHeight);
            MakeIndexes().ReadPixels({0, 0, kWidth, kHeight}, indexes.data(), kWidth);
            std::multiset<uint8_t> alphas;
            for (uint8_t index : std::set(indexes.begin(), indexes.end()))
              alphas.insert(GetTable().GetColor(index).alpha);
            EXPECT_EQ(alphas.count(255), 2u)
                << stored.GetCount() << lossy << transparency << auto_reduce << int(reduction);
            EXPECT_EQ(alphas.count(0), transparency ? 1u : 0u);
          }
}

// What a viewer shows of a GIF without transparent pixels.
ImageTileArray Decode(const Channel& indexes, const ColorTable& table) {
  const GRect bounds = indexes.GetBounds();
  ImageTileArray pixels(bounds, Tamarind::RGBColorSpace::Instance(), 0, 0, true);
  for (int32_t y = bounds.top; y < bounds.bottom; ++y)
    for (int32_t x = bounds.left; x < bounds.right; ++x) {
      const NativeQuad color = table.GetColor(indexes.GetPixel({x, y}));
      pixels.WriteInterleaved({x, y, x + 1, y + 1}, &color, 0);
    }
  return pixels;
}

size_t GetGifSize(const Channel& indexes, const ColorTable& table) {
  const int32_t width = indexes.GetBounds().Width();
  std::vector<uint8_t> rows(size_t(indexes.GetBounds().Area()));
  indexes.ReadPixels(indexes.GetBounds(), rows.data(), width);
  GifFrame frame;
  frame.rect = indexes.GetBounds();
  return EncodeGifFrame(frame, {rows.data(), width}, GetGifColorBits(size_t(table.GetCount()))).size();
}

TEST_F(TargetManagerTest, FewColorsComeBackExactly) {
  ImageTileArray pixels = MakePixels(GRect::FromSize(kWidth, kHeight), kWhite);
  std::mt19937 random(1);
  for (int i = 0; i < 250; ++i) {
    const NativeQuad color{uint8_t(random()), uint8_t(random()), uint8_t(random()), 255};
    pixels.WriteInterleaved({i % kWidth, i / kWidth * 3, i % kWidth + 1, i / kWidth * 3 + 1}, &color, 0);
  }
  ShowPixels(pixels);
  for (auto reduction :
       {ReductionAlgorithm::kAdaptive, ReductionAlgorithm::kSelective, ReductionAlgorithm::kPerceptual}) {
    TargetSettings settings = MakeDefaultSettings(FileFormat::kPNG8);
    settings.reduction_algorithm = reduction;
    Use(settings);
    EXPECT_EQ(Decode(MakeIndexes(), GetTable()), pixels) << int(reduction);
  }
}

TEST_F(TargetManagerTest, AnswersFromItsCache) {
  const Channel first = MakeIndexes();
  EXPECT_TRUE(MakeIndexes().SharesBodyWith(first));
  TargetSettings settings = document.GetTargetSettings(kDefaultSliceGroup);
  settings.quality = 3;  // of no use for GIF
  Use(settings);
  EXPECT_TRUE(MakeIndexes().SharesBodyWith(first));
  settings.num_colors = 3;
  Use(settings);
  EXPECT_FALSE(MakeIndexes().SharesBodyWith(first));
}

TEST_F(TargetManagerTest, LossMakesFilesSmaller) {
  size_t size = std::numeric_limits<size_t>::max();
  for (int lossy : {0, 20, 50, 100}) {
    TargetSettings settings = MakeDefaultSettings(FileFormat::kGIF);
    settings.lossy = lossy;
    Use(settings);
    const size_t smaller = GetGifSize(MakeIndexes(), GetTable());
    EXPECT_LT(smaller, size) << lossy;
    size = smaller;
  }
}

TEST_F(TargetManagerTest, FramesKeepWhatDoesNotMove) {
  AnimateSquare();
  ASSERT_EQ(manager.CountDistinctFrames(kDocumentFrameSet, kDefaultSliceGroup), 3);
  for (auto dither : {DitherAlgorithm::kDiffusion, DitherAlgorithm::kFastDiffusion})
    for (int lossy : {0, 60}) {
      TargetSettings settings = MakeDefaultSettings(FileFormat::kGIF);
      settings.num_colors = 16;
      settings.dither_algorithm = dither;
      settings.lossy = lossy;
      Use(settings);
      const Channel last = MakeIndexes(2);  // asks for the frames before it
      const Channel first = MakeIndexes(0);
      EXPECT_TRUE(first.Equals(last, {24, 0, kWidth, kHeight})) << int(dither) << lossy;
      EXPECT_TRUE(first.Equals(last, {0, 8, kWidth, kHeight})) << int(dither) << lossy;
      EXPECT_FALSE(first.Equals(last, {2, 2, 8, 8})) << int(dither) << lossy;
    }
}

TEST_F(TargetManagerTest, WhatLiesInASliceIsNotSeenInThoseAroundIt) {
  constexpr GRect kSlice{10, 0, 50, 20};
  std::vector<Channel> around;
  for (const Pixel& color : {kRed, kWhite}) {
    ImageTileArray pixels = MakeSoftPicture();
    pixels.CopyFrom(MakePixels(kSlice, color), kSlice, kSlice.Origin());
    ShowPixels(pixels);
    document.SetSliceLists(MakeList(pixels.GetBounds(), {MakeUserSlice(1, kSlice)}), true);
    TargetSettings settings = MakeDefaultSettings(FileFormat::kGIF);
    settings.num_colors = 8;
    Use(settings);
    around.push_back(MakeIndexes());
  }
  EXPECT_TRUE(around[0].Equals(around[1], {0, kSlice.bottom, kWidth, kHeight}));
}

TEST_F(TargetManagerTest, PreparesPicturesAsTheyAreMadeOneByOne) {
  std::vector<Vireo::Slice> slices;
  for (int32_t i = 0; i < 4; ++i) slices.push_back(MakeUserSlice(i + 1, {i * 15, 0, (i + 1) * 15, kHeight}));
  document.SetSliceLists(MakeList(GRect::FromSize(kWidth, kHeight), slices), true);
  AnimateSquare();
  TargetSettings lossy = MakeDefaultSettings(FileFormat::kGIF);
  lossy.lossy = 50;
  document.SetTargetSettings(lossy, SliceGroupID(2));

  std::vector<TargetFrame> frames;
  for (int32_t group = 1; group <= 4; ++group)
    for (int32_t frame = 0; frame < 3; ++frame) frames.push_back({SliceGroupID(group), kDocumentFrameSet, frame});
  const auto make_pictures = [&] {
    std::vector<Channel> pictures;
    for (const TargetFrame& frame : frames)
      pictures.push_back(manager.MakeColorIndexChannel(document.GetOptimizationSettings(), frame, nullptr));
    return pictures;
  };
  const std::vector<Channel> one_by_one = make_pictures();
  manager.ClearCaches();
  manager.Prepare(document.GetOptimizationSettings(), frames, nullptr);
  EXPECT_EQ(make_pictures(), one_by_one);
}

TEST(MattedSource, LiesOverTheMatteUnlessTransparencyStays) {
  const GRect bounds = GRect::FromSize(8, 8);
  const ImageTileArray clear = MakePixels(bounds, {0, 255, 0, 0});
  TargetSettings settings = MakeDefaultSettings(FileFormat::kJPEG);
  settings.matte_color = {0, 0, 255, 255};
  EXPECT_EQ(MakeMattedSource(clear, bounds, settings), MakePixels(bounds, kRed));
  settings.no_matte_color = true;
  EXPECT_EQ(MakeMattedSource(clear, bounds, settings), MakePixels(bounds, kWhite));
  EXPECT_EQ(MakeMattedSource(clear, bounds, MakeDefaultSettings(FileFormat::kPNG24)), clear);
}

}  // namespace
