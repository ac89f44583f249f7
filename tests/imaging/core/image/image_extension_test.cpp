/*
 * Registers an image extension and checks where an image calls it: when reading layer tiles,
 * transparency and masks, and when the current image changes. The Veil leaves 100 in tiles but 128
 * in channel buffers, so a result tells which of the two paths produced it. Its fail hook makes
 * the channel path or the commit throw.
 */
#include "imaging/core/image/image_extension.h"

#include <gmock/gmock.h>

#include "foundation/exceptions.h"
#include "imaging/core/image/current_image.h"
#include "imaging/pixels/tiles/channel_buffer.h"
#include "tests/imaging/layer_stacks.h"
#include "tests/imaging/sample_paths.h"

using namespace Tamarind;
using testing::ElementsAre;

namespace {

// Lays half-opaque pixels over every layer, and fails where it is told to.
class Veil : public ImageExtension {
 public:
  // A clone starts with the default hook, so a failure set on one image's veil doesn't follow into
  // copies.
  std::unique_ptr<ImageExtension> Clone(CImage&) const override { return std::make_unique<Veil>(); }
  void Assign(const ImageExtension&) override {}
  void CommitEdits() override { fail(); }
  void AdjustLayerTile(ImageTile& tile, LayerID) const override { tile.FillMask(100); }
  void AdjustLayerChannel(ChannelBuffer& buffer, LayerID, int) const override {
    fail();
    buffer.SetConstant(128);
  }

  std::function<void()> fail = [] {};
};

class ImageExtensionTest : public testing::Test {
 protected:
  ImageExtensionTest() { AddStack(image, "a()"); }
  // The body runs before the members go, so the factory is unregistered while the image still
  // exists.
  ~ImageExtensionTest() override { GetImageExtensions().Unregister(slot); }

  int Transparency(uint8_t threshold = 0) {
    return image.GetLayerTransparency(image.GetLayer(0), image.GetBounds(), threshold).GetPixel({499, 399});
  }

  // The order of these members matters: the image creates its extensions from the factories
  // registered by then, and veil refers into the image.
  size_t slot = GetImageExtensions().Register([](CImage&) { return std::make_unique<Veil>(); });
  CImage image{500, 400};
  Veil& veil = static_cast<Veil&>(*image.GetExtension(slot));
};

TEST_F(ImageExtensionTest, ShowsInTheReadsOfLayersWithPixels) {
  EXPECT_EQ(PixelAt(image.ReadLayerTiles({0, 0, 2, 2}, image.GetLayerIDAt(0)), {1, 1}), (Pixel{255, 0, 0, 100}));
  // Position 2 belongs to the group, which has no pixels for the veil to show on.
  EXPECT_EQ(PixelAt(image.ReadLayerTiles({0, 0, 2, 2}, image.GetLayerIDAt(2)), {1, 1}), kNothing);
  // A value has to exceed the threshold to count: 128 passes 127 but not 128.
  EXPECT_EQ(Transparency(127), 128);
  EXPECT_EQ(Transparency(128), 0);
}

TEST_F(ImageExtensionTest, AChannelThatFailsIsReadFromTilesButACancelPasses) {
  // A failed assertion in the channel path falls back to tiles, hence 100. Cancelling and running
  // out of memory must reach the caller instead.
  veil.fail = NanoTrellis::ThrowAssertionFailed;
  EXPECT_EQ(Transparency(), 100);
  veil.fail = [] { throw CancelException(); };
  EXPECT_THROW(Transparency(), CancelException);
  veil.fail = [] { throw std::bad_alloc(); };
  EXPECT_THROW(Transparency(), std::bad_alloc);
}

TEST_F(ImageExtensionTest, ShowsInTheLayerMaskBeforeThePathCutsIt) {
  CLayer& layer = image.GetLayer(0);
  const auto masks = [&](bool with_vector_mask) {
    std::array<uint8_t, 2> values{200, 200};
    ChannelBuffer buffer({0, 0, 2, 1}, values.data(), 2);
    image.ApplyLayerMasks(buffer, layer, with_vector_mask);
    buffer.Materialize();
    return values;
  };
  layer.SetVectorMask(MakeRectPath({1, 0, 5, 5}));
  EXPECT_THAT(masks(true), ElementsAre(0, 200));
  layer.CreateLayerMask(255);
  // The veil overwrites the buffer with 128 after the layer mask, and the path then clears the
  // first pixel. In the other order that pixel would be 128 too. Without a layer mask the veil
  // isn't asked, as the 200 above shows.
  EXPECT_THAT(masks(true), ElementsAre(0, 128));
  EXPECT_THAT(masks(false), ElementsAre(128, 128));
}

TEST_F(ImageExtensionTest, TheCurrentImageChangesEvenIfItsEditsFail) {
  ImageRecorder recorder;
  AddCurrentImageListener(&recorder);
  SetCurrentImage(&image);
  // Setting the same image again sends no second message.
  SetCurrentImage(&image);
  EXPECT_THAT(recorder.Take(), ElementsAre(kCurrentImageChangedMessage));
  veil.fail = [] { throw CancelException(); };
  {
    CImage other;
    // The commit of the outgoing image throws, but the switch has happened by then. The other
    // image has a veil of its own, which doesn't fail.
    EXPECT_THROW(SetCurrentImage(&other), CancelException);
    EXPECT_EQ(GetCurrentImage(), &other);
  }
  // Destroying the current image leaves none, and that is the second of the two messages below.
  EXPECT_EQ(GetCurrentImage(), nullptr);
  EXPECT_EQ(recorder.Take().size(), 2u);
}

}  // namespace
