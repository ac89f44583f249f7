/*
 * Checks one-bit masks: combining and sizing them, drawing outlines, fills and handles into them,
 * and reaching such operations through the path suite's numbered procedure table. OwnedMask
 * supplies the memory, clear or filled with repeatable noise, and Picture turns the bits into rows
 * of text. The last test relies on no filter suite having been registered before it runs.
 */
#include "imaging/geometry/paths/path_mask.h"

#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include <functional>
#include <random>

#include "foundation/exceptions.h"
#include "foundation/text/four_char_code.h"
#include "imaging/geometry/paths/path_outline.h"
#include "imaging/geometry/paths/path_suite.h"
#include "imaging/suites/suite_directory.h"
#include "tests/imaging/geometry/test_paths.h"

namespace {

using testing::ElementsAre;

// mask works directly on bits, so bits must stay declared first. Rows are padded to 32-bit words:
// 10 columns take 4 bytes. A noise of 0 means a clear mask, any other value seeds the generator.
struct OwnedMask {
  explicit OwnedMask(const VRect& bounds, uint32_t noise = 0)
      : bits(size_t((bounds.Width() + 31) / 32 * 4 * bounds.Height())), mask(bounds, kIdentityMapping, bits.data()) {
    std::mt19937 random(noise);
    for (uint8_t& byte : bits) byte = noise != 0 ? uint8_t(random()) : 0;
  }

  std::vector<std::string> Picture() const {
    std::vector<std::string> rows;
    const VRect bounds = mask.GetBounds();
    for (int32_t v = bounds.top; v < bounds.bottom; ++v) {
      rows.emplace_back();
      for (int32_t h = bounds.left; h < bounds.right; ++h) rows.back() += mask.GetPixel({v, h}) ? '#' : '.';
    }
    return rows;
  }

