#include <gtest/gtest.h>

#include "ui/panes/pane_layout.h"
#include "ui/panes/pane_view.h"

namespace {

TEST(PaneLayout, FollowsTheShapeOfThePicture) {
  constexpr GRect kArea{-8, -8, 608, 409};
  const std::vector<GRect> columns{{0, 0, 297, 401}, {303, 0, 600, 401}};
  const std::vector<GRect> grid{{0, 0, 297, 197}, {303, 0, 600, 197}, {0, 203, 297, 401}, {303, 203, 600, 401}};
  const struct {
    int count;
    GPoint picture;
    std::vector<GRect> panes;
  } cases[] = {
      {1, {10, 10}, {{0, 0, 600, 401}}},
      {2, {199, 100}, columns},
      {2, {30000, 1}, columns},
      {2, {200, 100}, {{0, 0, 600, 197}, {0, 203, 600, 401}}},
      {4, {70, 100}, grid},
      {4, {300, 100}, grid},
      {4, {69, 100}, {{0, 0, 145, 401}, {151, 0, 297, 401}, {303, 0, 448, 401}, {454, 0, 600, 401}}},
      {4, {301, 100}, {{0, 0, 600, 95}, {0, 101, 600, 197}, {0, 203, 600, 299}, {0, 305, 600, 401}}},
      {3, {10, 10}, {}},
  };
  for (const auto& [count, picture, panes] : cases)
    EXPECT_EQ(LayOutPanes(kArea, count, GRect::FromSize(picture.x, picture.y)), panes) << count << " " << picture.x;
}

PaneView MakeView(GPoint image) {
  PaneView view;
  view.SetAreaSize({298, 198});
  view.SetImageSize(image);
  return view;
}

TEST(PaneView, CentersASmallPictureAndScrollsALargeOne) {
  const struct {
    GPoint image, scroll_to;
    GRect visible, shown;
  } cases[] = {
      {{100, 50}, {5, 5}, {0, 0, 100, 50}, {98, 73, 198, 123}},
      {{1000, 500}, {-5, 10000}, {0, 302, 298, 500}, {0, 0, 298, 198}},
      {{1000, 1}, {7, 7}, {7, 0, 305, 1}, {0, 98, 298, 99}},
  };
  for (const auto& [image, scroll_to, visible, shown] : cases) {
    PaneView view = MakeView(image);
    view.SetScrollPosition(scroll_to);
    EXPECT_EQ(view.GetVisiblePart(), visible);
    EXPECT_EQ(view.GetImageRect(), shown);
    EXPECT_EQ(view.ViewToScaled(shown.Origin()), visible.Origin());
    EXPECT_EQ(view.ScaledToView(visible.Origin()), shown.Origin());
  }
}

TEST(PaneView, BringsTheAnchorOfAZoomToTheMiddle) {
  PaneView view = MakeView({100, 50});
  view.SetZoom(20, {98 + 30, 73 + 20});
  EXPECT_EQ(view.GetZoom(), 16);
  EXPECT_EQ(view.ScaledToImage(view.ViewToScaled({149, 99})), (GPoint{30, 20}));
  EXPECT_EQ(view.ScaledToImageRounded({23, 24}), (GPoint{1, 2}));
  EXPECT_EQ(view.GetZoomToFit(), 2.98);

  view.SetZoom(0.001, {});
  EXPECT_EQ(view.GetZoom(), 0.01);
  EXPECT_TRUE(view.GetImageRect().IsEmpty());
  EXPECT_EQ(MakeView({}).GetZoomToFit(), 1);
}

}  // namespace
