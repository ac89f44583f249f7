#include "imaging/editing/layer_enumerators.h"

#include <gtest/gtest.h>

#include "imaging/core/image/layer_id_list.h"
#include "tests/imaging/layer_stacks.h"

using namespace Tamarind;

namespace {

TEST(LayerEnumerators, ListGroupsAndLinkedLayers) {
  CImage image(4, 4);
  AddStack(image, "a(b(c]d)ef");
  const auto at = [&](int32_t position) -> CLayer& { return image.GetLayer(position); };
  for (const int32_t position : {0, 4, 5, 8}) at(position).SetLinkGroup(3);
  const LayerIDList listed{image.GetLayerIDAt(0), LayerID(-7), image.GetLayerIDAt(5), image.GetLayerIDAt(9)};

  EXPECT_EQ(NamesOf(CollectGroup(at(7), GroupWalk::kItems)), "b]d");
  EXPECT_EQ(NamesOf(CollectGroup(at(7), GroupWalk::kWithoutDividers)), "dcb");
  EXPECT_EQ(NamesOf(CollectLinkedLayers(at(7))), ")d]c(b(");
  EXPECT_EQ(NamesOf(CollectLinkedLayers(at(0))), "e]c(a");
  EXPECT_EQ(NamesOf(CollectLinkedLayers(at(0), true)), "a");
  EXPECT_EQ(NamesOf(CollectListedLayers(image, listed)), "a]c(f");
  EXPECT_EQ(NamesOf(CollectListedLayers(image, listed, true)), "a]f");
  EXPECT_EQ(NamesOf(CollectInStackOrder(image, listed)), "f]c(a");
  EXPECT_EQ(NamesOf(CollectSelectionLinkedLayers(image, listed)), "e]c(af");

  // A file may link a group's end to a layer outside.
  at(1).SetLinkGroup(3);
  EXPECT_EQ(NamesOf(CollectLinkedLayers(at(0))), "e]c(a");

  EXPECT_FALSE(AnyLinkedLayerProtected(at(0), LayerLocks::Kind::kPosition));
  at(7).SetLocks({.all = true});
  EXPECT_TRUE(AnyLinkedLayerProtected(at(0), LayerLocks::Kind::kPosition));
}

TEST(LayerEnumerators, ClippingGroupsMergeOnlyAsAWhole) {
  CImage image(4, 4);
  AddStack(image, "abCDe(f)");
  image.SetHasBackground(true);
  const LayerIDList nothing;
  const struct {
    std::vector<int32_t> positions;
    MergeableOptions options;
    bool mergeable;
  } cases[] = {
      {{4, 3, 2, 1, 0}, {}, true},
      {{4}, {}, false},
      {{2, 1}, {}, false},
      {{3, 2}, {}, false},
      {{3, 1}, {}, false},
      {{4, 1}, {}, false},
      {{4, 0}, {.allow_background = false}, false},
      {{7, 6, 5}, {}, true},
      {{7, 6, 5}, {.allow_dividers = false}, false},
      {{7, 6, 5}, {.selected = &nothing}, false},
  };
  for (const auto& test : cases) {
    Layers layers;
    for (const int32_t position : test.positions) layers.push_back(&image.GetLayer(position));
    EXPECT_EQ(AreMergeable(layers, test.options), test.mergeable) << NamesOf(layers);
  }
  EXPECT_EQ(PositionAboveClippingGroup(image.GetLayer(1)), 4);
  EXPECT_EQ(PositionAboveClippingGroup(image.GetLayer(2)), 3);
}

}  // namespace
