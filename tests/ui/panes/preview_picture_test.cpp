#include <gtest/gtest.h>

#include "document/image_document.h"
#include "framework/core/progress_scope.h"
#include "framework/core/properties/property_scope.h"
#include "tests/document/fake_source.h"
#include "ui/panes/image_drawer.h"
#include "ui/panes/scaled_image.h"
#include "ui/panes/slices/line_colors.h"
#include "ui/panes/slices/slice_badge.h"

namespace {

constexpr NativeQuad Gray(uint8_t value) { return {value, value, value, 255}; }

class PreviewPicture : public testing::Test {
 protected:
  static void SetUpTestSuite() { RegisterImages(); }

  PreviewPicture() : document_(source_) {
    GetGlobalProperties().ResetValues();
    CSliceDisplaySettings::Instance().Reload();
    LProgressScope progress;
    document_.ReloadFromHost(progress, true);
  }

  void ShowBlack(uint8_t alpha) {
    const CImage& image = document_.GetDocData().GetImage();
    image_.SetImage(Tamarind::ImageTileArray(image.GetBounds(), image.GetColorSpace(), 0, alpha, true));
  }

  // Slice 2 hides the middle of the right edge of slice 1; automatic slices fill the rest.
  void ShowSlices() {
    Vireo::SliceList slices = document_.GetSliceLists();
    slices.AddSlice(MakeSlice(1, 1, kLeftHalf));
    slices.AddSlice(MakeSlice(2, 2, {30, 40, 80, 70}));
    document_.SetSliceLists(slices);
    document_.SetSelectedSlices({SliceID{2}});
    GetGlobalProperties().SetInteger("ShowSlices", 1);
  }

  NativeQuadBuffer Make(const GRect& part, double zoom = 1, bool over_checkerboard = true) {
    return MakePreviewPicture({document_, image_, zoom, part.Origin(), part.MovedBy({7, 9})}, over_checkerboard);
  }

  FakeSource source_;
  CImageDocument document_;
  ScaledImage image_;
};

TEST_F(PreviewPicture, FixesTheCheckerboardToTheImage) {
  ShowBlack(0);
  for (const GRect& part : {GRect{0, 0, 20, 20}, GRect{3, 3, 23, 23}}) {
    const NativeQuadBuffer picture = Make(part, 2);
    EXPECT_EQ(std::tuple(picture.At({7, 7}), picture.At({8, 7}), picture.At({8, 8})),
              std::tuple(Gray(255), Gray(215), Gray(255)));
  }
  EXPECT_EQ(Make({0, 0, 1, 1}, 1, false).At({0, 0}).alpha, 0);
  EXPECT_EQ(Make({190, -5, 300, 10}, 2).GetBounds(), (GRect{190, 0, 200, 10}));
}

TEST_F(PreviewPicture, IsTheSameHoweverItIsCutOrScrolled) {
  const Tamarind::ImageTileArray pixels = document_.GetDocData().GetImage().GetComposite();
  ShowSlices();
  for (double zoom : {2.0 / 3, 1.0, 3.0}) {
    image_.SetImage(pixels);
    const NativeQuadBuffer whole = Make({0, 0, 300, 300}, zoom);
    image_.SetImage(pixels);
    for (const GRect& part : {GRect{7, 5, 40, 47}, GRect{0, 0, 33, 31}, GRect{5, 3, 60, 66}, GRect{33, 31, 300, 300}}) {
      const NativeQuadBuffer piece = Make(part, zoom);
      const GRect& bounds = piece.GetBounds();
      for (int32_t y = bounds.top; y < bounds.bottom; ++y)
        for (int32_t x = bounds.left; x < bounds.right; ++x)
          ASSERT_EQ(piece.At({x, y}), whole.At({x, y})) << x << "," << y << " at " << zoom;
    }
  }
}

TEST_F(PreviewPicture, ShowsSlicesByKindAndSelection) {
  ShowBlack(255);
  ShowSlices();
  const NativeQuad line = CLineColors::GetColor(0);
  const struct {
    const char* what;
    GPoint point;
    NativeQuad color, with_lines_only;
  } cases[] = {
      {"user's slice", {20, 30}, Gray(51), Gray(0)},
      {"automatic slice", {90, 30}, Gray(102), Gray(0)},
      {"selected slice", {60, 60}, Gray(0), Gray(0)},
      {"its frame, on the neighbour", {80, 60}, CLineColors::GetContrastColor(0), CLineColors::GetContrastColor(0)},
      {"solid edge", {50, 21}, line, line},
      {"edge of the canvas", {10, 99}, line, line},
      {"cut edge", {10, 40}, line, line},
      {"cut edge", {11, 40}, Gray(255), Gray(255)},
      {"badge", {1, 1}, GetUnlinkedBadgeColors().box, Gray(0)},
  };
  const NativeQuadBuffer picture = Make({0, 0, 100, 100});
  CSliceDisplaySettings::Instance().SetLinesOnly(true);
  const NativeQuadBuffer lines = Make({0, 0, 100, 100});
  for (const auto& [what, point, color, with_lines_only] : cases)
    EXPECT_EQ(std::tuple(picture.At(point), lines.At(point)), std::tuple(color, with_lines_only)) << what;
}

TEST(SliceBadge, GrowsWithItsNumberAndLink) {
  Vireo::SliceList slices;
  slices.AddSlice(MakeSlice(1, 5, kLeftHalf));
  slices.AddSlice(MakeSlice(2, 5, kRightHalf));
  const auto width_of = [&](int32_t number, int32_t group) {
    Vireo::Slice slice = MakeSlice(1, group, kLeftHalf);
    slice.SetSliceNumber(number);
    std::vector<NativeQuad> row(100);
    DrawSliceBadge(slice, slices, {0, 0, 100, 100}, BadgeSize::kSmall, 255,
                   QuadPixels::Packed({0, 1, 100, 2}, row.data()));
    return std::ranges::count_if(row, [](NativeQuad pixel) { return pixel != NativeQuad{}; });
  };
  constexpr int kDigit = 5, kPadding = 4, kSign = 13;
  EXPECT_EQ(width_of(7, 9), 2 * kDigit + kPadding + kSign);
  EXPECT_EQ(width_of(1234567, 5), 7 * kDigit + kPadding + 2 * kSign);
  EXPECT_EQ(width_of(-1, 5), 0);
}

}  // namespace
