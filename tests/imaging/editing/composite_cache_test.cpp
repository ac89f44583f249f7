/*
 * Checks that a cached composite looks the same as one drawn anew, and that the cache draws no
 * more than it has to. One test mixes layer moves, partial caching and requests of several kinds,
 * and compares the pixels with a fresh drawing. Another puts a counting source behind a cache and
 * compares the number of pixels drawn.
 */
#include "imaging/core/image/composite_cache.h"

#include <gtest/gtest.h>

#include <atomic>
#include <random>

#include "imaging/editing/register_editing.h"
#include "imaging/pixels/tiles/channel_buffer.h"
#include "tests/imaging/sample_layers.h"

using namespace Tamarind;

namespace {

class CompositeCacheTest : public testing::Test {
 protected:
  static void SetUpTestSuite() { RegisterEditing(); }

  // Drawn anew, and cut to the image.
  ImageTileArray Render() const {
    StScratchImageTile tile(image.GetBounds(), image.GetColorSpace(), true);
    image.RenderCompositeTile(tile);
    return ImageTileArray(tile);
  }

  CImage image{300, 200};
  // Reaches past the image on three sides but ends at column 250, so the right part of the image
  // stays transparent.
  CLayer& bottom = image.AddLayer(MakeLayer({-20, -20, 250, 300}, kRed));
  CLayer& top = image.AddLayer(MakeLayer({20, 20, 90, 70}, {0, 0, 255, 100}));
};

TEST_F(CompositeCacheTest, EveryRequestShowsWhatIsDrawnAnew) {
  std::minstd_rand random(1);
  // Both ends are included. The fixed seed lets a failing step be repeated.
  const auto number = [&](int32_t first, int32_t last) {
    return first + int32_t(random() % uint32_t(last - first + 1));
  };
  for (int step = 0; step < 60; ++step) {
    if (step % 3 == 0) top.SetOrigin({number(-50, 250), number(-50, 150)});
    // The rect may lie partly or wholly outside the image.
    const GRect rect = GRect::FromSize(number(1, 200), number(1, 150)).MovedBy({number(-60, 310), number(-60, 210)});
    // Shifted by up to 9 pixels, the cached area often covers only part of what is asked for next.
    if (step % 4 == 0) image.CacheComposite(rect.MovedBy({number(-9, 9), 0}));
    if (step % 11 == 0) image.GetComposite();

    const double scale = std::array{1.0, 0.4, 3.0}[size_t(number(0, 2))];
    const int channel = number(kAlphaChannel, 2);
    const ImageTileArray expected = Render(), area = image.GetCompositeArea(rect);
    const Channel plane = MakeChannel(rect, [&](ChannelBuffer& buffer) { image.CompositeChannel(buffer, channel); });
    StScratchImageTile tile(rect, image.GetColorSpace(), true);
    image.CompositeScaledTile(tile, scale);
    const ImageTileArray scaled(tile);

    ASSERT_EQ(plane, area.GetChannel(channel)) << step;
    for (int32_t y = rect.top; y < rect.bottom; y += 3)
      for (int32_t x = rect.left; x < rect.right; x += 3) {
        ASSERT_EQ(PixelAt(area, {x, y}), PixelAt(expected, {x, y})) << step;
        // Rounds down for negative places too: at scale 3, x = 10 shows pixel 3 and x = -1 shows
        // pixel -1, not 0.
        const GPoint shown{int32_t(std::floor(x / scale)), int32_t(std::floor(y / scale))};
        ASSERT_EQ(PixelAt(scaled, {x, y}), PixelAt(expected, shown)) << step;
      }
  }
  EXPECT_EQ(image.GetFlattenedChannels(true).back(), Render().GetChannel(kAlphaChannel));
  EXPECT_EQ(image.GetFlattenedChannel(2), Render().GetChannel(2));
}

// Counts the pixels that it is asked for.
class CountingSource : public LayerCompositeSource {
 public:
  using LayerCompositeSource::LayerCompositeSource;

  TileWork PrepareTiles(const GRect&) const override {
    return {[this](ImageTile& tile) {
      count_ += tile.GetBounds().Area();
      GetTile(tile);
    }};
  }
  // Reading also sets the count back to 0, so each figure covers only the drawing since the last
  // one.
  int64_t Take() { return count_.exchange(0); }

 private:
  mutable std::atomic<int64_t> count_ = 0;
};

TEST_F(CompositeCacheTest, MakesOnlyWhatIsMissing) {
  CountingSource source(image);
  ImageCompositeCache cache;
  const auto cost = [&] {
    EXPECT_EQ(cache.GetComposite(source), Render());
    return source.Take();
  };
  constexpr int64_t kAll = 300 * 200;
  cache.Fill(source, {-5, 0, 10, 10});
  // The rect is cut to the image, which leaves 10 * 10 pixels.
  EXPECT_EQ(source.Take(), 100);
  EXPECT_EQ(cost(), kAll - 100);
  EXPECT_EQ(cost(), 0);

  // The copy has to stay valid when the original is released below.
  const ImageCompositeCache copy = cache;
  cache.InvalidateRegion(GRegion({0, 0, 5, 5}) | GRegion({200, 100, 205, 105}));
  // Only the two 5 * 5 squares are drawn again, not the area between them.
  EXPECT_EQ(cost(), 50);
  cache.Release();
  EXPECT_EQ(cost(), kAll);
  EXPECT_TRUE(copy.IsValid());
  cache.SetCaching(false);
  EXPECT_EQ(cost(), kAll);
  cache.SetCaching(true);

  for (CLayer* layer : {&bottom, &top}) layer->SetOrigin({7, -3});
  cache.MoveTo({7, -3});
  // The kept pixels move along with the layers, and 293 * 197 of them are still inside the image;
  // only the strips left free are drawn.
  EXPECT_EQ(cost(), kAll - 293 * 197);
}

TEST_F(CompositeCacheTest, KeepsNeitherALayerAloneNor400MB) {
  EXPECT_FALSE(LayerCompositeSource(image, {&top}).CanCache());
  // At 4 bytes a pixel this is exactly 400,000,000 bytes and already too much; one column less is
  // accepted.
  EXPECT_FALSE(LayerCompositeSource(CImage(10000, 10000)).CanCache());
  EXPECT_TRUE(LayerCompositeSource(CImage(9999, 10000)).CanCache());
}

}  // namespace