  std::vector<uint8_t> bits;
  PathMask mask;
};

TEST(PathMask, CombinesAsPixelByPixel) {
  // words is rect widened to 32-column words, 5 to 43 becoming 0 to 64. Xor, or and clear change
  // all of it, the two AND operations keep to rect, and clearing a rectangle widens to bytes, 0 to
  // 48.
  const VRect bounds{-3, -32, 6, 96}, rect{-1, 5, 4, 43}, words{-1, 0, 4, 64};
  const OwnedMask before(bounds, 1), other({-2, 0, 9, 128}, 2);
  const auto theirs = [&](VPoint point) { return other.mask.GetPixel(point); };
  // The pattern repeats every 8 rows, so row -1 uses its last byte, 0x0F, and the other rows of
  // rect use 0xF0.
  const uint8_t pattern[] = {0xF0, 0xF0, 0xF0, 0xF0, 0xF0, 0xF0, 0xF0, 0x0F};
  const struct {
    std::function<void(PathMask&)> run;
    VRect changed;
    std::function<bool(bool, VPoint)> expected;
  } cases[] = {
      {[&](PathMask& m) { XorPathMasks(m, other.mask, rect); }, words,
       [&](bool b, VPoint p) { return b != theirs(p); }},
      {[&](PathMask& m) { OrPathMasks(m, other.mask, rect); }, words, [&](bool b, VPoint p) { return b || theirs(p); }},
      {[&](PathMask& m) { ClearPathMaskBits(m, other.mask, rect); }, words,
       [&](bool b, VPoint p) { return b && !theirs(p); }},
      {[&](PathMask& m) {
         // Row 1, column 8 of the map meets rect's corner (-1, 5): its row is -2 + 1 = -1 and its
         // column 5 + 3.
         AndPathMaskWithBitMap(m, rect, other.mask.GetPixMap(), {1, 8});
       },
       rect,
       [&](bool b, VPoint p) {
         return b && theirs({p.v, p.h + 3});
       }},
      {[&](PathMask& m) { AndPathMaskPattern(m, rect, pattern); }, rect,
       [](bool b, VPoint p) { return b && (p.h % 8 < 4) != (p.v == -1); }},
      {[&](PathMask& m) {
         VRect cleared = rect;
         ClearPathMaskRect(m, cleared);
       },
       {-1, 0, 4, 48},
       [](bool, VPoint) { return false; }},
  };
  for (const auto& row : cases) {
    // Equal seeds give both masks the contents of before, so comparing all bits also catches
    // writes outside changed.
    OwnedMask actual(bounds, 1), expected(bounds, 1);
    row.run(actual.mask);
    for (VPoint p{row.changed.top, 0}; p.v < row.changed.bottom; ++p.v) {
      for (p.h = row.changed.left; p.h < row.changed.right; ++p.h)
        expected.mask.PutPixel(p, row.expected(before.mask.GetPixel(p), p));
    }
    EXPECT_EQ(actual.bits, expected.bits) << "row " << &row - cases;
  }
  // Columns 8 to 40 do not start on a 32-column word, unlike those of other.
  OwnedMask unaligned({0, 8, 1, 40});
  EXPECT_THROW(OrPathMasks(unaligned.mask, other.mask, rect), NanoTrellis::AssertionFailedException);
}

TEST(PathMask, IsPlannedInWords) {
  VRect bounds{5, 5, 10, 10}, narrow{0, 0, 9, 7};
  OutsetMaskBounds(bounds);
  EXPECT_EQ(bounds, (VRect{-16, -32, 32, 32}));
  EXPECT_LE(MaskBufferSize(bounds), MaskBufferSizeBound({5, 5}));
  // 64 columns take 8 bytes a row, so 85 bytes hold 10 whole rows and bottom becomes -16 + 10 =
  // -6.
  EXPECT_EQ(LimitBandRows(bounds, 85), 10);
  EXPECT_EQ(bounds.bottom, -6);
  EXPECT_THROW(LimitBandRows(narrow, 85), NanoTrellis::AssertionFailedException);
}

TEST(PathMask, ShowsOutlinesAndFills) {
  const VDPath path = FilledPath({PolygonOutline({{0.5, 1.5}, {0.5, 10.5}, {4.5, 6.5}, {4.5, 1.5}})});
  OwnedMask outline({0, 0, 6, 10});
  path.DrawOutline(outline.mask, {0, 0, 99, 99});
  EXPECT_THAT(outline.Picture(),
              ElementsAre(".#########", ".#.......#", ".#......#.", ".#.....#..", ".######...", ".........."));

  OwnedMask fill({0, 0, 3, 6});
  SpanBuffer buffer({0, -4, 3, 9}, kIdentityMapping, {1, 1});
  FilledPath({SquareOutline(1, -2, 6)}).AddFill(buffer, buffer.GetBand());
  // The square spans columns -2 to 4, but the rectangle lets the fill begin only at column 1.
  FillSpanBufferIntoMask(fill.mask, {0, 1, 9, 9}, buffer);
  EXPECT_THAT(fill.Picture(), ElementsAre("......", ".###..", ".###.."));

  std::vector<uint8_t> pixels(2 * 4, 1);
  const PixMap screen{.base = pixels.data(), .row_bytes = 8, .bounds = {0, 0, 1, 2}, .pixel_size = 32};
  // Of columns 3 and 4 only 3 is set in row 1, so the first pixel changes by 128 in all but its
  // first byte and the second stays.
  InvertPixelsUnderMask(fill.mask, {1, 3, 2, 5}, screen, screen.bounds, false);
  EXPECT_THAT(pixels, ElementsAre(1, 129, 129, 129, 1, 1, 1, 1));
}

TEST(PathMask, ClippedCurvesAreTheWholeOnesPart) {
  const VDPath path = FilledPath({CircleOutline({20, 20}, 17.3), StarOutline({20, 20}, 30)});
  OwnedMask whole({-20, -32, 60, 64}), part({7, 9, 29, 41});
  path.DrawOutline(whole.mask, whole.mask.GetBounds());
  path.DrawOutline(part.mask, whole.mask.GetBounds());
  // part starts 7 + 20 = 27 rows and 9 + 32 = 41 columns into whole.
  for (size_t v = 0; v < 22; ++v) EXPECT_EQ(part.Picture()[v], whole.Picture()[v + 27].substr(41, 32));
}

TEST(PathMask, CutsHandlesAtItsEdges) {
  const uint8_t frame[] = {0x7F, 0x41, 0x41, 0x41, 0x41, 0x41, 0x7F},
                solid[] = {0x7F, 0x7F, 0x7F, 0x7F, 0x7F, 0x7F, 0x7F};
  OwnedMask owned({0, 0, 5, 10});
  // This dot inside the first handle must vanish: solid has to be cleared before frame is drawn,
  // since it covers the frame too.
  owned.mask.PutPixel({1, 1}, true);
  // Positions are in 32nds of a pixel, so 16 falls in pixel 0, and the 7 by 7 handle reaches 3
  // pixels to each side, partly off the mask.
  DrawSmallHandle(owned.mask, {16, 16}, frame, solid);
  DrawSmallHandle(owned.mask, {4 * 32, 9 * 32}, frame, solid);
  EXPECT_THAT(owned.Picture(), ElementsAre("...#......", "...#..####", "...#..#...", "####..#...", "......#..."));
}

TEST(PathSuite, HasAProcedureInEverySlot) {
  RegisterPathSuite();
  RegisterPathSuite();
  const SuiteTable table = FindSuite(FourCC("path"))->procedures;
  EXPECT_THAT(table, testing::AllOf(testing::SizeIs(44), testing::Each(testing::NotNull())));
  EXPECT_EQ(table[34], AsSuiteProcedure(LimitBandRows));
}

// type_identity_t blocks deduction, so callers spell out the parameter types. The cast cannot
// check them: calling with a list that differs from the slot's real signature is undefined
// behaviour.
template <class Result = void, class... Arguments>
Result CallSlot(size_t slot, std::type_identity_t<Arguments>... arguments) {
  return reinterpret_cast<Result (*)(Arguments...)>(GetPathSuiteTable()[slot])(arguments...);
}

TEST(PathSuite, FramesAPolygonInAMaskOfItsOwnMaking) {
  constexpr size_t kNewMask = 6, kDisposeMask = 7, kSetRunBuffer = 19, kFramePolygon = 20;
  const VRect bounds{0, 0, 4, 6}, unit{0, 0, 1, 1};
  OwnedMask owned(bounds);
  CallSlot<void, const VRect&, const VRect&, const VRect&, uint8_t*, int32_t, PathMask&>(
      kNewMask, bounds, unit, unit, owned.bits.data(), 77, owned.mask);
  // The picture shows only the top and right sides, because the last corner is not joined back to
  // the first.
  const FloatPoint corner[] = {{.v = 0.5, .h = 0.5}, {.v = 0.5, .h = 4.5}, {.v = 2.5, .h = 4.5}};
  const auto frame = [&] {
    CallSlot<void, PathMask&, const VRect&, std::span<const FloatPoint>>(kFramePolygon, owned.mask, bounds, corner);
  };
  int32_t runs[16] = {};
  CallSlot<int32_t*, int32_t*>(kSetRunBuffer, runs);
  frame();
  EXPECT_THAT(owned.Picture(), ElementsAre("#####.", "....#.", "....#.", "......"));
  // Framing needs a run buffer and must fail once it is taken away.
  CallSlot<int32_t*, int32_t*>(kSetRunBuffer, nullptr);
  EXPECT_THROW(frame(), NanoTrellis::AssertionFailedException);
  // The 77 given when the mask was made comes back on disposal.
  EXPECT_EQ((CallSlot<int32_t, PathMask&>(kDisposeMask, owned.mask)), 77);
}

TEST(PathSuite, HandsScratchToTheFilterSuite) {
  int64_t released = 0;
  // This has no effect while no filter suite is registered, which is why released ends at 7 and
  // not 12.
  ReleasePathScratch(&released, 5);  // before there is one
  RegisterSuiteTable(FourCC("filt"), []() -> SuiteTable {
    // Slot 3 receives the block and its size, and here only adds up the size.
    static const SuiteProcedure slots[] = {
        {}, {}, {}, AsSuiteProcedure(+[](void* block, int64_t size) { *static_cast<int64_t*>(block) += size; })};
    return slots;
  });
  ReleasePathScratch(&released, 7);
  EXPECT_EQ(released, 7);
}

}  // namespace
