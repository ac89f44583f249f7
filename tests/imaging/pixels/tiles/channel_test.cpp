#include "imaging/pixels/tiles/channel.h"

#include <gtest/gtest.h>

#include <map>
#include <random>

#include "imaging/pixels/tiles/channel_buffer.h"
#include "imaging/pixels/tiles/pixel_exceptions.h"

using namespace Tamarind;

namespace {

// The same plane as a plain array: what every operation is measured against.
class PlainPlane {
 public:
  PlainPlane(const GRect& bounds, uint8_t value) : bounds_(bounds), pixels_(size_t(bounds.Area()), value) {}

  const GRect& GetBounds() const { return bounds_; }
  uint8_t& At(int32_t x, int32_t y) {
    return pixels_[size_t(y - bounds_.top) * size_t(bounds_.Width()) + size_t(x - bounds_.left)];
  }
  template <class Visit>
  void ForEach(const GRect& rect, Visit visit) {
    const GRect inside = rect.Intersection(bounds_);
    for (int32_t y = inside.top; y < inside.bottom; ++y) {
      for (int32_t x = inside.left; x < inside.right; ++x) visit(x, y, At(x, y));
    }
  }

 private:
  GRect bounds_;
  std::vector<uint8_t> pixels_;
};

std::vector<uint8_t> Read(const Channel& channel, const GRect& rect, EdgeMode edge = EdgeMode::kFail,
                          uint8_t value = 0) {
  std::vector<uint8_t> pixels(size_t(rect.Area()), 77);
  channel.ReadPixels(rect, pixels.data(), rect.Width(), 1, edge, value);
  return pixels;
}

void ExpectSame(const Channel& channel, PlainPlane& plain) {
  ASSERT_EQ(channel.GetBounds(), plain.GetBounds());
  GRect content, solid;
  plain.ForEach(plain.GetBounds(), [&](int32_t x, int32_t y, uint8_t value) {
    if (value > 0) content.UnionWith({x, y, x + 1, y + 1});
    if (value > 127) solid.UnionWith({x, y, x + 1, y + 1});
  });
  EXPECT_EQ(channel.GetNonZeroBounds(), content);
  EXPECT_EQ(channel.FindBoundsAbove(channel.GetBounds(), 127), solid);
  const std::vector<uint8_t> pixels = Read(channel, channel.GetBounds());
  size_t i = 0;
  bool same = true;
  plain.ForEach(plain.GetBounds(), [&](int32_t, int32_t, uint8_t value) { same &= pixels[i++] == value; });
  EXPECT_TRUE(same);
}

TEST(Channel, BehavesAsAPlainArray) {
  std::mt19937 random(5);
  const auto pick = [&](int low, int high) { return std::uniform_int_distribution(low, high)(random); };
  const auto pick_rect = [&](const GRect& around) {
    const int32_t left = pick(around.left - 20, around.right), top = pick(around.top - 20, around.bottom);
    return GRect{left, top, left + pick(1, 300), top + pick(1, 300)};
  };
  for (int round = 0; round < 40; ++round) {
    const GRect bounds = GRect::FromSize(pick(1, 400), pick(1, 300)).MovedBy({pick(-200, 200), pick(-200, 200)});
    Channel channel(bounds, uint8_t(round % 3 * 100));
    PlainPlane plain(bounds, uint8_t(round % 3 * 100));
    for (int step = 0; step < 8; ++step) {
      const GRect rect = pick_rect(bounds);
      const uint8_t value = uint8_t(pick(0, 2) * 127);
      if (pick(0, 1) == 0) {
        channel.FillRect(rect, value);
        plain.ForEach(rect, [&](int32_t, int32_t, uint8_t& pixel) { pixel = value; });
      } else {
        std::vector<uint8_t> pixels(size_t(rect.Area()), value);
        if (pick(0, 1) == 0) std::generate(pixels.begin(), pixels.end(), [&] { return uint8_t(pick(0, 9)); });
        channel.WritePixels(rect, pixels.data(), rect.Width());
        plain.ForEach(rect, [&](int32_t x, int32_t y, uint8_t& pixel) {
          pixel = pixels[size_t(y - rect.top) * size_t(rect.Width()) + size_t(x - rect.left)];
        });
      }
    }
    ExpectSame(channel, plain);

    // Copies with and without tiles that fall on each other, also onto itself.
    const GRect part = pick_rect(bounds);
    const GPoint offset = round % 2 == 0 ? GPoint{128, -128} : GPoint{pick(-50, 50), pick(-50, 50)};
    Channel target = round % 4 < 2 ? channel : Channel(bounds.MovedBy({3, 5}), 9);
    PlainPlane plain_target = round % 4 < 2 ? plain : PlainPlane(bounds.MovedBy({3, 5}), 9);
    target.CopyFrom(channel, part, part.Origin() + offset);
    plain.ForEach(part, [&](int32_t x, int32_t y, uint8_t value) {
      const GPoint to{x + offset.x, y + offset.y};
      if (plain_target.GetBounds().Contains(to)) plain_target.At(to.x, to.y) = value;
    });
    ExpectSame(target, plain_target);
    ExpectSame(channel, plain);  // the source is untouched

    const GRect resized = pick_rect(bounds);
    channel.SetBounds(resized);
    PlainPlane plain_resized(resized, 0);
    plain.ForEach(resized, [&](int32_t x, int32_t y, uint8_t value) { plain_resized.At(x, y) = value; });
    ExpectSame(channel, plain_resized);
  }
}

TEST(Channel, ReadsBeyondItsEdges) {
  Channel channel({0, 0, 3, 3});
  const uint8_t pixels[] = {1, 2, 3, 4, 5, 6, 7, 8, 9};
  channel.WritePixels(channel.GetBounds(), pixels, 3);

  EXPECT_EQ(Read(channel, {-1, -1, 4, 4}, EdgeMode::kRepeat),
            (std::vector<uint8_t>{1, 1, 2, 3, 3, 1, 1, 2, 3, 3, 4, 4, 5, 6, 6, 7, 7, 8, 9, 9, 7, 7, 8, 9, 9}));
  EXPECT_EQ(Read(channel, {4, 1, 6, 4}, EdgeMode::kRepeat), (std::vector<uint8_t>{6, 6, 9, 9, 9, 9}));
  EXPECT_EQ(Read(channel, {-9, -9, -7, -8}, EdgeMode::kRepeat), (std::vector<uint8_t>{1, 1}));
  EXPECT_EQ(Read(channel, {2, 2, 4, 4}, EdgeMode::kDefault, 50), (std::vector<uint8_t>{9, 50, 50, 50}));
  EXPECT_EQ(Read(channel, {2, 2, 4, 4}, EdgeMode::kLeave), (std::vector<uint8_t>{9, 77, 77, 77}));
  EXPECT_THROW(Read(channel, {2, 2, 4, 4}), OutOfImageBounds);
  EXPECT_THROW(Read(Channel(), {0, 0, 1, 1}, EdgeMode::kRepeat), OutOfImageBounds);
}

TEST(Channel, CopiesShareUntilWritten) {
  Channel original({0, 0, 300, 200}, 7);
  original.SetPixel({5, 5}, 1);
  Channel copy = original;
  copy.SetPixel({299, 199}, 2);
  EXPECT_EQ(original.GetPixel({299, 199}), 7);
  EXPECT_EQ(copy.GetPixel({5, 5}), 1);
  EXPECT_FALSE(copy == original);
  copy.SetPixel({299, 199}, 7);
  EXPECT_TRUE(copy == original);

  copy.SetOrigin({1000, 1000});
  EXPECT_EQ(copy.GetPixel({1005, 1005}), 1);
}

TEST(Channel, KnowsWhereItHasOneValue) {
  Channel channel({10, 10, 310, 210}, 255);
  EXPECT_TRUE(channel.IsAllFull(channel.GetBounds()));
  channel.SetPixel({20, 20}, 0);
  EXPECT_EQ(channel.FindUniformValue(channel.GetBounds()), std::nullopt);
  EXPECT_TRUE(channel.IsAllFull({21, 10, 310, 210}));  // the rest still is
  EXPECT_EQ(channel.GetKnownValue({21, 21, 30, 30}), std::nullopt);
  EXPECT_EQ(channel.FindBoundsNotEqual(channel.GetBounds(), 255), (GRect{20, 20, 21, 21}));
  EXPECT_TRUE(channel.IsAllZero({0, 0, 5, 5}));

  // Written pixel by pixel or as a block: whole tiles of one value are recognised.
  const std::vector<uint8_t> zeros(300 * 200);
  channel.WritePixels(channel.GetBounds(), zeros.data(), 300);
  EXPECT_EQ(channel.GetKnownValue(channel.GetBounds()), 0);
}

TEST(Channel, ComparesUnderAMask) {
  Channel a({0, 0, 200, 200}, 1), b({0, 0, 200, 200}, 1), mask({0, 0, 200, 200}, 255);
  b.SetPixel({150, 150}, 9);
  EXPECT_FALSE(a.Equals(b, a.GetBounds(), &mask));
  mask.SetPixel({150, 150}, 0);
  EXPECT_TRUE(a.Equals(b, a.GetBounds(), &mask));
  b.SetOrigin({1, 0});
  EXPECT_FALSE(a.Equals(b, a.GetBounds()));  // doesn't cover it
  EXPECT_TRUE(a.Equals(b, {1, 0, 151, 200}));
  EXPECT_FALSE(a.Equals(b, {1, 0, 152, 200}));
}

TEST(Channel, WalksItsTiles) {
  Channel channel({0, 0, 300, 200}, 3);
  std::vector<GRect> pieces;
  channel.VisitTiles(channel.GetBounds(), [&](const GRect& piece, const uint8_t* pixels, ptrdiff_t row_bytes) {
    EXPECT_EQ(pixels[(piece.Height() - 1) * row_bytes + piece.Width() - 1], 3);
    pieces.push_back(piece);
    return true;
  });
  EXPECT_EQ(pieces, (std::vector<GRect>{{0, 0, 128, 128},
                                        {128, 0, 256, 128},
                                        {256, 0, 300, 128},
                                        {0, 128, 128, 200},
                                        {128, 128, 256, 200},
                                        {256, 128, 300, 200}}));

  int calls = 0;
  const Channel before = channel;
  channel.ProcessTiles({130, 130, 299, 199}, [&](const GRect&, uint8_t* pixels, ptrdiff_t) {
    pixels[0] = 8;
    return ++calls < 1;
  });
  EXPECT_EQ(calls, 1);
  EXPECT_EQ(channel.GetPixel({130, 130}), 8);
  EXPECT_EQ(before.GetPixel({130, 130}), 3);
}

TEST(ChannelBuffer, NotesFillsAndScales) {
  std::vector<uint8_t> memory = {100, 200, 255, 0};
  ChannelBuffer buffer({0, 0, 4, 1}, memory.data(), 4);
  EXPECT_TRUE(buffer.MultiplyConstant(128));
  EXPECT_EQ(memory[0], 100);
  buffer.Materialize();
  EXPECT_EQ(memory, (std::vector<uint8_t>{50, 100, 128, 0}));

  std::vector<uint8_t> mask_memory = {255, 128, 0, 255};
  ChannelBuffer mask({0, 0, 4, 1}, mask_memory.data(), 4);
  mask.MultiplyConstant(128);
  EXPECT_TRUE(buffer.Multiply(mask));
  buffer.Materialize();
  EXPECT_EQ(memory, (std::vector<uint8_t>{25, 25, 0, 0}));

  buffer.SetConstant(200);
  EXPECT_TRUE(buffer.IsAllValue(200));
  ChannelBuffer part = buffer.GetPartForWriting({1, 0, 3, 1});
  EXPECT_TRUE(part.IsConstant(200));
  EXPECT_EQ(memory, (std::vector<uint8_t>{200, 200, 200, 200}));
  EXPECT_FALSE(buffer.IsConstant());
  EXPECT_FALSE(buffer.MultiplyConstant(0));
  EXPECT_TRUE(buffer.IsConstant(0));
}

TEST(ChannelBuffer, CutsLargeRectangles) {
  const std::map<std::pair<int, int>, GRect> cases = {
      {{300, 500}, {0, 0, 300, 491}}, {{383, 383}, {0, 0, 383, 383}}, {{1000, 200}, {0, 0, 384, 384}}};
  for (const auto& [size, chunk] : cases) EXPECT_EQ(GetChunkRect(GRect::FromSize(size.first, size.second)), chunk);
}

}  // namespace
