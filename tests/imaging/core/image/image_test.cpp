#include "imaging/core/image/image.h"

#include <gmock/gmock.h>

#include "foundation/exceptions.h"
#include "imaging/core/animation/animation.h"
#include "imaging/core/image/layer_structure.h"
#include "imaging/core/register_core.h"
#include "tests/imaging/sample_layers.h"

using namespace Tamarind;
using testing::ElementsAre;
using testing::IsEmpty;

namespace {

// Writes down the messages that it hears.
class Recorder : public SListener {
 public:
  void ListenToMessage(MessageId message, void* parameter) override {
    messages.push_back(message);
    if (message == kImageChangedMessage) changes.push_back(*static_cast<ImageInvalidation*>(parameter));
  }
  std::vector<MessageId> Take() { return std::exchange(messages, {}); }

  std::vector<MessageId> messages;
  std::vector<ImageInvalidation> changes;
};

class ImageTest : public testing::Test {
 protected:
  static void SetUpTestSuite() { RegisterImagingCore(); }

  CLayer& Add(const char* name, int32_t position = CImage::kOnTop) {
    CLayer& layer = image.AddLayer(MakeLayer(image.GetBounds(), kRed), position);
    layer.SetName({NanoTrellis::UnicodeString(name)});
    return layer;
  }
  CLayer& AddDivider(SectionDividerLayer::Kind kind) {
    return image.AddLayer(std::make_unique<SectionDividerLayer>(kind, image.GetColorSpace()));
  }
  std::string Names() {
    std::string names;
    for (const CLayer* layer : image.GetLayerStack()) names += layer->GetName().text.UTF8();
    return names;
  }

