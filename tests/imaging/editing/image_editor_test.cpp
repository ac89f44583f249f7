#include "imaging/editing/image_editor.h"

#include <gmock/gmock.h>

#include "foundation/exceptions.h"
#include "imaging/core/animation/animation.h"
#include "imaging/core/register_core.h"
#include "imaging/editing/image_geometry.h"
#include "imaging/editing/layer_editor.h"
#include "imaging/editing/register_editing.h"
#include "imaging/editing/selection_outline.h"
#include "imaging/pixels/tiles/channel_buffer.h"
#include "tests/imaging/layer_stacks.h"
#include "tests/imaging/sample_paths.h"

using namespace Tamarind;
using testing::Contains;
using testing::ElementsAre;
using testing::Not;

namespace {

class ImageEditorTest : public testing::Test {
 protected:
  static void SetUpTestSuite() {
    RegisterImagingCore();
    RegisterEditing();
  }

  LayerID ID(int32_t position) const { return image.GetLayerIDAt(position); }
  std::string Selected() const {
    std::string names;
    for (const LayerID id : editor.GetSelectedLayers()) names += image.GetLayerByID(id).GetName().text.UTF8();
    return names;
  }
  // The top row of the selection in tenths, with '#' for full.
  std::string Row() const {
    std::string row;
    for (int32_t x = 0; x < 8; ++x) {
      const uint8_t value = editor.GetSelectionPixel({x, 0});
      row += value == 255 ? '#' : char('0' + value / 26);
    }
    return row;
  }

