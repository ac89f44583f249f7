#include "optimise/targets/sources/zone_channel.h"

#include <gtest/gtest.h>

#include "foundation/exceptions.h"
#include "imaging/core/image/image.h"
#include "optimise/targets/sources/emphasis_channel.h"

using Tamarind::Channel;

namespace {

constexpr GRect kText{4, 4, 6, 5};

class TextMaker : public CMakeCBOChannelFromDocContent {
  std::optional<Channel> MakeChannel(const CImage& image, bool emphasize_text, bool) const override {
    if (!emphasize_text) return {};
    Channel channel(image.GetBounds());
    channel.FillRect(kText, 200);
    return channel;
  }
};

TEST(ZoneChannel, TextsAreDitheredLessAndKeepMoreQuality) {
  SetDocContentChannelMaker(std::make_shared<TextMaker>());
  CImage image(20, 10);
  EXPECT_FALSE(MakeZoneChannel({}, Zone::kDither, image));
  EXPECT_FALSE(MakeZoneChannel({.emphasize_vectors = true}, Zone::kQuality, image)) << "there are none";

  const ZonedInfo texts{.emphasize_text = true};
  const Channel dither = *MakeZoneChannel(texts, Zone::kDither, image);
  EXPECT_EQ(dither.GetPixel({3, 3}), 55);  // a pixel around the text too
  EXPECT_EQ(dither.GetPixel({2, 3}), 255);
  const Channel unspread = *MakeZoneChannel(texts, Zone::kDither, image, 0);
  EXPECT_EQ(unspread.GetPixel({3, 3}), 255);
  EXPECT_EQ(unspread.GetPixel({4, 4}), 55);

  image.AddChannel(Channel(image.GetBounds(), 100), {{}, 7, {}});
  const ZonedInfo both{.channel_id = 7, .emphasize_text = true};
  const Channel loss = *MakeZoneChannel(both, Zone::kLossiness, image);
  EXPECT_EQ(loss.GetPixel({4, 4}), 255);
  EXPECT_EQ(loss.GetPixel({3, 3}), 100);
  EXPECT_THROW(MakeZoneChannel({.channel_id = 8}, Zone::kQuality, image), NanoTrellis::OperationFailedException);
  SetDocContentChannelMaker(nullptr);
}

}  // namespace
