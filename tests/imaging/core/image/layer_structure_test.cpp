/*
 * Checks questions about the nesting, clipping and linking of layers, and the edits that delete
 * groups or undo links. Short texts describe the stacks from the bottom up: brackets bound the
 * groups, and capitals are clipped to the lower-case layer beneath them. Answers come back as a
 * digit for each layer or as the names of the layers found.
 */
#include "imaging/core/image/layer_structure.h"

#include <gtest/gtest.h>

#include "foundation/exceptions.h"
#include "imaging/core/image/layer_links.h"
#include "tests/imaging/layer_stacks.h"

using namespace Tamarind;

namespace {

struct Stack : CImage {
  explicit Stack(std::string_view text) : CImage(4, 4) { AddStack(*this, text); }

  // The cast throws if the layer at this position is no divider.
  SectionDividerLayer& Folder(int32_t position) { return dynamic_cast<SectionDividerLayer&>(GetLayer(position)); }
};

// A digit for each layer.
std::string Ask(std::string_view stack, const std::function<int(const CLayer&)>& question) {
  const Stack image(stack);
  std::string answers;
  for (const CLayer* layer : image.GetLayerStack()) answers += std::to_string(question(*layer));
  return answers;
}

TEST(LayerStructure, AnswersForEveryLayer) {
  // In "(a(b)]c" a group's end counts as inside the group and its folder as outside, so the depths
  // run 1122100. In "ab(cd)e" only b and d have an ordinary layer directly below them in the same
  // group, so only they can be clipped.
  const struct {
    const char* stack;
    std::function<int(const CLayer&)> question;
    const char* answers;
  } cases[] = {
      {"(a(b)]c", GetNestingDepth, "1122100"},
      {"(a(b)]c", IsFirstInGroup, "0101000"},
      {"(ab)", IsBottommost, "1100"},
      {"(ab]", IsBottommost, "1101"},
      {"()a", IsBottommost, "110"},
      {"abCDefG", IsInClippingGroup, "0111011"},
      {"abCDefG", IsClippingGroupBase, "0100010"},
      {"abCDefG", IsTopOfClippingGroup, "0001001"},
      {"ab(cd)e", CanBeClipped, "0100100"},
      {"abCDeF", [](const CLayer& layer) { return AreInSameClippingGroup(layer, layer.GetImage()->GetLayer(2)); },
       "011100"},
  };
  for (const auto& test : cases) EXPECT_EQ(Ask(test.stack, test.question), test.answers) << test.stack;
}

TEST(LayerStructure, ListsTheItemsOfOneLevel) {
  Stack image("a(b(c]d)()");
  EXPECT_EQ(NamesOf(GetTopLevelItems(image)), "a))");
  EXPECT_EQ(NamesOf(GetGroupItems(image.Folder(7))), "b]d");
  EXPECT_FALSE(IsGroupEmpty(image.Folder(5)));
  EXPECT_TRUE(IsGroupEmpty(image.Folder(9)));
  EXPECT_TRUE(CanNestAt(image, 4, 3));
  EXPECT_FALSE(CanNestAt(image, 4, 4));

  // Flagging the outer folder alone finds nothing, because the inner folder around layer 4 breaks
  // the chain. Once both are flagged, the outer one is the answer.
  image.Folder(7).SetFlag(true);
  EXPECT_EQ(GetOutermostFlaggedSection(image.GetLayer(4)), nullptr);
  image.Folder(5).SetFlag(true);
  EXPECT_EQ(GetOutermostFlaggedSection(image.GetLayer(4)), &image.Folder(7));
}

TEST(LayerStructure, ADividerOfUnknownKindOpensNoGroup) {
  Stack image("a");
  image.AddLayer(std::make_unique<SectionDividerLayer>(SectionDividerLayer::Kind{0}, image.GetColorSpace()));
  EXPECT_EQ(GetParentSection(image.GetLayer(0)), nullptr);
}

TEST(LayerStructure, DeletesAGroup) {
  for (const bool keep_contents : {false, true}) {
    Stack image("a(b(c]d)");
    DeleteGroup(image.Folder(7), keep_contents);
    // Keeping the contents removes just the two dividers of the group itself; the inner group
    // stays whole.
    EXPECT_EQ(NamesOf(image.GetLayerStack()), keep_contents ? "ab(c]d" : "a");
  }
  // Deleting this group would leave no layer, so the call throws with all three still in place.
  Stack image("(a)");
  EXPECT_THROW(DeleteGroup(image.Folder(2), false), NanoTrellis::OperationFailedException);
  EXPECT_EQ(image.GetLayerCount(), 3);
}

TEST(LayerLinks, TheLastOfALinkGroupIsUnlinkedToo) {
  Stack image("abcd");
  CLayer &a = image.GetLayer(0), &b = image.GetLayer(1), &c = image.GetLayer(2), &d = image.GetLayer(3);
  d.SetLinkGroup(1);
  // Link group 1 is taken by d, so a and b get 2, which c then joins.
  LinkLayers(b, a);
  LinkLayers(c, a);
  EXPECT_EQ(c.GetLinkGroup(), 2);
  EXPECT_FALSE(HasOtherLinkedLayers(d));
  Unlink(a);
  EXPECT_TRUE(AreLinked(b, c));
  // This leaves c alone in its group, so its number is cleared as well. Two layers that both have
  // 0 are not linked.
  Unlink(b);
  EXPECT_EQ(c.GetLinkGroup(), 0);
  EXPECT_FALSE(AreLinked(a, b));
}

}  // namespace
