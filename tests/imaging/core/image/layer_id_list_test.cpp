/*
 * Checks how a list of layer IDs is sorted, pruned and extended by the groups and links of an
 * image. One small image with nested groups serves the cases: an operation runs on a list, and
 * both the members and their order are compared. The ID 99 stands for a layer that the image
 * lacks.
 */
#include "imaging/core/image/layer_id_list.h"

#include <gtest/gtest.h>

#include "foundation/exceptions.h"
#include "imaging/core/layers/section_divider_layer.h"
#include "tests/imaging/sample_layers.h"

namespace Tamarind {
namespace {

using Kind = SectionDividerLayer::Kind;

// From the bottom, with the IDs 1 to 8: a layer, and a group of a layer and a group of one layer; then another layer.
CImage MakeGroups() {
  CImage image(1, 1);
  int32_t id = 0;
  for (const char item : std::string_view("x(x(x))x")) {
    std::unique_ptr<CLayer> layer = MakeLayer(image.GetBounds(), kRed);
    if (item != 'x')
      layer = std::make_unique<SectionDividerLayer>(item == '(' ? Kind::kGroupEnd : Kind::kClosedFolder,
                                                    image.GetColorSpace());
    layer->SetLayerID(LayerID(++id));
    // Layers 1 and 5 share link group 9; the others get 0, which links nothing.
    layer->SetLinkGroup(id == 1 || id == 5 ? 9 : 0);
    image.AddLayer(std::move(layer));
  }
  return image;
}

LayerIDList ListOf(const std::vector<int32_t>& ids) {
  LayerIDList list;
  for (const int32_t id : ids) list.Add(LayerID(id));
  return list;
}

TEST(LayerIDList, IsShapedByGroupsAndLinks) {
  const CImage image = MakeGroups();
  // Group 7 encloses 2 to 6, and group 6 encloses 4 and 5. New members go to the end, from the top
  // down and without duplicates, so {3, 7} gains 6, 5, 4 and 2. The unknown 99 sorts first and
  // survives the removal of the group ends 2 and 4.
  const struct {
    void (LayerIDList::*operation)(const CImage&);
    std::vector<int32_t> before, after;
  } cases[] = {
      {&LayerIDList::SortByPosition, {7, 1, 99, 3}, {99, 1, 3, 7}},
      {&LayerIDList::RemoveGroupEnds, {2, 3, 99, 4, 6}, {3, 99, 6}},
      {&LayerIDList::AddGroupMembers, {3, 7}, {3, 7, 6, 5, 4, 2}},
      {&LayerIDList::AddGroupMembers, {6, 2}, {6, 2, 5, 4}},
      {&LayerIDList::RemoveNestedLayers, {7, 6, 5, 3, 8}, {7, 8}},
      {&LayerIDList::AddLinkedLayers, {8, 5}, {8, 5, 1}},
  };
  for (const auto& [operation, before, after] : cases) {
    LayerIDList list = ListOf(before);
    (list.*operation)(image);
    EXPECT_TRUE(std::ranges::equal(list, ListOf(after))) << testing::PrintToString(before);
  }
  EXPECT_THROW(ListOf({99}).AddGroupMembers(image), NanoTrellis::NullPointerException);
}

TEST(LayerIDList, SortsAgainToFindItsEnds) {
  const CImage image = MakeGroups();
  EXPECT_EQ(LayerIDList().GetTopLayerID(image), kNoLayer);
  LayerIDList list = ListOf({7});
  // Asking before the list grows would expose an order kept from this call: the bottom must change
  // from 7 to 2.
  EXPECT_EQ(list.GetBottomLayerID(image), LayerID(7));
  list.AddGroupMembers(image);
  EXPECT_EQ(list.GetTopLayerID(image), LayerID(7));
  EXPECT_EQ(list.GetBottomLayerID(image), LayerID(2));
}

}  // namespace
}  // namespace Tamarind
