#include "imaging/pixels/scaling/transform_handles.h"

#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include <cmath>
#include <random>

#include "framework/core/progress_scope.h"
#include "imaging/pixels/colors/rgb_color_space.h"
#include "imaging/pixels/scaling/color_spread.h"
#include "imaging/pixels/scaling/extend_borders.h"
#include "imaging/pixels/scaling/plane_scaler.h"
#include "imaging/pixels/shapes/shape_channel.h"
#include "imaging/pixels/shapes/vector_mask_transform.h"
#include "tests/imaging/geometry/test_paths.h"

using namespace Tamarind;
using testing::ElementsAre;

namespace {

constexpr GRect kBounds{10, -20, 310, 180};
constexpr int32_t kCubic = 2;

template <class Value>
Channel Draw(const GRect& bounds, Value value_at) {
  std::vector<uint8_t> pixels;
  for (int32_t y = bounds.top; y < bounds.bottom; ++y) {
    for (int32_t x = bounds.left; x < bounds.right; ++x) pixels.push_back(uint8_t(value_at(x + 0.5, y + 0.5) + 0.5));
  }
  Channel channel(bounds);
  channel.WritePixels(bounds, pixels.data(), bounds.Width());
  return channel;
}

Channel Noise(const GRect& bounds = kBounds) {
  return Draw(bounds, [random = std::mt19937()](double, double) mutable { return double(1 + random() % 255); });
}

std::vector<uint8_t> PixelsOf(const Channel& channel) {
  return ReadBand(channel, ToVRect(channel.GetBounds()), false, 0);
}

Channel Moved(Channel channel, const PixelTransform& transform, int32_t interpolation = kCubic) {
  transform.TransformPixels(channel, interpolation, false, 0);
  return channel;
}

// The corners as (x, y).
DistortTransform Distortion(const std::array<CornerQuad::Point, 4>& corners,
                            DistortMode mode = DistortMode::kPerspective) {
  CornerQuad quad;
  for (size_t i = 0; i < corners.size(); ++i) quad.SetCorner(i, corners[i]);
  return {kBounds, quad, mode};
}

TEST(PixelTransform, QuarterTurnsAndFlipsAreExact) {
  const Channel small = Draw({0, 0, 3, 2}, [](double x, double y) { return x + 3 * y - 1; });  // 1 2 3 above 4 5 6
  const GRect& bounds = small.GetBounds();
  EXPECT_THAT(PixelsOf(Moved(small, PixelRotation(bounds, 90))), ElementsAre(4, 1, 5, 2, 6, 3));
  EXPECT_THAT(PixelsOf(Moved(small, PixelRotation(bounds, 270))), ElementsAre(3, 6, 2, 5, 1, 4));
  EXPECT_THAT(PixelsOf(Moved(small, PixelFlip(bounds, true, false))), ElementsAre(3, 2, 1, 6, 5, 4));
  EXPECT_EQ(Moved(small, PixelFlip({0, 0, 9, 9}, false, true)).GetBounds(), (GRect{0, 7, 3, 9}));

  const Channel noise = Noise();
  const PixelRotation quarter(kBounds, 90);
  EXPECT_TRUE(Moved(Moved(noise, quarter), quarter) == Moved(noise, PixelFlip(kBounds, true, true)));
  EXPECT_TRUE(Moved(Moved(Moved(Moved(noise, quarter), quarter), quarter), quarter) == noise);
  EXPECT_TRUE(Moved(noise, DistortTransform(kBounds, SkewScaleParameters{})) == noise);
  EXPECT_TRUE(Moved(noise, DistortTransform(kBounds, {.scale_h = -1})) ==
              Moved(noise, PixelFlip(kBounds, true, false)));
  EXPECT_TRUE(Moved(noise, DistortTransform(kBounds, {.rotation = 90})) == Moved(noise, quarter));
}

// Those of a layer, its masks and its path do, wherever they lie.
TEST(PixelTransform, PartsStayTogetherInAQuarterTurn) {
  const PixelRotation quarter({0, 0, 3, 2}, 90);
  for (const GPoint place : {GPoint{-9, -7}, GPoint{0, 0}, GPoint{50, 40}}) {
    const GRect turned = quarter.MapBounds(GRect::FromSize(4, 5).MovedBy(place));
    const CornerQuad::Point corner = quarter.MapPoint({double(place.x), place.y + 5.0});
    EXPECT_EQ(turned.left, corner.x);
    EXPECT_EQ(turned.top, corner.y);
  }
}

TEST(PixelTransform, WhatIsTurnedBackLiesWhereItWas) {
  for (const GRect& rect : {GRect{0, 0, 3, 2}, GRect{10, 20, 14, 27}, GRect{-9, 5, -3, 10}}) {
    GRect turned = rect;
    for (const double degrees : {90, -90, 90, 90, 90, 90}) turned = PixelRotation(turned, degrees).MapBounds(turned);
    EXPECT_EQ(turned, rect);
  }
}

TEST(PixelTransform, AThirdIsMadeOfThreesWhereverItLies) {
  constexpr GRect kWide{122, 0, 122 + 948, 3}, kNarrow{-34, 0, -34 + 316, 1};
  const auto draw_stripes = [](const GRect& bounds, int32_t width) {
    return Draw(bounds, [=](double x, double) { return int32_t(x - bounds.left) / width % 2 * 255; });
  };
  constexpr int32_t kLinear = 1;
  EXPECT_TRUE(Moved(draw_stripes(kWide, 3), ScalingTransform(kWide, kNarrow), kLinear) == draw_stripes(kNarrow, 1));
}

const std::vector<PixelTransform>& SmoothTransforms() {
  static const std::vector<PixelTransform> transforms = {
      PixelRotation(kBounds, 30),
      PixelRotation(kBounds, -12.34),
      PixelRotation(kBounds, 130),
      PixelRotation(kBounds, -170),
      ScalingTransform(kBounds, {0, 0, 410, 70}),
      DistortTransform(kBounds, {.scale_h = 3, .scale_v = 0.6, .skew_x = 20}),
      DistortTransform(kBounds, {.scale_h = -0.9, .scale_v = 0.8, .rotation = 70}),
      DistortTransform(kBounds, {.scale_h = 0.35, .skew_x = 20}),  // through boxes
      Distortion({{{100, 0}, {250, 0}, {400, 260}, {0, 260}}}),
      Distortion({{{20, 30}, {330, -10}, {280, 250}, {60, 190}}}),
      Distortion({{{400, 60}, {350, 420}, {-20, 300}, {90, 110}}}),
  };
  return transforms;
}

TEST(PixelTransform, PixelsGoWhereTheirPointsDo) {
  const auto waves = [](double x, double y) { return 128 + 60 * std::sin(x * 0.1) + 60 * std::cos(y * 0.08); };
  for (const PixelTransform& transform : SmoothTransforms()) {
    // The picture that the transform must turn into the waves.
    const Channel source = Draw(kBounds, [&](double x, double y) {
      const CornerQuad::Point point = transform.MapPoint({x, y});
      return waves(point.x, point.y);
    });
    const Channel result = Moved(source, transform, 1);
    double error = 0, count = 0;
    for (double y = kBounds.top + 12; y < kBounds.bottom - 12; y += 5) {
      for (double x = kBounds.left + 12; x < kBounds.right - 12; x += 5, ++count) {
        const CornerQuad::Point point = transform.MapPoint({x, y});
        const GPoint pixel{FloorAndClampToLong(point.x), FloorAndClampToLong(point.y)};
        error += std::abs(result.GetPixel(pixel) - waves(pixel.x + 0.5, pixel.y + 0.5));
      }
    }
    EXPECT_LT(error / count, 0.8) << "transform "
                                  << &transform - SmoothTransforms().data();  // a quarter pixel off gives 1
  }
}

TEST(PixelTransform, APerspectiveKeepsLinesStraight) {
  const DistortTransform transform = Distortion({{{20, 30}, {330, -10}, {280, 250}, {60, 190}}});
  const CornerQuad::Point corner = transform.MapPoint({310, 180}), center = transform.MapPoint({160, 80});
  EXPECT_NEAR(std::hypot(corner.x - 280, corner.y - 250), 0, 1e-6);
  // The centre lies on both diagonals.
  EXPECT_NEAR((center.x - 20) / 260, (center.y - 30) / 220, 1e-6);
  EXPECT_NEAR((center.x - 330) / -270, (center.y + 10) / 200, 1e-6);
}

TEST(PixelTransform, AVectorMaskFollowsThePixels) {
  for (const PixelTransform& transform : SmoothTransforms()) {
    VDPathRef path = std::make_shared<VDPath>(FilledPath({CircleOutline({80, 160}, 70)}));
    Channel mask(kBounds);
    RenderShapeIntoChannel(*path, mask, true);
    const Channel moved = Moved(mask, transform);
    TransformVectorMask(path, transform);
    mask = Channel(moved.GetBounds());
    RenderShapeIntoChannel(*path, mask, true);
    const std::vector<uint8_t> ours = PixelsOf(moved), exact = PixelsOf(mask);
    int worst = 0;
    for (size_t i = 0; i < ours.size(); ++i) worst = std::max(worst, std::abs(ours[i] - exact[i]));
    EXPECT_LT(worst, 160) << "transform " << &transform - SmoothTransforms().data();
  }
}

TEST(PixelTransform, FillsAnyDestinationAsThatPartOfTheWhole) {
  const VRect bounds = ToVRect(kBounds);
  const Transforms::ScalingTransform tenth(bounds, {0, 0, 21, 29});
  const Transforms::PixelRotation rotation(FloatRect::From(bounds), 3000);
  const Transforms::PixelFlip flip(bounds, true, true);
  const Transforms::DistortTransform skew(FloatRect::From(bounds),
                                          QuadFromParameters(FloatRect::From(bounds), {.skew_x = 9, .rotation = 5}),
                                          DistortMode::kAffine);
  const MixedChannels source{Noise()};
  for (const auto* original :
       std::initializer_list<const Transforms::PixelTransform*>{&tenth, &rotation, &flip, &skew}) {
    const auto transform = original->Clone();
    transform->SetInterpolation(Interpolation::kSinc);
    const Channel whole = transform->Apply(OutsetRect(transform->MapBounds(bounds), 500), source, 7, false).front();
    const VRect area{9, 17, 400, 25};
    const Channel part = transform->Apply(area, source, 7, false).front();
    EXPECT_EQ(part.GetPixel({20, 399}), 7);
    const std::vector<uint8_t> expected = ReadBand(whole, area, false, 0), actual = PixelsOf(part);
    // Segments are placed to 1/256 pixel from the edge of what is made.
    for (size_t i = 0; i < actual.size(); ++i)
      ASSERT_NEAR(actual[i], expected[i], original == &skew ? 4 : 0) << int(transform->GetKind());
  }
}

TEST(PlaneScaler, BoxesBeginWhereAClippedTargetDoes) {
  const Channel ramp = Draw({0, 0, 200, 1}, [](double x, double) { return x - 0.5; });
  const ScaleRects rects{{0, 0, 1, 200}, {0, 10, 1, 13}, {0, 0, 1, 25}};
  EXPECT_THAT(PixelsOf(ScalePlaneRect({ramp}, rects, Interpolation::kLinear, kExtendEdges)[0]),
              ElementsAre(84, 92, 100));
}

TEST(PlaneScaler, OnlyMovesWhatKeepsItsSize) {
  const ScaleRects rects{{0, -2, 1, 3}, {0, 10, 1, 15}};
  EXPECT_TRUE(ScalePlaneRect({Channel({0, 0, 9, 1}, 7)}, rects, Interpolation::kLinear, kExtendEdges)[0] ==
              Channel({12, 0, 15, 1}, 7));
}

TEST(PixelTransform, ModesDecideWhatIsValid) {
  const std::array<CornerQuad::Point, 4> trapezoid{{{9, 0}, {30, 0}, {40, 20}, {0, 20}}},
      twisted{{{30, 0}, {9, 0}, {40, 20}, {0, 20}}};
  EXPECT_TRUE(Distortion(trapezoid).IsValid() && !Distortion(trapezoid).GetMatrix());
  EXPECT_FALSE(Distortion(trapezoid, DistortMode::kAffine).IsValid());
  EXPECT_FALSE(Distortion(twisted).IsValid());
  const DistortTransform bow = Distortion(twisted, DistortMode::kFree);
  EXPECT_FALSE(bow.GetAffineFlags().is_untwisted);
  EXPECT_EQ(Moved(Noise(), bow).GetBounds(), (GRect{0, 0, 40, 20}));

  const Channel speck({160, 80, 161, 81}, 128);
  EXPECT_TRUE(Moved(Noise(), Distortion(twisted)) == speck);
  EXPECT_TRUE(Moved(Noise(), Distortion({{{0, 0}, {90, 0}, {90, 0.5}, {0, 0.5}}})) == speck);

  const Transforms::DistortTransform flat({0, 0, 9, 9}, {{{0, 0}, {0, 9}, {0.5, 9}, {0.5, 0}}}, DistortMode::kFree);
  EXPECT_TRUE(flat.Apply({0, 0, 9, 9}, {Noise()}, 7, true)[0] == Channel({0, 0, 9, 9}, 7));
}

TEST(PixelTransform, OnlyThePlanesBetweenPassesEndAtThirtyThousand) {
  const Channel strip({0, 0, 30000, 4}, 9);
  const auto slanted = [&](double height) {
    return DistortTransform(strip.GetBounds(), CornerQuad({{{0, 0}, {0, 30000}, {height, 30008}, {height, 8}}}),
                            DistortMode::kAffine);
  };
  EXPECT_EQ(Moved(strip, slanted(4)).GetBounds(), (GRect{0, 0, 30008, 4}));
  EXPECT_EQ(FailureOf([&] { Moved(strip, slanted(30001)); }), "The resulting shape is too big.");
}

TEST(PixelTransform, FailuresLeaveThePixels) {
  ImageTileArray image({0, 0, 30000, 400}, RGBColorSpace::Instance(), 9, 255, false);
  const ImageTileArray before = image;
  const auto failure_of = [&](const PixelTransform& transform) {
    return FailureOf([&] { transform.TransformPixels(image, kCubic, 255); });
  };
  EXPECT_EQ(failure_of(PixelRotation(image.GetBounds(), 1)), "The result would be too big.");
  EXPECT_EQ(failure_of(Distortion({{{0, 0}, {1e9, 9}, {1e12, 1e9}, {0, 1e8}}})), "The resulting shape is too big.");
  EXPECT_EQ(failure_of(PixelFlip({INT32_MAX - 9, 0, INT32_MAX, 9}, true, false)), "The result would be too big.");
  EXPECT_THROW(ScalingTransform({}, kBounds).TransformPixels(image, kCubic, 255), std::bad_alloc);

  struct : SListener {
    void ListenToMessage(MessageId message, void* scope) override {
      if (message != LProgressScope::kProgressMessage) return;
      if (static_cast<LProgressScope*>(scope)->GetProgress() > 0.5) throw CancelException();
    }
  } cancel;
  LProgressScope progress;
  progress.AddListener(&cancel);
  EXPECT_THROW(ScalingTransform(kBounds, {0, 0, 9, 9}).TransformPixels(image, kCubic, 255, &progress), CancelException);
  EXPECT_TRUE(image == before);
}

TEST(PixelTransform, EdgesOfImages) {
  // A red disc on transparent black gets no dark rim.
  ImageTileArray disc(kBounds, RGBColorSpace::Instance(), 0, 0, true);
  disc.SetChannel(Draw(kBounds, [](double x, double y) { return std::hypot(x - 100, y - 60) < 40 ? 255 : 0; }), 0);
  disc.SetChannel(disc.GetChannel(0), kAlphaChannel);
  ScalingTransform({0, 0, 2, 2}, {0, 0, 1, 1}).TransformPixels(disc, kCubic, 0);
  EXPECT_TRUE(disc.GetChannel(0) == Channel({30, 10, 70, 50}, 255));

  // Single pixels and moved pictures aren't mixed, but their colours come along.
  const ImageTileArray speck({0, 0, 1, 1}, RGBColorSpace::Instance(), 90, 100, true);
  for (const GRect& target : {GRect{0, 0, 3, 3}, GRect{4, 5, 5, 6}}) {
    ImageTileArray scaled = speck;
    ScalingTransform(speck.GetBounds(), target).TransformPixels(scaled, kCubic, 0);
    EXPECT_TRUE(scaled == ImageTileArray(target, RGBColorSpace::Instance(), 90, 100, true));
  }

  // The corners that a turn adds: transparent in the edge's colour, or else the fill.
  for (const bool has_alpha : {true, false}) {
    ImageTileArray image(kBounds, RGBColorSpace::Instance(), 50, 255, has_alpha);
    PixelRotation(kBounds, 30).TransformPixels(image, kCubic, 200);
    EXPECT_EQ(image.GetChannel(0).GetPixel(image.GetBounds().Origin()), has_alpha ? 50 : 200);
    EXPECT_TRUE(!has_alpha || image.GetChannel(kAlphaChannel).GetPixel(image.GetBounds().Origin()) == 0);
  }
}

TEST(PixelTransform, ColoursComeAlongIntoAnyBounds) {
  const GRect area{0, 0, 300, 300};
  for (const VRect& bounds : {VRect{0, 0, 200, 200}, VRect{-9, -9, 400, 400}}) {
    const MixedChannels flipped = Transforms::PixelFlip(ToVRect(area), true, false)
                                      .Apply(bounds, {Channel(area, 50), Channel(area, 100)}, 0, true);
    EXPECT_EQ(flipped[0].GetPixel({50, 50}), 50);
    EXPECT_EQ(flipped[1].GetPixel({50, 50}), 100);
  }
}

TEST(PixelTransform, RoundCornersLeaveTheOtherEdgesAsTheyAre) {
  ImageTileArray framed({0, 0, 60, 60}, RGBColorSpace::Instance(), 40, 255, true);
  framed.FillRect({1, 1, 59, 59}, 200, 255);
  ImageTileArray rounded = framed;
  rounded.FillRect({59, 59, 60, 60}, 200, 0);
  for (ImageTileArray* image : {&framed, &rounded})
    ScalingTransform(image->GetBounds(), {0, 0, 30, 30})
        .TransformPixels(*image, int32_t(Interpolation::kSmoothCubic), 0);
  EXPECT_NEAR(rounded.GetChannel(0).GetPixel({0, 20}), framed.GetChannel(0).GetPixel({0, 20}), 1);
}

TEST(PixelTransform, ImagesBecomePlanesByTheirSlots) {
  PlaneArray planes;
  FillChannelArrayFromImage(ImageTileArray({0, 0, 2, 2}, RGBColorSpace::Instance(), 90, 100, true), planes);
  EXPECT_EQ(planes.GetChannelSet().Count(), 4);
  EXPECT_EQ(GetPlanePixel(*planes[2], {1, 1}), 90);
  EXPECT_EQ(GetPlanePixel(*planes[PlaneArray::kTransparencySlot], {1, 1}), 100);
}

TEST(PixelTransform, ImagesLookAsIfTheyHadBeenFlattenedBefore) {
  // A white disc with a soft black shadow, on a grey ground.
  constexpr double kGround = 200;
  const auto distance = [](double x, double y) { return std::hypot(x - 160, y - 80); };
  const auto disc = [&](double x, double y) { return distance(x, y) < 50 ? 255.0 : 0.0; };
  const auto opacity = [&](double x, double y) {
    return std::max(disc(x, y), std::clamp(120 - 2 * (distance(x, y) - 50), 0.0, 120.0));
  };
  const auto flatten = [](double colour, double alpha) { return kGround + (colour - kGround) * alpha / 255; };
  ImageTileArray layer(kBounds, RGBColorSpace::Instance(), 0, 0, true);
  layer.SetChannel(Draw(kBounds, disc), 0);
  layer.SetChannel(Draw(kBounds, opacity), kAlphaChannel);
  const Channel flat = Draw(kBounds, [&](double x, double y) { return flatten(disc(x, y), opacity(x, y)); });
  for (const PixelTransform& transform : SmoothTransforms()) {
    Channel expected = flat;
    transform.TransformPixels(expected, 1, false, uint8_t(kGround));
    ImageTileArray moved = layer;
    transform.TransformPixels(moved, 1, 0);
    int worst = 0;
    const GRect& bounds = moved.GetBounds();
    for (int32_t y = bounds.top; y < bounds.bottom; ++y) {
      for (int32_t x = bounds.left; x < bounds.right; ++x) {
        const double seen =
            flatten(moved.GetChannel(0).GetPixel({x, y}), moved.GetChannel(kAlphaChannel).GetPixel({x, y}));
        worst = std::max(worst, std::abs(RoundToLong(seen) - expected.GetPixel({x, y})));
      }
    }
    EXPECT_LT(worst, 5) << "transform " << &transform - SmoothTransforms().data();
  }
}

TEST(PrepareColour, SpreadsTheNearestOpaqueColour) {
  const auto prepared = [](const std::vector<uint8_t>& opacity, uint8_t threshold) {
    const GRect row{0, 0, 7, 1};
    PlaneArray sources, destinations;
    sources.Set(2, MakePlaneSharingChannel(Draw(row, [](double x, double) { return x; })));
    destinations.Set(2, MakeZeroPlane(ToVRect(row)));
    PrepareColourWithThreshold(sources, destinations,
                               MakePlaneSharingChannel(Draw(row, [&](double x, double) { return opacity[size_t(x)]; })),
                               threshold);
    return PixelsOf(*destinations[2]->channel);
  };
  EXPECT_THAT(prepared({0, 1, 0, 0, 0, 9, 0}, 1), ElementsAre(2, 2, 2, 6, 6, 6, 6));
  EXPECT_THAT(prepared({0, 1, 0, 0, 0, 9, 0}, 2), testing::Each(6));
  EXPECT_THAT(prepared({0, 0, 0, 0, 0, 0, 0}, 1), ElementsAre(1, 2, 3, 4, 5, 6, 7));
}

TEST(ExtendBorders, RepeatsOneSideOrAll) {
  const VRect outer{0, 0, 3, 5}, inner{1, 1, 2, 4};
  const CountedBlockRef plane = MakeZeroPlane(outer);
  const uint8_t row[] = {1, 2, 3};
  WritePlanePixels(*plane, inner, row, 3);
  ExtendSide(*plane, inner, outer, Side::kBelow);
  EXPECT_THAT(PixelsOf(*plane->channel), ElementsAre(0, 0, 0, 0, 0, 0, 1, 2, 3, 0, 0, 0, 2, 0, 0));
  ExtendBorders(*plane, inner, outer);
  EXPECT_THAT(PixelsOf(*plane->channel), ElementsAre(1, 1, 2, 3, 3, 1, 1, 2, 3, 3, 1, 1, 2, 3, 3));
}

}  // namespace
