/*
 * Tests how pictures are reduced to the colours of a table, with each kind of dithering and
 * without. A test paints a picture from a function, makes a quantizer from one of the Kind
 * entries, and ReduceColors sends the pixel rows through it into a new picture. Dithered results
 * are mostly judged by the mean of a channel, because dithering moves single pixels but should
 * keep the average. Exact comparisons are left for cases where the outcome is fixed, such as
 * pinned colours, the region's edges and the number of threads.
 */
#include "optimise/dither/quantizer.h"

#include <gtest/gtest.h>

#include <functional>

#include "foundation/parallel.h"
#include "imaging/pixels/colors/rgb_color_space.h"
#include "optimise/dither/diffusion_quantizer.h"
#include "optimise/dither/ordered_quantizer.h"

using Tamarind::Channel;
using Tamarind::ImageTileArray;

namespace {

constexpr NativeQuad kBlack{0, 0, 0, 255};
constexpr NativeQuad kWhite{255, 255, 255, 255};
// 128 by 128 pixels that do not start at the origin, so code that mixes up picture and array
// coordinates gives itself away.
constexpr GRect kBounds{10, 20, 138, 148};

const MatteSpec kKeepTransparent = MatteSpec::Make({}, TransparencyMode::kTransparent, true);

// Asks for the colour of each place in picture coordinates, row by row, which is the order that
// WriteInterleaved takes. The row stride is in bytes, four for each pixel.
ImageTileArray MakePicture(const GRect& bounds, const std::function<NativeQuad(GPoint)>& color_at) {
  std::vector<NativeQuad> pixels;
  for (int32_t y = bounds.top; y < bounds.bottom; ++y)
    for (int32_t x = bounds.left; x < bounds.right; ++x) pixels.push_back(color_at({x, y}));
  ImageTileArray picture(bounds, Tamarind::RGBColorSpace::Instance(), 0, 0, true);
  picture.WriteInterleaved(bounds, pixels.data(), bounds.Width() * 4);
  return picture;
}

ImageTileArray Fill(const GRect& bounds, NativeQuad color) {
  return MakePicture(bounds, [&](GPoint) { return color; });
}

std::vector<NativeQuad> Read(const ImageTileArray& picture, const GRect& rect) {
  std::vector<NativeQuad> pixels(size_t(rect.Area()));
  picture.ReadInterleaved(rect, pixels.data(), rect.Width() * 4);
  return pixels;
}

ImageTileArray ReduceColors(const ImageTileArray& source, const GRegion& region, CQuantizer& quantizer,
                            const Channel* weights = nullptr) {
  // The result starts with 77 in its channels, a value that the tables here do not have, so pixels
  // that were not written can be recognised.
  ImageTileArray result(source.GetBounds(), source.GetColorSpace(), 77, 77, true);
  ProcessPixelRows(
      source, result, region, weights, [&](const PixelRows& rows) { quantizer.QuantizeRows(rows); }, nullptr);
  return result;
}

// The member pointer picks the channel, so one function serves for the colours and for alpha.
double MeanOf(const std::vector<NativeQuad>& pixels, uint8_t NativeQuad::*channel) {
  double sum = 0;
  for (const NativeQuad pixel : pixels) sum += pixel.*channel;
  return sum / double(pixels.size());
}

// Pairs a factory with the name that failure messages show. The factories capture nothing, so they
// convert to a plain function pointer, and each call gives a fresh quantizer that carries nothing
// over from an earlier picture.
struct Kind {
  const char* name;
  std::unique_ptr<CQuantizer> (*make)(QuantizerTarget, std::shared_ptr<const CNearestColorCache>);
};

const Kind kDiffusion{"diffusion", [](QuantizerTarget target, auto search) -> std::unique_ptr<CQuantizer> {
                        return std::make_unique<CDiffusionQuantizer>(std::move(target), search, 128, 100, true);
                      }};
// The same class as kDiffusion at a strength of 0 instead of 100, to be compared with kNone.
const Kind kDiffusionOfNothing{"diffusion of 0 %",
                               [](QuantizerTarget target, auto search) -> std::unique_ptr<CQuantizer> {
                                 return std::make_unique<CDiffusionQuantizer>(std::move(target), search, 128, 0, true);
                               }};
// Has two strengths, 100 and 0, between which the weights choose. Without weights it must dither
// like the others, as the test of the greys shows.
const Kind kZoned{"zoned", [](QuantizerTarget target, auto search) -> std::unique_ptr<CQuantizer> {
                    return std::make_unique<CVariableDiffusionQuantizer>(std::move(target), search, 128, 100, 0, true);
                  }};
const Kind kFast{"fast", [](QuantizerTarget target, auto search) -> std::unique_ptr<CQuantizer> {
                   // This kind does not use the search itself but builds an inverse map from the
                   // same table.
                   const auto map = std::make_shared<const CInverseColorMap>(search->GetColorTable());
                   return std::make_unique<CFastDiffusionQuantizer>(std::move(target), map, 128);
                 }};
const Kind kPattern{"pattern", [](QuantizerTarget target, auto search) -> std::unique_ptr<CQuantizer> {
                      return std::make_unique<COrderedQuantizer>(std::move(target), search, GetPatternMatrix());
                    }};
const Kind kNoise{"noise", [](QuantizerTarget target, auto search) -> std::unique_ptr<CQuantizer> {
                    return std::make_unique<COrderedQuantizer>(std::move(target), search, GetNoiseMatrix());
                  }};
const Kind kNone{"none", [](QuantizerTarget target, auto search) -> std::unique_ptr<CQuantizer> {
                   return std::make_unique<CNoDitherQuantizer>(std::move(target), search);
                 }};

std::unique_ptr<CQuantizer> Make(const Kind& kind, const ColorTable& table,
                                 std::shared_ptr<CTransparencyDither> transparency_dither = nullptr) {
  // The table serves both as the colours to search and, with an empty map, as the colours to
  // write.
  return kind.make({OutputColors(table, {}), kKeepTransparent, std::move(transparency_dither)},
                   std::make_shared<const CNearestColorCache>(table));
}

TEST(Quantizer, DitheringKeepsTheMeanOfGreys) {
  const ColorTable table{kBlack, kWhite};
  for (const Kind& kind : {kDiffusion, kZoned, kFast, kPattern, kNoise})
    for (uint8_t grey : {64, 128, 200}) {
      const auto result = ReduceColors(Fill(kBounds, {grey, grey, grey, 255}), kBounds, *Make(kind, table));
      EXPECT_NEAR(MeanOf(Read(result, kBounds), &NativeQuad::green), grey, 12) << kind.name << " of " << int(grey);
    }
}

TEST(Quantizer, DiffusionOfNothingIsNoDithering) {
  const ColorTable table{kBlack, {90, 90, 90, 255}, kWhite};
  const ImageTileArray ramp = MakePicture(kBounds, [](GPoint place) {
    return NativeQuad{uint8_t(place.x), uint8_t(place.x + place.y), uint8_t(place.y), 255};
  });
  // At strength 0 no error may reach a neighbour, so the pictures must agree pixel for pixel and
  // not just in their mean.
  EXPECT_EQ(ReduceColors(ramp, kBounds, *Make(kDiffusionOfNothing, table)),
            ReduceColors(ramp, kBounds, *Make(kNone, table)));
}

TEST(Quantizer, FastDiffusionKeepsTheMeanOfARampAndItsTransparentPixels) {
  const GRect hole{40, 40, 60, 60};
  const ImageTileArray ramp = MakePicture(kBounds, [&](GPoint place) {
    // Runs from 0 at the left edge to 254 at the right one, two levels for each column.
    const uint8_t level = uint8_t(2 * (place.x - kBounds.left));
    return hole.Contains(place) ? NativeQuad{} : NativeQuad{level, level, level, 255};
  });
  const auto result = ReduceColors(ramp, kBounds, *Make(kFast, {kBlack, {90, 90, 90, 255}, kWhite, {}}));
  // The mean of alpha is compared as well, so that neither too many nor too few pixels become
  // transparent. The hole is then checked by itself.
  for (auto channel : {&NativeQuad::green, &NativeQuad::alpha})
    EXPECT_NEAR(MeanOf(Read(result, kBounds), channel), MeanOf(Read(ramp, kBounds), channel), 2);
  EXPECT_TRUE(result.IsTransparent(hole));
}

TEST(Quantizer, ZonesSteerTheDithering) {
  const ColorTable table{kBlack, kWhite};
  Channel weights(kBounds, 255);
  // The left half gets weight 0 and the right half keeps 255.
  weights.FillRect({10, 20, 74, 148}, 0);
  const auto result = ReduceColors(Fill(kBounds, {100, 100, 100, 255}), kBounds, *Make(kZoned, table), &weights);
  // Level 100 is nearer to black than to white, so without dithering the left half is pure black.
  // On the right, white pixels must lift the mean towards 100.
  EXPECT_EQ(MeanOf(Read(result, {10, 20, 74, 148}), &NativeQuad::red), 0);
  EXPECT_GT(MeanOf(Read(result, {74, 20, 138, 148}), &NativeQuad::red), 80);
}

TEST(Quantizer, PinnedColorsStayPure) {
  const NativeQuad orange{0, 128, 255, 255};
  ColorTable table{kBlack, kWhite, orange};
  // Pinned entries are counted from the end of the table, so this pins orange.
  table.SetPinnedCount(1);
  const GRect middle{50, 60, 80, 90};
  // The surrounding colour is not in the table and leaves errors that would spill into the square.
  // A pinned colour must come out unchanged all the same, in each of its 900 pixels.
  const ImageTileArray picture = MakePicture(kBounds, [&](GPoint place) {
    return middle.Contains(place) ? orange : NativeQuad{90, 120, 150, 255};
  });
  for (const Kind& kind : {kDiffusion, kZoned, kPattern, kNoise, kNone}) {
    const auto result = ReduceColors(picture, kBounds, *Make(kind, table));
    EXPECT_EQ(Read(result, middle), std::vector(size_t(middle.Area()), orange)) << kind.name;
  }
}

TEST(Quantizer, WritesFinalColorsInsideTheRegionOnly) {
  const ColorTable generated{kBlack, kWhite}, final_table{{9, 9, 9, 255}, kWhite, {250, 250, 250, 255}};
  // The quantizer finds white as entry 1 of the generated table, and the map turns 1 into entry 2
  // of the final one. That is {250, 250, 250}, so the plain white at entry 1 would reveal a
  // skipped map.
  const std::vector<uint8_t> map{0, 2};
  CExactQuantizer quantizer({OutputColors(final_table, map), kKeepTransparent, nullptr}, generated);
  const GRegion sides = GRegion(GRect{10, 30, 20, 40}) | GRegion(GRect{30, 30, 40, 40});
  const auto result = ReduceColors(Fill(kBounds, kWhite), sides, quantizer);
  const std::vector<NativeQuad> row = Read(result, {9, 30, 41, 31});
  const NativeQuad untouched{77, 77, 77, 77};
  // The row begins at x = 9, so index 1 is x = 10. The indexes are the first and last columns of
  // both rectangles: 10, 19, 30 and 39.
  for (int x : {1, 10, 21, 30}) EXPECT_EQ(row[size_t(x)], final_table.GetColor(2)) << x;
  // These are x = 20, 29 and 40, the pixels just outside the right, left and right edges.
  for (int x : {11, 20, 31}) EXPECT_EQ(row[size_t(x)], untouched) << x;
}

TEST(Quantizer, GivesTheSameForAnyNumberOfThreads) {
  const ColorTable table{kBlack, {40, 90, 160, 255}, {200, 180, 90, 255}, kWhite};
  // Tall enough to give several threads work, while a dither that carries errors from row to row
  // must still not depend on how the rows are shared out.
  const GRect bounds = GRect::FromSize(128, 10000);
  const ImageTileArray picture = MakePicture(bounds, [](GPoint place) {
    // Alpha rises by one every 39 rows and wraps to 0 for the last 16, since 39 * 256 is 9984.
    return NativeQuad{uint8_t(place.x * 2), uint8_t(place.y), uint8_t(place.x + place.y), uint8_t(place.y / 39)};
  });
  for (const Kind& kind : {kDiffusion, kNoise}) {
    const auto run = [&](int threads) {
      SetParallelThreads(threads);
      auto result = ReduceColors(picture, bounds, *Make(kind, table));
      // The number of threads is global, so it is put back before the next run or test.
      SetParallelThreads(0);
      return result;
    };
    EXPECT_EQ(run(1), run(3)) << kind.name;
  }
}

TEST(TransparencyDither, AsManyPixelsAreOpaqueAsAlphaSays) {
  // Black and a transparent entry are the only outputs, so alpha comes out as 0 or 255 and its
  // mean tells the share of opaque pixels. An alpha of 192 should leave about three quarters of
  // them opaque.
  const ColorTable table{kBlack, {}};
  for (uint8_t alpha : {0, 64, 128, 192, 255}) {
    const std::pair<const char*, std::shared_ptr<CTransparencyDither>> dithers[] = {
        {"diffusion", std::make_shared<CTransparencyDiffusionDither>(kKeepTransparent, 128, 100, true)},
        {"pattern", std::make_shared<CTransparencyOrderedDither>(kKeepTransparent, GetPatternMatrix())},
        {"noise", std::make_shared<CTransparencyOrderedDither>(kKeepTransparent, GetNoiseMatrix())},
    };
    for (const auto& [name, dither] : dithers) {
      // The colours go through the same diffusion each time; only the transparency dither differs.
      const auto result = ReduceColors(Fill(kBounds, {0, 0, 0, alpha}), kBounds, *Make(kDiffusion, table, dither));
      EXPECT_NEAR(MeanOf(Read(result, kBounds), &NativeQuad::alpha), alpha, 8) << name;
    }
  }
}

}  // namespace
