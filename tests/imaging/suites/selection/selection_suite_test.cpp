/*
 * Checks the routines that classify, grow, fill, outline and draw selection masks. Small cases
 * spell out the expected samples. The two fills are instead compared on random planes with a slow
 * reference that repeats one simple rule until nothing changes. Planes are given as a pointer with
 * row and sometimes column steps, and several tests leave marker bytes beside the result to show
 * that it stays within its bounds.
 */
#include "imaging/suites/selection/selection_suite.h"

#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include <algorithm>
#include <numbers>
#include <numeric>
#include <random>
#include <vector>

namespace {

using namespace SelectionSuite;
using testing::Each;
using testing::ElementsAre;
using Bytes = std::vector<uint8_t>;

// Half, 128, already counts as selected, so 127 and 0 are below half while 0 and 255 are mixed. An
// empty plane is classed like one of zeros.
TEST(SelectionSuite, ClassifiesPlanes) {
  const std::pair<Bytes, PlaneClass> cases[] = {
      {{}, PlaneClass::kEmpty},       {{0, 0}, PlaneClass::kEmpty},        {{127, 0}, PlaneClass::kBelowHalf},
      {{0, 255}, PlaneClass::kMixed}, {{128, 255}, PlaneClass::kSelected}, {{255, 255}, PlaneClass::kFull},
  };
  for (const auto& [plane, expected] : cases) EXPECT_EQ(ClassifyPlane8(plane.data(), plane.size(), 1, 1), expected);
  EXPECT_EQ(ClassifyPlane16(std::array<uint16_t, 2>{16384, 32768}.data(), 1, 2, 4), PlaneClass::kSelected);
  EXPECT_EQ(ClassifyPlaneF(std::array{0.4f, 0.5f}.data(), 1, 2, 8), PlaneClass::kMixed);
}

TEST(SelectionSuite, GrowsAndSpreadsAlongLines) {
  Bytes line{0, 0, 200, 5, 0};
  GrowMarksHorizontal8(line.data(), 1, 5, 5);
  // Both neighbours of a mark gain 128, so 5 becomes 133. Samples marked in this pass don't mark
  // others, and the ends stay 0.
  EXPECT_THAT(line, ElementsAre(0, 128, 200, 133, 0));
  std::vector<uint16_t> column{0, 0, 20000, 0, 0};
  GrowMarksVertical16(column.data(), 5, 1, 2);
  EXPECT_THAT(column, ElementsAre(0, 16384, 20000, 16384, 0));
  // Starts at the last sample and steps back by two bytes, so values fade towards the front:
  // 20000, 17000, 14000. The 16384 behind the peak isn't raised.
  DecayMaxLines16(&column.back(), 1, 5, 0, -2, 3000);
  EXPECT_THAT(column, ElementsAre(14000, 17000, 20000, 16384, 0));

  Bytes strength{0, 3, 0, 0, 0, 2}, value{1, 2, 3, 4, 5, 6};
  PropagateNearest8(strength.data(), value.data(), 1, 6, 6, 1);
  // Strength travels to the right and loses 1 per step, but doesn't drop below 1. The value 2 goes
  // with it until the stronger 2 at the end holds its own.
  EXPECT_THAT(strength, ElementsAre(0, 3, 2, 1, 1, 2));
  EXPECT_THAT(value, ElementsAre(1, 2, 2, 2, 2, 6));
}

TEST(SelectionSuite, SeedsMarkers) {
  Bytes markers{127, 0, 127};
  // The threshold is exclusive: 9 marks nothing and 10 does. A marker of 127 may turn into 254,
  // while 0 is a wall that stays, also for the bits below.
  EXPECT_FALSE(MarkNeighboursAbove8(Bytes{0, 9, 0}.data(), markers.data(), 1, 3, 3, 3, 9));
  EXPECT_TRUE(MarkNeighboursAbove8(Bytes{0, 10, 0}.data(), markers.data(), 1, 3, 3, 3, 9));
  EXPECT_THAT(markers, ElementsAre(127, 0, 254));
  uint8_t bits = 0b1100'0000;
  MarkLineFromBits8(markers.data(), &bits, 3, 1);
  EXPECT_THAT(markers, ElementsAre(254, 0, 254));

  uint8_t fresh = 0;
  EXPECT_TRUE(SetBitsWhereFull8(Bytes{255, 255, 255, 255, 254}.data(), &bits, &fresh, 5, 1));
  EXPECT_EQ(fresh, 0b0001'0000);
}

TEST(SelectionSuite, OutlinesWithinItsRectangle) {
  Bytes plane(5 * 5), bits(3 * 2, 0xFF);
  MemorySuite::FillRect(&plane[6], 3, 3, 5, 1);
  OutlineToBits8(&plane[6], bits.data(), 3, 3, 5, 2, true);
  // The middle row keeps its two ends, 101, or 0xA0. Each row has two bytes, and the second stays
  // 0xFF.
  EXPECT_THAT(bits, ElementsAre(0xE0, 0xFF, 0xA0, 0xFF, 0xE0, 0xFF));
}

constexpr int kSide = 24;

// Carries values from neighbour to neighbour until nothing changes.
template <class Carry>
Bytes SpreadPlainly(Bytes reached, const Carry& carry) {
  // Ends because values only rise and a byte can't pass 255.
  for (Bytes before; before != reached;) {
    before = reached;
    for (int from = 0; from < kSide * kSide; ++from) {
      for (const int to : {from - kSide, from + kSide, from - 1, from + 1}) {
        // Skips places off the plane and steps that wrap around a side: from 23 to 24 both row and
        // column change, which no true neighbour does.
        if (to < 0 || to >= kSide * kSide || (to / kSide != from / kSide && to % kSide != from % kSide)) continue;
        reached[to] = std::max<int>(reached[to], carry(reached[from], from, to));
      }
    }
  }
  return reached;
}

TEST(SelectionSuite, FillsWhatAPlainFloodReaches) {
  std::mt19937 random(1);
  for (int round = 0; round < 20; ++round) {
    Bytes markers(kSide * kSide), seeds(markers.size()), plane(markers.size()), cost(markers.size());
    for (size_t i = 0; i < markers.size(); ++i) {
      // Two seeds, at 99 and 349, among roughly five open places to four walls.
      markers[i] = i % 250 == 99 ? 254 : random() % 9 < 5 ? 127 : 0;
      seeds[i] = markers[i] == 254 ? 255 : 0;
      plane[i] = 1 + random() % 255;
      cost[i] = random() % 16;
    }
    const Bytes flooded = SpreadPlainly(seeds, [&](int level, int, int to) { return markers[to] != 0 ? level : 0; });
    MemorySuite::CRect bounds;
    ASSERT_TRUE(FillMarkedRegions8(markers.data(), kSide, kSide, kSide, bounds));
    // A second fill finds nothing left to do. What the first one reached is now 255, so clearing
    // the remaining 127s leaves just the flooded places.
    EXPECT_FALSE(FillMarkedRegions8(markers.data(), kSide, kSide, kSide, bounds));
    std::ranges::replace(markers, 127, 0);
    EXPECT_EQ(markers, flooded);
    EXPECT_EQ(bounds, MemorySuite::FindBoundsRect(flooded.data(), kSide, kSide, kSide, 0));

    Bytes seed(plane.size());
    seed[5 * kSide + 7] = plane[5 * kSide + 7];
    // A step up of more than 120 in the plane is barred. Otherwise the level drops by any fall in
    // cost and is capped by the plane: level 90 going from cost 12 to 5 arrives as 83 where the
    // plane holds 100.
    const Bytes expected = SpreadPlainly(seed, [&](int level, int from, int to) {
      return plane[to] - plane[from] > 120 ? 0 : std::min<int>(level - std::max(0, cost[from] - cost[to]), plane[to]);
    });
    // Writes its result over the plane, so the reference has to be computed first.
    ConnectedFill8(plane.data(), seed.data(), cost.data(), kSide, kSide, 5, 7, kSide, kSide, kSide, 120);
    EXPECT_EQ(plane, expected);
  }
}

TEST(SelectionSuite, FillsTallPlanesAndClearsThemWithoutASeed) {
  std::vector<uint16_t> plane(3000, 200), work(plane.size());
  plane[10] = 100;
  ConnectedFill16(plane.data(), work.data(), nullptr, 3000, 1, 0, 0, 2, 2, 0, 32768);
  // The 100 in row 10 is the only way down, so nothing beyond it can be higher.
  EXPECT_EQ(plane.back(), 100);
  // Column 1 is outside a plane one column wide, so there is no seed and the plane is cleared.
  ConnectedFill16(plane.data(), work.data(), nullptr, 3000, 1, 0, 1, 2, 2, 0, 32768);
  EXPECT_THAT(plane, Each(0));
}

TEST(SelectionSuite, FindsEdges) {
  const Bytes row{0, 0, 0, 255, 255, 250};
  Bytes edges(4, 9);
  // Reads one sample beyond each side of the row. The row step is 0, so rows above and below are
  // the same and the gradient is four times the difference of the neighbours: 4 * (255 - 250) =
  // 20. Larger ones stop at 255.
  EdgeMagnitude1x8({&row[1]}, edges.data(), 1, 4, 0, 4);
  EXPECT_THAT(edges, ElementsAre(0, 255, 255, 20));
  const std::vector<uint16_t> deep{0, 0, 1000, 32768}, flat(4, 77);
  std::vector<uint16_t> deep_edges(2);
  EdgeMagnitude3x16({&flat[1], &deep[1], &flat[1]}, deep_edges.data(), 1, 2, 0, 4);
  EXPECT_THAT(deep_edges, ElementsAre(4000, 32768));
}

TEST(SelectionSuite, DrawsEllipses) {
  constexpr int kHeight = 40, kWidth = 61;
  Bytes plane(kHeight * kWidth);
  EllipseMask8(plane.data(), kHeight, kWidth, kWidth, kHeight, kWidth, 0, 0);
  EXPECT_EQ(plane, Bytes(plane.rbegin(), plane.rend()));
  // Soft edge samples count by their share, so the sum comes close to the true area of the
  // ellipse.
  EXPECT_NEAR(std::accumulate(plane.begin(), plane.end(), 0) / 255.0, std::numbers::pi / 4 * kHeight * kWidth, 4);
  Bytes part(kWidth - 3);
  // A part drawn from row 4, column 3 must match the same part of the whole.
  EllipseMask8(part.data(), 1, kWidth - 3, 0, kHeight, kWidth, 4, 3);
  EXPECT_TRUE(std::equal(part.begin(), part.end(), &plane[4 * kWidth + 3]));
  // Offsets this large must not wrap around and bring the ellipse back into view.
  EllipseMask8(part.data(), 1, kWidth - 3, 0, 1, 1, INT32_MAX, INT32_MAX);
  EXPECT_THAT(part, Each(0));
}

TEST(SelectionSuite, Zooms) {
  const Bytes source{1, 2, 3, 4};
  Bytes zoomed(3 * 4), bits(4, 0xFF);
  ZoomPlane8(source.data(), zoomed.data(), 3, 4, 2, 1, 2, 4, 3);
  // The output starts at row 1 of the doubled picture, so the first source row shows once and the
  // second twice.
  EXPECT_THAT(zoomed, ElementsAre(1, 1, 2, 2, 3, 3, 4, 4, 3, 3, 4, 4));
  ThresholdToBitsZoomed8(source.data(), bits.data(), 2, 2, 1, 1, 2, 1, 4, false, 2);
  // Each sample fills two bits in two rows, from the second bit on. Of the four samples just the 4
  // sets its bits, and the bits around them stay 1.
  EXPECT_THAT(bits, ElementsAre(0x87, 0x87, 0x9F, 0x9F));
}

TEST(SelectionSuite, SubtractsAMaskOrItsComplement) {
  const uint8_t source[] = {30, 200};
  // 100 - 30 = 70 and 100 - 200 is cut to 0. The complements are 225 and 55, which give 0 and 45.
  for (const auto& [invert, expected] : {std::pair{false, Bytes{70, 0}}, {true, Bytes{0, 45}}}) {
    Bytes mask{100, 100};
    SubtractClamped8(source, mask.data(), 1, 2, 0, 0, invert);
    EXPECT_EQ(mask, expected);
  }
}

}  // namespace
