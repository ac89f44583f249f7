/*
 * Checks contours, curves of up to 16 points that map levels from 0 to 255 to other levels. They
 * are turned into lookup tables and splines, read from streams and descriptors, matched with
 * presets, interpolated and given extra points. A point that isn't smooth is a corner, and the
 * curve runs straight between two corners.
 */
#include <gtest/gtest.h>

#include <vector>

#include "foundation/exceptions.h"
#include "foundation/streams/read_stream.h"
#include "foundation/values/descriptor.h"
#include "imaging/core/styles/contour_spline.h"
#include "imaging/core/styles/effect_contour.h"

namespace {

// The copy doesn't check the length, so no more points may be given than the array holds.
EffectContour Contour(std::initializer_list<ContourCurve::Point> points) {
  EffectContour contour;
  contour.count = int32_t(points.size());
  std::ranges::copy(points, contour.points.begin());
  return contour;
}

TEST(ContourCurve, GivesTables) {
  // Beside a corner the line is straight here: 32 gives 255 * 32 / 128, rounded to 64. Beyond the
  // first and last points the curve is flat. Two points at input 100 make a jump: 100 itself gives
  // the first one's 50, and 101 goes on from the second. An overshoot is held at 255.
  const struct {
    EffectContour contour;
    std::vector<std::pair<size_t, int>> entries;
  } cases[] = {
      {Contour({{0, 255}, {255, 0}}), {{0, 255}, {100, 155}, {255, 0}}},
      {Contour({{0, 0}, {128, 255, false}, {255, 0}}), {{32, 64}, {128, 255}, {223, 64}}},
      {Contour({{50, 10}, {200, 160}}), {{0, 10}, {100, 60}, {255, 160}}},
      {Contour({{0, 0}, {100, 50}, {100, 100}, {255, 255}}), {{50, 25}, {100, 50}, {101, 101}}},
      {Contour({{0, 0}, {20, 255}, {200, 255}, {255, 0}}), {{60, 255}}},  // overshoots
  };
  for (const auto& c : cases) {
    // The finer table, brought down to 8 bits, has to agree with the one built in 8 bits.
    const ByteTable bytes = BuildContourTable8(c.contour), words = ReduceTo8(BuildContourTable(c.contour));
    for (const auto& [level, expected] : c.entries) {
      EXPECT_EQ(bytes[level], expected) << &c - cases << " at " << level;
      EXPECT_EQ(words[level], expected) << &c - cases << " at " << level;
    }
  }
  const EffectContour diagonal = Contour({{0, 0}, {128, 128}, {255, 255}});
  EXPECT_EQ(BuildContourTable(diagonal), ExpandTable);
  // One level is worth 256 in this table, so the last entry is 255 * 256 = 65280.
  EXPECT_EQ(BuildContourTable16(diagonal)[1], 256);
  EXPECT_EQ(BuildContourTable16({})[255], 65280);
}

TEST(ContourCurve, MayBeAllCorners) {
  ContourCurve zigzag{.count = 16};
  for (int32_t i = 0; i < 16; ++i) zigzag.points[size_t(i)] = {i * 17, i % 2 * 170, false};
  // 250 lies 12 of 17 steps from the corner {238, 0} to {255, 170}, and 170 * 12 / 17 is 120.
  EXPECT_EQ(BuildContourTable8(zigzag)[250], 120);
}

TEST(ContourCurve, StaysAsItWasAfterABadRead) {
  // Counts of 1 and 17, a coordinate of 256, and one with both bytes 255 in a record that ends
  // early.
  const std::vector<uint8_t> records[] = {{0, 1}, {0, 17}, {0, 2, 0, 9, 0, 9, 1, 0, 0, 0}, {0, 2, 255, 255, 0, 0}};
  for (const std::vector<uint8_t>& record : records) {
    SReadStream stream(record, std::endian::big);
    EffectContour contour(3);
    EXPECT_THROW(contour.Read(stream), NanoTrellis::OperationFailedException);
    EXPECT_EQ(contour.FindPreset(), 3);
  }
}

TEST(ContourSpline, IsANaturalCubicSpline) {
  const ContourSpline spline = Contour({{0, 10}, {60, 120}, {150, 90}, {255, 240}}).MakeSpline();
  // Halfway through the first stretch the straight line gives 65, and the bend adds 12.44.
  EXPECT_NEAR(spline.Evaluate(30), 77.440968, 1e-6);
  EXPECT_NEAR(spline.Evaluate(100), 116.142376, 1e-6);
  EXPECT_NEAR(spline.Evaluate(200), 133.585515, 1e-6);
}

TEST(ContourSpline, EasedKeepsToASegmentOnTheDiagonal) {
  ContourSpline spline;
  // Scaled, the points are {0, 0}, {1, 1} and {2, 0}. The spline first bulges above the diagonal
  // to 0.5 + 3 / 16 = 0.6875, until easing sets both slopes of that stretch to 1.
  Contour({{0, 0}, {100, 100}, {200, 0}}).AddScaledPointsTo(spline, 0.01, 0.01);
  spline.ComputeSlopes();
  EXPECT_NEAR(spline.Evaluate(0.5), 0.6875, 1e-9);
  spline.EaseSlopesTowardDiagonal();
  EXPECT_NEAR(spline.Evaluate(0.5), 0.5, 1e-9);
  EXPECT_NEAR(spline.Evaluate(1.5), 0.8125, 1e-9);  // from the slope 1 to the untouched -1.5
}

TEST(EffectContour, KnowsItsPresets) {
  for (int32_t preset = 1; preset <= 5; ++preset) EXPECT_EQ(EffectContour(preset).FindPreset(), preset);
  EXPECT_EQ(EffectContour(6).FindPreset(), 1);
  EffectContour cornered(2);
  // The points stay those of preset 2, but one changed flag is enough to match none.
  cornered.points[4].smooth = false;
  EXPECT_EQ(cornered.FindPreset(), 0);
}

TEST(EffectContour, StandsForAnIntensity) {
  // Above 0 the top is reached early, for 100 percent at 255 * 100 / 200 = 127. Below 0 the right
  // end sinks instead and stays at 0 from -100 on.
  const std::pair<int32_t, EffectContour> cases[] = {
      {0, Contour({{0, 0, false}, {255, 255, false}})},
      {100, Contour({{0, 0, false}, {127, 255, false}, {255, 255, false}})},
      {-50, Contour({{0, 0, false}, {255, 127, false}})},
      {-100, Contour({{0, 0, false}, {255, 0, false}})},
      {-300, Contour({{0, 0, false}, {255, 0, false}})},
      {30000, Contour({{0, 255, false}, {255, 255, false}})},
  };
  for (const auto& [percent, expected] : cases) EXPECT_EQ(MakeIntensityContour(percent * 65536), expected) << percent;
}

TEST(EffectContour, GainsPointsOnItsCurve) {
  EffectContour line;
  AddContourPoints(line, 3);
  EXPECT_EQ(line, Contour({{0, 0}, {63, 63}, {127, 127}, {191, 191}, {255, 255}}));

  EffectContour curve(2);
  // Built before the points are added, to show that they lie on the old curve. Seven more fill the
  // contour to 16, so another one is refused below.
  const ByteTable table = BuildContourTable8(curve);
  AddContourPoints(curve, 7);
  std::vector<int32_t> inputs;
  for (const ContourCurve::Point& point : curve.GetPoints()) {
    inputs.push_back(point.x);
    EXPECT_EQ(point.y, table[size_t(point.x)]);
  }
  EXPECT_EQ(inputs, (std::vector{0, 16, 32, 48, 64, 80, 96, 112, 128, 159, 175, 191, 207, 223, 239, 255}));
  EXPECT_THROW(AddContourPoints(curve, 1), NanoTrellis::AssertionFailedException);
}

TEST(EffectContour, IsInterpolated) {
  EffectContour peak = Contour({{0, 0}, {100, 255, false}, {255, 0}});
  peak.name = u"Peak";
  // The straight contour has a point fewer and gets a partner for the peak at 127 on its line.
  // Halfway between them, 100 and 127 give 114, and 255 and 127 give 191.
  EXPECT_EQ(InterpolateContours({}, peak, 0), Contour({{0, 0}, {127, 127, false}, {255, 255}}));
  EXPECT_EQ(InterpolateContours(peak, {}, 0.5), Contour({{0, 0}, {114, 191, false}, {255, 128}}));
  // A name lasts only if both contours share it.
  EXPECT_TRUE(InterpolateContours(peak, {}, 0).name.IsEmpty());
  EXPECT_EQ(InterpolateContours(peak, peak, 0.5).name, peak.name);
}

TEST(ContourDescriptor, ComesBack) {
  EffectContour contour(4);
  contour.name = u"Waves";
  for (bool smooth : {true, false}) {
    contour.points[2].smooth = smooth;
    const Value descriptor = WriteContourDescriptor(contour);
    EXPECT_EQ(ReadContourDescriptor(descriptor), contour);
    EXPECT_EQ(ReadContourDescriptor(descriptor).name, contour.name);
    const Value& first = GetDescriptorList(descriptor.GetDictionary(), "_Crv_").Get(0);
    // The corner at point 2 makes the first point carry the key as well.
    EXPECT_EQ(DescriptorHasKey(first.GetDictionary(), "_Cnty"), !smooth);
  }
}

TEST(ContourDescriptor, IsLimitedOrRefused) {
  const auto point = [](Value x, Value y) { return Value(ValueDictionary{{"_Hrzn", x}, {"_Vrtc", y}}); };
  const auto read = [](const ValueList& points) { return ReadContourDescriptor(ValueDictionary{{"_Crv_", points}}); };
  // Fractions are cut off and values held within 0 and 255. A single point gives the straight
  // contour, and points after the sixteenth are dropped.
  EXPECT_EQ(read({point(12.7, 255.9), point(1e30, -4)}), Contour({{12, 255}, {255, 0}}));
  EXPECT_TRUE(read({point(5, 5)}).IsLinear());
  ValueList many;
  for (int32_t i = 0; i < 40; ++i) many.Append(point(i, i));
  EXPECT_EQ(read(many).count, 16);
  EXPECT_THROW(read({point(0, 0), point(true, 0)}), NanoTrellis::AssertionFailedException);
}

}  // namespace