  CImage image{8, 8};
  ImageEditor& editor = GetImageEditor(image);
};

TEST_F(ImageEditorTest, SaysWhenTheSelectedLayersChange) {
  AddStack(image, "a(b)c");
  ImageRecorder recorder(image);
  const struct {
    std::function<void()> change;
    const char* selected;
    int messages;
  } steps[] = {
      {[&] { editor.SelectOnlyLayerAt(0); }, "a", 1},
      {[&] { editor.SelectLayer(ID(0)); }, "a", 0},
      {[&] { editor.SelectLayer(ID(1)); }, "a", 0},
      {[&] { editor.SelectLayer(ID(4)); }, "ac", 1},
      {[&] { image.DeleteLayerByID(ID(4)); }, "a", 1},
      {[&] { editor.SelectOnlyEnclosingGroup(image.GetLayer(2)); }, ")", 1},
      {[&] { editor.DeselectAllLayers(); }, "", 1},
      {[&] { editor.DeselectAllLayers(); }, "", 0},
  };
  for (const auto& step : steps) {
    step.change();
    EXPECT_EQ(Selected(), step.selected);
    EXPECT_EQ(std::ranges::count(recorder.Take(), GetLayerSelectionChangedMessage()), step.messages) << step.selected;
  }
  EXPECT_THROW(editor.GetSoleSelectedLayer(), NanoTrellis::AssertionFailedException);
}

TEST_F(ImageEditorTest, ALayerSelectedAloneCoversTheCanvas) {
  const CLayer& layer = image.AddLayer(MakeLayer({2, 2, 4, 10}, kRed));
  AddStack(image, "b");
  editor.SelectOnlyLayerAt(0);
  EXPECT_EQ(layer.GetBounds(), (GRect{0, 0, 8, 10}));
  editor.SelectLayer(ID(1));
  EXPECT_EQ(layer.GetBounds(), (GRect{2, 2, 4, 10}));
}

TEST_F(ImageEditorTest, ALayerSelectedAloneIsPaintedAllOver) {
  const LayerID id = image.AddLayer(MakeLayer({2, 2, 4, 4}, kRed)).GetLayerID();
  editor.SelectOnlyLayer(id);
  const auto is_painted_all_over = [&] {
    CImage painted(image);
    const GRect all = painted.GetBounds();
    GetLayerEditor(painted.GetLayerByID(id))
        .Fill(all, Channel(all, 255), Color(0, 0, 255), BlendMode::kNormal, 255, false);
    return painted.GetComposite().IsOpaque();
  };
  const CImage before(image);
  image = before;  // as an undo does
  GetAnimation(image).InsertNewFrame();
  NudgeLayer(image, id, NudgeDirection::kRight, 3);
  EXPECT_TRUE(is_painted_all_over());
  GetAnimation(image).SetCurrentFrame(0);
  EXPECT_TRUE(is_painted_all_over());
}

TEST_F(ImageEditorTest, SomeLayerMustRemain) {
  AddStack(image, "a((b))()");
  EXPECT_FALSE(editor.CanDeleteSelectedLayers());
  editor.SetSelectedLayers({ID(5), ID(7)});
  EXPECT_TRUE(editor.CanDeleteSelectedLayers());
  EXPECT_EQ(editor.GetSelectedGroupDepth(), 2);
  editor.SelectLayer(ID(0));
  EXPECT_FALSE(editor.CanDeleteSelectedLayers());
  editor.DeselectLayer(ID(0));
  image.GetLayer(3).SetLocks({.all = true});
  EXPECT_FALSE(editor.CanDeleteSelectedLayers());
}

TEST_F(ImageEditorTest, ItsStateGoesAlongWithTheImage) {
  AddStack(image, "ab");
  editor.FillSelectionRect({0, 0, 2, 2}, 255);
  CImage copy(image);
  ImageRecorder recorder(image);
  image = copy;
  EXPECT_THAT(recorder.Take(), Not(Contains(kSelectionReplacedMessage)));

  GetImageEditor(copy).SelectOnlyLayerAt(1);
  GetImageEditor(copy).OffsetSelection({3, 0});
  EXPECT_EQ(Row(), "##000000");
  image = copy;
  EXPECT_EQ(Row(), "000##000");
  EXPECT_EQ(Selected(), "b");
  EXPECT_THAT(recorder.Take(), testing::IsSupersetOf({GetLayerSelectionChangedMessage(), kSelectionReplacedMessage}));
}

TEST_F(ImageEditorTest, ASavedSelectionComesBackAndIsUniformUntilItIsChanged) {
  EXPECT_FALSE(editor.IsSelectionUniformAbove(0));
  image.AddChannel(Channel({0, 0, 8, 8}, 130), {});
  editor.SelectFromExtraChannel(0);
  EXPECT_EQ(Row(), "55555555");
  EXPECT_TRUE(editor.IsSelectionUniformAbove(129));
  EXPECT_FALSE(editor.IsSelectionUniformAbove(130));
  editor.FillSelectionRect({0, 0, 2, 2}, 255);
  EXPECT_FALSE(editor.IsSelectionUniformAbove(129));
  EXPECT_FALSE(editor.IsSelectionUniformAbove(254));
  editor.SelectAll();
  EXPECT_TRUE(editor.IsSelectionUniformAbove(254));
}

TEST_F(ImageEditorTest, CombinesSelections) {
  using enum ChannelCombineMode;
  const Channel other({2, 0, 6, 8}, 130);
  CLayer& layer = image.AddLayer(MakeLayer({1, 0, 3, 8}, {0, 0, 0, 60}));
  layer.SetLayerMask(Channel({0, 0, 8, 8}, 110));
  layer.SetLayerMaskOffset({5, 0});
  AddStack(image, "()");
  image.GetLayer(2).SetVectorMask(MakeRectPath({6, 0, 7, 8}));
  const uint8_t pixels[] = {30, 0, 60};
  const struct {
    std::function<void()> change;
    const char* row;
    GRect full;
  } cases[] = {
      {[&] { editor.SetSelection(other, kReplace); }, "00555500", {}},
      {[&] { editor.SetSelection(other, kAdd); }, "####5500", {0, 0, 4, 8}},
      {[&] { editor.SetSelection(other, kSubtract); }, "##440000", {0, 0, 2, 8}},
      {[&] { editor.SetSelection(other, kIntersect); }, "00550000", {}},
      {[&] { editor.InvertSelection(); }, "0000####", {4, 0, 8, 8}},
      {[&] {
         editor.OffsetSelection({6, 0});
       },
       "000000##",
       {6, 0, 10, 8}},
      {[&] {
         editor.FillSelectionRect({3, 0, 99, 1}, 80);
       },
       "###33333",
       {0, 0, 4, 8}},
      {[&] {
         editor.WriteSelectionPixels({0, 0, 2, 1}, pixels, 3, 2);
       },
       "12##0000",
       {0, 0, 4, 8}},
      {[&] { editor.SelectLayerTransparency(ID(0), kReplace); }, "02200000", {}},
      {[&] { editor.SelectLayerTransparency(ID(2), kAdd); }, "####00#0", {0, 0, 7, 8}},
      {[&] { editor.SelectLayerMask(ID(0), kReplace); }, "00000444", {}},
      {[&] { editor.DeselectAll(); }, "00000000", {}},
  };
  ImageRecorder recorder(image);
  for (const auto& test : cases) {
    editor.ForgetSelection();
    editor.FillSelectionRect({0, 0, 4, 8}, 255);
    recorder.Take();
    test.change();
    EXPECT_EQ(Row(), test.row);
    EXPECT_EQ(editor.GetSelectionBounds(254), test.full) << test.row;
    EXPECT_EQ(editor.GetSelectionBounds(0), editor.GetSelection().GetNonZeroBounds()) << test.row;
    EXPECT_EQ(recorder.Take().size(), 1u) << test.row;
    editor.Reselect();
    EXPECT_EQ(Row(), "####0000") << test.row;
  }
  EXPECT_FALSE(editor.CanReselect());
  EXPECT_THROW(editor.SelectLayerMask(ID(2), kReplace), NanoTrellis::OperationFailedException);
}

TEST_F(ImageEditorTest, CopiesThroughTheSelection) {
  CLayer& layer = image.AddLayer(MakeLayer({0, 0, 4, 8}, {0, 0, 255, 200}));
  EXPECT_FALSE(editor.CopySelectedLayerPixels(ID(0)));
  editor.FillSelectionRect({2, 1, 6, 3}, 128);

  const ImageTileArray pixels = editor.CopySelectedLayerPixels(ID(0)).value();
  EXPECT_EQ(pixels, MakePixels({2, 1, 4, 3}, {0, 0, 255, 128}));
  const ImageTileArray merged = editor.CopyMergedSelection(0).value();
  EXPECT_EQ(merged.GetBounds(), (GRect{2, 1, 6, 3}));
  EXPECT_EQ(PixelAt(merged, {3, 2}), (Pixel{0, 0, 255, 100}));
  layer.CreateLayerMask(9);
  EXPECT_EQ(editor.CopySelectedLayerMask(ID(0)).value(), MakePixels({0, 0, 4, 2}, {9, 9, 9, 128}));

  EXPECT_FALSE(editor.CanEditSelection(true));
  editor.SelectOnlyLayerAt(0);
  EXPECT_TRUE(editor.CanEditSelection(true));
}

TEST_F(ImageEditorTest, ScaledRegionsMatchScaledMasks) {
  editor.FillSelectionRect({0, 0, 8, 8}, 200);
  editor.FillSelectionRect({1, 2, 3, 7}, 0);
  editor.FillSelectionRect({4, 3, 5, 4}, 100);
  for (const double scale : {1.0, 0.5, 0.7, 1.1, 3.0}) {
    const GRect scaled = GRect::FromSize(int32_t(8 * scale), int32_t(8 * scale));
    const Channel mask =
        MakeChannel(scaled, [&](ChannelBuffer& buffer) { FillScaledSelectionMask(editor, buffer, scale); });
    EXPECT_EQ(GetScaledSelectionRegion(editor, 127, scale), MakeRegionAboveLevel(mask, scaled, 127)) << scale;
  }
  EXPECT_EQ(GetRegionAbove127(editor, {6, 0, 12, 2}), GRegion({6, 0, 12, 2}));
}

TEST_F(ImageEditorTest, ClearsTheBitsOfTheOutline) {
  editor.FillSelectionRect({0, 1, 3, 3}, 128);
  std::array<uint8_t, 6> bits{};
  FillSelectionEdgeMask(editor, {-1, 1, 7, 7}, 2, 1, bits.data());
  EXPECT_THAT(bits, ElementsAre(0xFF, 0x81, 0xBD, 0xBD, 0x81, 0xFF));
}

}  // namespace
