/*
 * Exercises edits that return new sub paths, components and paths, so that calls can be nested.
 * The first test cuts and rejoins a circle, the second follows the selection flags at both ends of
 * a segment, and the third checks that changing one part keeps the path's settings and its other
 * components.
 */
#include "imaging/geometry/paths/path_editing.h"

#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include "tests/imaging/geometry/test_paths.h"

namespace {

using enum PathOperation;
using enum SelectMode;
using NanoTrellis::AssertionFailedException;

// A word for each knot: 'o' or, when selected, '*', with '-' on the side of a selected segment.
std::string SelectionOf(const VDSubPath& subpath) {
  std::string text;
  for (const VDPathKnot& knot : subpath.GetKnots()) {
    if (!text.empty()) text += ' ';
    if (knot.flags & VDPathKnot::kPreviousSegmentSelected) text += '-';
    text += knot.IsSelected() ? '*' : 'o';
    if (knot.flags & VDPathKnot::kNextSegmentSelected) text += '-';
  }
  return text;
}

TEST(PathEditing, CutsAndJoinsSubPaths) {
  // The circle has four knots and the end index is exclusive, so -4 to 1 wraps round to five
  // knots, with knot 0 at both ends.
  const VDSubPath circle = CircleOutline({20, 20}, 10), around = ExtractKnots(circle, -4, 1);
  EXPECT_EQ(Concatenate(ExtractKnots(around, 0, 2), AppendKnot(ExtractKnots(around, 2, 4), circle.GetKnot(0))), around);
  VDPathKnot start = around.GetKnot(0);
  // Emptying the handle shows that closing with a merge takes it from the last knot, which lies on
  // the first.
  start.in = {};
  EXPECT_EQ(CloseSubPath(ReplaceKnot(around, 0, start), true), circle);
  EXPECT_EQ(RemoveKnot(CloseSubPath(around, false), 4), circle);
  EXPECT_NEAR(GetLength(circle), 20 * std::numbers::pi, 0.02);
  EXPECT_NEAR(GetLength(Reversed(ExtractKnots(circle, 0, 3))), 10 * std::numbers::pi, 0.01);
  EXPECT_THAT(RenderMask(FilledPath({circle, Reversed(circle)}, true), {18, 18, 22, 22}), testing::Each(0));
  // The circle spans 10 to 30, yet a rectangle ending at 9 touches it: the test goes by bounds
  // with one unit of slack.
  EXPECT_TRUE(Touches(circle, {0, 0, 9, 9}) && !Touches(circle, {0, 0, 8, 50}));

  EXPECT_THROW(AppendKnot(circle, start), AssertionFailedException);
  EXPECT_THROW(ReplaceKnot(circle, 4, start), AssertionFailedException);
  EXPECT_THROW(RemoveKnot(VDSubPath::Make(1, true), 0), AssertionFailedException);
}

TEST(PathEditing, SelectsKnotsAndSegments) {
  const VDSubPath closed = VDSubPath::Make(4, true), open = VDSubPath::Make(4, false);
  const VDSubPath last = SelectSegment(closed, 3, kAdd);
  // last has segment 3 selected, from knot 3 back to knot 0, so its marks stand at both ends of
  // the text. kAdd keeps them, kExclusive drops them.
  const std::pair<VDSubPath, const char*> cases[] = {
      {SelectKnot(closed, 0, true, kAdd), "-*- -o o o-"},
      {SelectKnot(open, 0, true, kAdd), "-*- -o o o"},
      {SelectKnot(last, 1, false, kAdd), "-o * o o-"},
      {SelectKnot(last, 1, false, kExclusive), "o * o o"},
      {SelectSegment(last, 0, kAdd), "-*- -o o o-"},
      {SelectSegment(last, 0, kExclusive), "o- -o o o"},
      {Reversed(SelectKnot(open, 1, true, kAdd)), "o o- -*- -o"},
  };
  for (const auto& [subpath, selection] : cases) EXPECT_EQ(SelectionOf(subpath), selection);
  EXPECT_THROW(SelectSegment(open, 3, kAdd), AssertionFailedException);

  const VDPathComponent both({last, open}, true, kUnion);
  EXPECT_EQ(SelectSegment(both, 1, 0, kAdd), VDPathComponent({last, SelectSegment(open, 0, kAdd)}, true, kUnion, true));
  // Exclusive selection also clears the other sub path, which turns last back into closed.
  EXPECT_EQ(SelectKnot(both, 1, 2, false, kExclusive).GetSubPath(0), closed);
}

TEST(PathEditing, ChangesComponentsAndKeepsTheRest) {
  const VDSubPath square = SquareOutline(0, 0, 4), point = VDSubPath::Make(1, false);
  const VDPathComponent pair({square, point}, true, kUnion, true), single({point}, false, kXor);
  const auto path_of = [](const std::vector<VDPathComponent>& components) {
    VDPath path(components, true, u"name");
    path.SetNonZeroWinding(true);
    return path;
  };
  // The name, winding and initial fill of the first path stay; the appended path adds only its
  // component.
  const VDPath path = AppendComponents(path_of({pair}), VDPath({single})), cut = RemoveSubPath(path, 0, 0);
  EXPECT_TRUE(cut == path_of({{{point}, true, kUnion, true}, single}));
  // Removing a component's only sub path removes the component too.
  EXPECT_TRUE(RemoveSubPath(path, 1, 0) == path_of({pair}));
  EXPECT_THROW(RemoveSubPath(path, 1, 1), AssertionFailedException);
  EXPECT_EQ(WithOperation(ReplaceSubPath(pair, 1, square), kXor), VDPathComponent({square, square}, true, kXor, true));
  EXPECT_TRUE(HasArea(path) && !HasArea(cut));

  // Only pair is marked selected, so the kind follows the number of its sub paths; with no
  // component selected the whole path counts.
  EXPECT_EQ(GetSelectionKind(VDPath()), PathSelectionKind::kNothing);
  EXPECT_EQ(GetSelectionKind(RemoveComponent(path, 0)), PathSelectionKind::kWholePath);
  EXPECT_EQ(GetSelectionKind(cut), PathSelectionKind::kOneSubPath);
  EXPECT_EQ(GetSelectionKind(path), PathSelectionKind::kSeveralSubPaths);
}

}  // namespace
