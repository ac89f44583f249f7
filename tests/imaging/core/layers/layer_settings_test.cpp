#include "imaging/core/layers/layer_settings.h"

#include <gtest/gtest.h>

#include "foundation/streams/read_stream.h"
#include "foundation/text/four_char_code.h"
#include "imaging/core/layers/blend_mode_keys.h"
#include "imaging/core/layers/layer_locks.h"

namespace {

TEST(CLayerSettings, SharesWhatIsEqual) {
  const CLayerSettings untouched;
  CLayerSettings settings;
  settings.SetOpacity(255);
  EXPECT_TRUE(settings.SharesBodyWith(untouched));
  settings.SetVisible(false);
  EXPECT_TRUE(settings.SharesBodyWith(CLayerSettings(false)));
  settings.SetVisible(true);
  EXPECT_TRUE(settings.SharesBodyWith(untouched));

  settings.SetOpacity(10);
  EXPECT_EQ(untouched.GetOpacity(), 255);
  settings.SetOpacity(255);
  EXPECT_EQ(settings, untouched);  // though in a body of its own
}

TEST(CLayerSettings, ComparesWhatCanBeSeen) {
  CLayerSettings moved;
  moved.OffsetOrigins({3, -2});
  EXPECT_EQ(moved.FXReferencePoint(), (EffectsPoint{3, -2}));
  EXPECT_TRUE(moved.AppearanceEqual(CLayerSettings()));
  EXPECT_FALSE(moved.RenderEquivalent(CLayerSettings(), false));

  CLayerSettings other;
  for (CLayerSettings* settings : {&moved, &other}) settings->SetOpacity(0);
  EXPECT_TRUE(moved.RenderEquivalent(other, false));
  EXPECT_FALSE(moved.RenderEquivalent(CLayerSettings(false), false));
}

TEST(BlendRanges, WeighBrightnesses) {
  const struct {
    BlendRange range;
    std::vector<std::pair<int, int>> weights;
  } kCases[] = {
      {{}, {{0, 255}, {255, 255}}},
      {{0, 50, 255, 255}, {{0, 5}, {49, 250}, {50, 255}}},
      {{0, 0, 200, 255}, {{200, 255}, {201, 250}, {255, 4}}},
      {{100, 100, 50, 50}, {{50, 255}, {51, 0}, {99, 0}, {100, 255}}},
  };
  for (const auto& [range, weights] : kCases)
    for (const auto& [value, weight] : weights) EXPECT_EQ(range.MakeWeights()[size_t(value)], weight) << value;
}

TEST(BlendRanges, ReadShortAndLongBlocks) {
  std::vector<uint8_t> bytes = {0, 0, 0, 6, 1, 2, 3, 4, 5, 6, 77};
  SReadStream stream(bytes, std::endian::big);
  BlendRanges ranges;
  ranges.Read(stream);
  EXPECT_EQ(ranges[0].layer, (BlendRange{1, 2, 3, 4}));
  EXPECT_EQ(ranges[0].underlying, BlendRange());
  EXPECT_EQ(stream.ReadByte(), 77);

  bytes.assign(4 + 44 + 1, 9);
  std::copy_n("\0\0\0\x2C", 4, bytes.begin());
  SReadStream longer(bytes, std::endian::big);
  ranges.Read(longer);
  EXPECT_EQ(ranges[4].underlying, (BlendRange{9, 9, 9, 9}));
  EXPECT_EQ(longer.GetRemaining(), 1u);
}

TEST(BlendModeKeys, SurviveBeingStored) {
  for (BlendMode mode : {BlendMode::kNormal, BlendMode::kExclusion, BlendMode::kPassThrough, BlendMode::kHardMix})
    EXPECT_EQ(KeyToBlendMode(BlendModeToKey(mode)), mode);
  const uint32_t signature = BlendModeToKey(BlendMode::kNormal).signature;
  EXPECT_EQ(KeyToBlendMode({signature, FourCC("tint")}), BlendMode::kLinearDodge);
  EXPECT_EQ(KeyToBlendMode({signature, FourCC("Mul ")}), BlendMode::kNormal);
  EXPECT_EQ(KeyToBlendMode({0, FourCC("mul ")}), BlendMode::kNormal);
}

TEST(LayerLocks, FollowTheLockWord) {
  for (uint32_t flags : {0u, 1u, 2u, 4u, 6u, 0x80000000u}) EXPECT_EQ(LayerLocks::FromFlags(flags).ToFlags(), flags);
  const LayerLocks pixels = LayerLocks::FromFlags(2);
  EXPECT_TRUE(pixels.Lock(LayerLocks::Kind::kTransparency));
  EXPECT_FALSE(pixels.Lock(LayerLocks::Kind::kPosition));
  EXPECT_TRUE(LayerLocks::FromFlags(0x80000001).Lock(LayerLocks::Kind::kPosition));
}

}  // namespace
