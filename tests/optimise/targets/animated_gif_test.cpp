#include <cmath>
#include <random>

#include "framework/core/properties/property_scope.h"
#include "tests/formats/decoded_picture.h"
#include "tests/optimise/targets/target_fixture.h"

using Tamarind::ImageTileArray;

namespace {

using Picture = std::vector<NativeQuad>;

class AnimatedGif : public TargetTest {
 protected:
  static constexpr GRect kBounds = GRect::FromSize(kWidth, kHeight);

  struct Film : Tamarind::FrameRenderer {
    ImageTileArray RenderFrame(int32_t frame, FrameSetID, LProgressScope*) override { return frames[size_t(frame)]; }
    std::vector<ImageTileArray> frames;
  };

  void ShowFilm(const std::vector<Picture>& frames, const std::vector<FrameDisposal>& disposals) {
    ShowPixels(MakePixels(kBounds, kNothing));
    const auto film = std::make_shared<Film>();
    Tamarind::Animation& animation = document.GetAnimation();
    for (size_t i = 0; i < frames.size(); ++i) {
      film->frames.push_back(MakePixels(kBounds, kNothing));
      film->frames.back().WriteInterleaved(kBounds, frames[i].data(), kWidth * 4);
      if (i > 0) animation.InsertNewFrame();
      animation.SetFrameDisposal(int32_t(i), disposals[i]);
    }
    animation.SetFrameRenderer(film);
    manager.ClearCaches();
  }
};

// Rectangles of a few colours, and nothing between them.
Picture MakeShapes(std::mt19937& random, int32_t width, int32_t height) {
  constexpr NativeQuad kColors[] = {{}, {0, 0, 255, 255}, {0, 255, 0, 255}, {255, 0, 0, 255}};
  Picture picture(size_t(width) * size_t(height));
  for (int i = 0; i < 4; ++i) {
    const NativeQuad color = kColors[random() % std::size(kColors)];
    const int32_t left = int32_t(random() % uint32_t(width)), top = int32_t(random() % uint32_t(height));
    for (int32_t y = top; y < std::min(top + 15, height); ++y)
      for (int32_t x = left; x < std::min(left + 20, width); ++x) picture[size_t(y * width + x)] = color;
  }
  return picture;
}

// What a viewer shows of frames that stay, go, or go when the next one is transparent where they aren't.
std::vector<Picture> Play(const std::vector<Picture>& frames, const std::vector<FrameDisposal>& disposals) {
  std::vector<Picture> shown;
  Picture canvas(frames[0].size());
  for (size_t i = 0; i < frames.size(); ++i) {
    bool uncovers = false;
    for (size_t at = 0; at < canvas.size(); ++at) {
      if (frames[i][at].alpha == 0) continue;
      canvas[at] = frames[i][at];
      uncovers |= i + 1 < frames.size() && frames[i + 1][at].alpha == 0;
    }
    shown.push_back(canvas);
    if (disposals[i] == FrameDisposal::kRestoreBackground || (disposals[i] == FrameDisposal::kAutomatic && uncovers))
      canvas.assign(canvas.size(), {});
  }
  return shown;
}

TEST_F(AnimatedGif, ShowsEachFrameWhateverWasTakenAway) {
  std::mt19937 random(1);
  for (int run = 0; run < 60; ++run) {
    std::vector<Picture> frames;
    std::vector<FrameDisposal> disposals;
    for (int i = 0; i < 6; ++i) {
      frames.push_back(MakeShapes(random, kWidth, kHeight));
      disposals.push_back(FrameDisposal(random() % 3));
    }
    ShowFilm(frames, disposals);
    const std::vector<Picture> expected = Play(frames, disposals);
    for (int lossy : {0, 1}) {
      TargetSettings settings = MakeDefaultSettings(FileFormat::kGIF);
      settings.lossy = lossy;
      Use(settings);
      const DecodedGif gif = DecodeGif(WriteFile(kBounds));
      ASSERT_EQ(gif.frames.size(), frames.size());
      for (size_t i = 0; i < frames.size(); ++i)
        ASSERT_EQ(gif.frames[i].pixels, expected[i]) << "run " << run << ", lossy " << lossy << ", frame " << i;
    }
  }
}

TEST_F(AnimatedGif, DrawsWhiteWhereAFrameOfAClearedColorWasTakenAway) {
  constexpr NativeQuad kBlue{255, 0, 0, 255}, kWhite{255, 255, 255, 255};
  const size_t area = size_t(kBounds.Area());
  ShowFilm({Picture(area, kBlue), Picture(area, kWhite)}, std::vector(2, FrameDisposal::kRestoreBackground));
  TargetSettings settings = MakeDefaultSettings(FileFormat::kGIF);
  settings.color_table_control.AddShiftEntry(kBlue, {});
  settings.lossy = 1;
  Use(settings);
  GetTransientProperties().SetInteger("UseRedundantPixelRemovalOptimization", 0);
  EXPECT_EQ(DecodeGif(WriteFile(kBounds)).frames.at(1).pixels, Picture(area, kWhite));
  GetTransientProperties().RemoveValue("UseRedundantPixelRemovalOptimization");
}

// A square that moves over a background.
std::vector<Picture> MakeSprite(const Picture& background, int32_t width) {
  std::vector<Picture> frames;
  for (int32_t i = 0; i < 8; ++i) {
    frames.push_back(background);
    for (int32_t y = 2; y < 12; ++y)
      std::fill_n(frames.back().begin() + y * width + i * 6, 10, NativeQuad{0, 0, 255, 255});
  }
  return frames;
}

TEST_F(AnimatedGif, HoldsOnlyWhatMoves) {
  const std::vector<Picture> sprite = MakeSprite(Picture(size_t(kBounds.Area())), kWidth);
  ShowFilm(sprite, std::vector(sprite.size(), FrameDisposal::kAutomatic));
  for (int lossy : {0, 1}) {
    TargetSettings settings = MakeDefaultSettings(FileFormat::kGIF);
    settings.lossy = lossy;
    Use(settings);
    EXPECT_LT(WriteFile(kBounds).size(), 400u) << lossy;
  }
}

TEST_F(AnimatedGif, IsNoLargerWithFewerColors) {
  Picture sky(size_t(kBounds.Area()));
  for (int32_t at = 0; at < kBounds.Area(); ++at) sky[size_t(at)] = {255, uint8_t(at / kWidth * 6), 40, 255};
  const std::vector<Picture> sprite = MakeSprite(sky, kWidth);
  ShowFilm(sprite, std::vector(sprite.size(), FrameDisposal::kAutomatic));
  double size = HUGE_VAL;
  for (int colors : {256, 32, 16, 8, 4}) {
    TargetSettings settings = MakeDefaultSettings(FileFormat::kGIF);
    settings.num_colors = colors;
    Use(settings);
    const double smaller = double(WriteFile(kBounds).size());
    EXPECT_LT(smaller, 1.1 * size) << colors;
    size = smaller;
  }
}

}  // namespace
