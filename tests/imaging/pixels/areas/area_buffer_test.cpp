/*
 * Copies pixels between a chunked plane and flat area buffers and checks every sample against the
 * plane. CheckTransfer does this for one rectangle, edge mode and layout, and the first test runs
 * it over their combinations for three sample types. The other tests cover one-bit areas, bands
 * that follow the chunks, allocation within a memory budget with retries, and the locking that
 * gives a buffer its address.
 */
#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include "foundation/exceptions.h"
#include "imaging/pixels/areas/area_allocation.h"
#include "imaging/pixels/areas/band_iterator.h"
#include "imaging/suites/sample_math.h"

namespace {

using testing::ElementsAre;

// Top, left, bottom, right, with the last two exclusive: nine rows of fifteen columns. Neither
// corner is at zero, so a mix-up of plane and buffer coordinates shows.
constexpr VRect kBounds{-3, 120, 6, 135};

// Its first chunk has one value.
CountedBlockRef MakePlane() {
  const CountedBlockRef plane = MakeZeroPlane(kBounds);
  // Small chunks make even these few pixels span several of them.
  plane->chunk_width = plane->chunk_height = 4;
  CVMDirtyPtr pixels(*plane, kBounds);
  for (int i = 0; i < kBounds.Area(); ++i) pixels.GetMemory()[i] = uint8_t(i / 15 < 4 && i % 15 < 4 ? 128 : 7 * i);
  pixels.WriteBack();
  return plane;
}

// `rect` is in plane coordinates and `bounds` in those of the buffer, which are swapped when the
// layout transposes. The plane is read into the buffer and written from there to an empty copy, so
// a single pass checks both directions.
template <class Sample>
void CheckTransfer(const VRect& rect, AreaEdge edge, AreaLayout layout) {
  SCOPED_TRACE(testing::Message() << rect.ToString() << sizeof(Sample) << " " << edge << " " << layout.step
                                  << layout.transpose);
  const auto turned = [&](VPoint point) { return layout.transpose ? SwapPoint(point) : point; };
  const VRect bounds = VRect::FromCorners(turned(rect.TopLeft()), turned(rect.BottomRight()));
  const CountedBlockRef plane = MakePlane(), copy = MakeZeroPlaneOf(plane);
  // Filled with 3 beforehand, so that samples the transfer must not touch can be recognised.
  std::vector<Sample> samples(size_t(rect.Area() * layout.step), ConvertSample<Sample>(uint8_t{3}));
  // The last of the interleaved samples is used. With a step of 3 that is sample 2, and the ones
  // before it have to stay 3.
  const size_t lane = size_t(layout.step - 1);
  TAreaBuffer area(bounds, bounds.Width() * layout.step * ptrdiff_t{sizeof(Sample)}, 8 * sizeof(Sample),
                   samples.data());
  area.SetEdgeMode(edge);
  area.ReadPlane(*plane, layout, ptrdiff_t(lane * sizeof(Sample)));
  area.WritePlane(*copy, layout, ptrdiff_t(lane * sizeof(Sample)));

  for (int32_t i = 0; i < rect.Area(); ++i) {
    // Counts through the buffer row by row and turns the place back into a plane point.
    const VPoint point = turned(bounds.TopLeft() + VPoint{i / bounds.Width(), i % bounds.Width()});
    VPoint nearest = point;
    // Bottom and right are exclusive, so the last pixel is one less: the point (-5, 117) is pinned
    // to (-3, 120), and (7, 136) to (5, 134).
    nearest.Pin(kBounds - VRect{0, 0, 1, 1});
    const uint8_t pixel = GetPlanePixel(*plane, nearest);
    // Inside the plane the pixel itself is expected. Outside, kRepeatEdge takes the nearest pixel,
    // kLeaveEdge keeps the 3, and another edge value, such as 51, is itself the fill.
    const auto expected = uint8_t(nearest == point || edge == kRepeatEdge ? pixel : edge == kLeaveEdge ? 3 : edge);
    ASSERT_EQ(samples[size_t(i * layout.step) + lane], ConvertSample<Sample>(expected)) << point.ToString();
    ASSERT_TRUE(lane == 0 || ConvertSample<uint8_t>(samples[size_t(i * layout.step)]) == 3);
    ASSERT_TRUE(nearest != point || GetPlanePixel(*copy, point) == pixel);
  }
}

TEST(AreaTransfer, ReadsAndWritesBackInEveryForm) {
  for (const auto check : {CheckTransfer<uint8_t>, CheckTransfer<uint16_t>, CheckTransfer<float>}) {
    for (const AreaLayout layout : {AreaLayout{1, false}, {1, true}, {3, false}, {2, true}}) {
      for (const AreaEdge edge : {kLeaveEdge, kRepeatEdge, AreaEdge{51}}) {
        // Reaches beyond the plane on all four sides; the next one does so on the right alone.
        check({-5, 117, 8, 137}, edge, layout);
        check({0, 125, 4, 140}, edge, layout);
        // Lies wholly to the left of the plane, so there are nothing but edge samples.
        if (edge != kLeaveEdge) check({2, 100, 9, 104}, edge, layout);
      }
    }
  }
}

TEST(AreaTransfer, BitsAreBlackBelowHalf) {
  const CountedBlockRef plane = MakePlane(), copy = MakeZeroPlaneOf(plane);
  // Starts one column left of the plane, so the plane's pixels don't begin on a byte border.
  TAreaBuffer bits({-3, 119, 6, 135}, 0, 1);
  bits.ReadPlane(*plane);
  bits.WritePlane(*copy);
  for (int32_t h = 120; h < 135; ++h)
    EXPECT_EQ(GetPlanePixel(*copy, {-2, h}), GetPlanePixel(*plane, {-2, h}) < 128 ? 0 : 255);
  // One-bit areas can't be transposed. The missing address afterwards shows that the failed call
  // left no lock behind.
  EXPECT_ANY_THROW(bits.ReadPlane(*plane, {.transpose = true}));
  EXPECT_EQ(bits.GetBuffer().GetData(), nullptr);
}

TEST(BandIterator, FollowsThePlanesGrid) {
  const CountedBlockRef plane = MakeZeroPlane({0, 10, 500, 500});
  plane->chunk_width = plane->chunk_height = 128;
  const auto ends = [](BandIterator&& bands, bool horizontal) {
    std::vector<int32_t> result;
    for (VRect band; bands.Next(band);) result.push_back(band.BottomRight().Coordinate(horizontal));
    return result;
  };
  // The scope is not passed to the iterators, yet it stands at 1 once the bands have been used up.
  VDProgressScope scope(nullptr);
  EXPECT_THAT(ends(RowBandIterator(*plane, {100, 0, 300, 9}), false), ElementsAre(128, 256, 300));
  EXPECT_EQ(scope.GetProgress(), 1);
  // Chunks begin at column 10, so their borders are 138 and 266. Bands stop there and are at most
  // 50 wide: 110 to 138, then 188 and 238, then 266 and 310.
  EXPECT_THAT(ends(ColumnBandIterator(*plane, {0, 110, 9, 310}, 50), true), ElementsAre(138, 188, 238, 266, 310));
}

TEST(AreaAllocation, StaysWithinTheBudget) {
  int32_t count = 100;
  // Twenty rows of 1000 bytes use half of the 40000 allowed. The count goes in as a wish and comes
  // out as what was granted. With 1999 bytes, half isn't enough for one row.
  EXPECT_EQ(AllocateAreaRows({5, 0, 500, 900}, 1000, 8, 1, count, 40000)->GetBounds(), (VRect{5, 0, 25, 900}));
  EXPECT_EQ(count, 20);
  EXPECT_THROW(AllocateAreaRows({5, 0, 500, 900}, 1000, 8, 1, count, 1999), std::bad_alloc);
  EXPECT_EQ(AllocateAreaColumns({0, 0, 10, 900}, 16, 0, 20, count = 100, 1000)->GetRowBytes(), 2 * 48);
  // A count of 40000 is cut to 32767, and 17 bytes a row are rounded up to 32. Below, a count of 0
  // gives as many columns as fit: 32752, the largest multiple of 16 up to 32767.
  EXPECT_EQ(AllocateAreaRowPair(3, 17, 8, count = 40000).second->GetBuffer().GetSize(), 32767 * 32);
  EXPECT_EQ(AllocateAreaColumnPair(1, 2, 8, count = 0).first->GetBounds(), (VRect{0, 0, 1, 32752}));
  // One chunk's height of four rows, with fifteen columns rounded up to 16.
  EXPECT_EQ(AllocatePlaneRows(*MakePlane(), kBounds, count)->GetBuffer().GetSize(), 4 * 16);
  EXPECT_EQ(AllocatePlaneColumns(*MakePlane(), {}, count)->GetBuffer().GetSize(), 0);
}

TEST(AreaAllocation, RetriesOnlyForLackOfMemory) {
  EXPECT_EQ(RetryWithSmallerCount(20, 1, ShrinkCount,
                                  [tries = 0](int32_t) mutable {
                                    // Fails twice, so the result is the count after two
                                    // reductions.
                                    if (++tries < 3) throw std::bad_alloc();
                                  }),
            16);
  EXPECT_THROW(RetryWithSmallerCount(20, 1, ShrinkCount, [](int32_t) { throw std::bad_alloc(); }), std::bad_alloc);
  EXPECT_THROW(RetryWithSmallerCount(20, 1, nullptr,
                                     [](int32_t count) {
                                       // Throws at the first count alone: if a cancel were
                                       // retried, the smaller count would succeed and the test
                                       // would fail.
                                       if (count == 20) throw CancelException();
                                     }),
               CancelException);
}

TEST(TVMBuffer, HasAnAddressUntilItsLastLockEnds) {
  const auto buffer = TVMBuffer::Create(nullptr, 10);
  // Sizes are rounded up to a multiple of four. Memory supplied by the caller, as below, is filled
  // for the three bytes asked for and no further.
  ASSERT_EQ(buffer->GetSize(), 12);
  buffer->LockData();
  // The inner unlock must not end the outer lock, or the address would be gone in the next line.
  buffer->Fill(7);  // locks and unlocks once more
  EXPECT_EQ(buffer->GetData()[11], 7);
  buffer->UnlockData();
  EXPECT_EQ(buffer->GetData(), nullptr);

  uint8_t own[4]{};
  TVMBuffer::Create(own, 3)->Fill(7);
  EXPECT_THAT(own, ElementsAre(7, 7, 7, 0));
}

}  // namespace