  CImage image{20, 10};
};

TEST_F(ImageTest, KeepsItsStackInOrder) {
  CLayer& a = Add("a");
  Add("b");
  Add("c", 0);
  Add("d", 99);
  EXPECT_EQ(Names(), "cabd");
  EXPECT_EQ(image.GetLayerPosition(a), 1);
  EXPECT_EQ(image.FindLayerByID(a.GetLayerID()), &a);

  Recorder recorder;
  image.AddListener(&recorder);
  image.RemoveLayer(a);
  EXPECT_THAT(recorder.Take(), ElementsAre(kImageChangedMessage, kFrameLayersChangedMessage, kLayerRemovedMessage,
                                           kLayerListChangedMessage));
  EXPECT_EQ(Names(), "cbd");
  image.RemoveLayer(image.GetLayer(0));
  image.RemoveLayer(image.GetLayer(0));
  EXPECT_THROW(image.RemoveLayer(image.GetLayer(0)), NanoTrellis::OperationFailedException);
  EXPECT_THROW(image.GetLayer(1), NanoTrellis::OperationFailedException);
}

TEST_F(ImageTest, AnEmptyLayerGivesItsPlaceAway) {
  const LayerID id = image.AddLayer(MakeLayer(image.GetBounds(), kNothing)).GetLayerID();
  CLayer& added = image.AddLayer(MakeLayer({0, 0, 5, 5}, kRed), CImage::kOnTop, {.replace_empty_below = true});
  EXPECT_EQ(image.GetLayerCount(), 1);
  EXPECT_EQ(added.GetLayerID(), id);
}

TEST_F(ImageTest, CopiesAreIndependent) {
  Add("a");
  CImage copy(image);
  static_cast<PixelLayer&>(copy.GetLayer(0)).SetPixels(MakePixels({0, 0, 3, 3}, kGreen));
  EXPECT_EQ(image.GetLayer(0).GetBounds(), image.GetBounds());

  Add("b");
  Recorder recorder;
  image.AddListener(&recorder);
  image = copy;
  EXPECT_EQ(Names(), "a");
  EXPECT_EQ(image.GetLayer(0).GetImage(), &image);
  EXPECT_THAT(recorder.Take(), testing::IsSupersetOf({kImageChangedMessage, kLayerListChangedMessage,
                                                      kLayerIDsChangedMessage, kImageAssignedMessage}));
  image = image;
  EXPECT_THAT(recorder.Take(), IsEmpty());
}

TEST_F(ImageTest, DefersReports) {
  CLayer& a = Add("a");
  CLayer& b = Add("b");
  Recorder recorder;
  image.AddListener(&recorder);
  {
    const StInvalDefer outer(image);
    const StInvalDefer inner(image);
    a.SetOpacity(9);
    a.SetOrigin({1, 1});
  }
  {
    const StInvalDefer defer(image);
    a.SetOpacity(8);
    b.SetOpacity(8);
  }
  { const StInvalDefer nothing(image); }
  ASSERT_EQ(recorder.changes.size(), 2u);
  EXPECT_EQ(recorder.changes[0].layer, a.GetLayerID());
  EXPECT_EQ(recorder.changes[0].reason, ChangeReason::kWholeLayer);
  EXPECT_EQ(recorder.changes[0].rect, (GRect{0, 0, 21, 11}));
  EXPECT_EQ(recorder.changes[1].layer, kNoLayer);
  EXPECT_EQ(recorder.changes[1].reason, ChangeReason::kOpacity);
}

TEST_F(ImageTest, NamesLayers) {
  const auto next = [&](const char* copied = nullptr) {
    const LayerName name{NanoTrellis::UnicodeString(copied ? copied : "")};
    return MakeUniqueLayerName(image, copied ? &name : nullptr).text.UTF8();
  };
  EXPECT_EQ(next(), "Layer 1");
  Add("Layer 1");
  EXPECT_EQ(next("Layer 1"), "Layer 1 copy");
  Add("Layer 3");
  Add("Layer 99999999999999999999");
  EXPECT_EQ(next(), "Layer 4");
  Add("Layer 1 copy");
  EXPECT_EQ(next("Layer 1"), "Layer 1 copy 2");
  Add("Layer 1 copy 2");
  EXPECT_EQ(next("Layer 1 copy 2"), "Layer 1 copy 3");
  Add("Background");
  EXPECT_EQ(next("Background"), "Background 2");
}

TEST_F(ImageTest, FindsGroups) {
  using Kind = SectionDividerLayer::Kind;
  AddDivider(Kind::kGroupEnd);
  CLayer& outer_layer = Add("a");
  AddDivider(Kind::kGroupEnd);
  CLayer& inner_layer = Add("b");
  const auto& inner = static_cast<SectionDividerLayer&>(AddDivider(Kind::kOpenFolder));
  auto& outer = static_cast<SectionDividerLayer&>(AddDivider(Kind::kClosedFolder));
  EXPECT_FALSE(image.CanDeleteLayer(outer));
  CLayer& free_layer = Add("c");

  EXPECT_EQ(GetParentSection(inner_layer), &inner);
  EXPECT_EQ(GetParentSection(inner), &outer);
  EXPECT_EQ(GetParentSection(outer_layer), &outer);
  EXPECT_EQ(GetParentSection(free_layer), nullptr);
  EXPECT_EQ(GetGroupBottom(outer), 0);
  EXPECT_EQ(GetGroupBottom(inner), 2);
  outer.SetVisible(false);
  EXPECT_FALSE(IsEffectivelyVisible(inner_layer));
  EXPECT_TRUE(image.CanDeleteLayer(outer));
}

TEST_F(ImageTest, KeepsClippingGroupsWhole) {
  CLayer& base = Add("a");
  CLayer& top = Add("b");
  top.SetClipped(true);
  EXPECT_TRUE(IsClippingGroupBase(base));
  EXPECT_TRUE(Add("c", 1).IsClipped());
  base.SetVisible(false);
  EXPECT_FALSE(IsEffectivelyVisible(top));
  image.AddLayer(std::make_unique<SectionDividerLayer>(SectionDividerLayer::Kind::kGroupEnd, image.GetColorSpace()), 2);
  EXPECT_FALSE(top.IsClipped());
}

TEST_F(ImageTest, KeepsExtraChannels) {
  image.AddChannel(Channel(image.GetBounds(), 1), {NanoTrellis::UnicodeString("x"), 7, {}});
  image.AddChannel(Channel(image.GetBounds(), 2), {NanoTrellis::UnicodeString("x"), 8, {}});
  EXPECT_EQ(image.FindChannelByID(7), 0);
  EXPECT_EQ(image.FindChannelByID(9), -1);
  EXPECT_THROW(image.GetChannel(2), NanoTrellis::AssertionFailedException);
}

}  // namespace
