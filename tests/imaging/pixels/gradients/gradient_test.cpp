#include "imaging/pixels/gradients/gradient.h"

#include <gtest/gtest.h>

#include <cmath>

#include "foundation/exceptions.h"
#include "foundation/streams/read_stream.h"
#include "foundation/values/descriptor.h"
#include "imaging/pixels/colors/rgb_color_space.h"
#include "imaging/pixels/gradients/gradient_descriptor.h"
#include "imaging/pixels/gradients/gradient_records.h"
#include "imaging/pixels/gradients/noise_gradient.h"
#include "tests/imaging/record_bytes.h"

namespace Tamarind {
namespace {

using NanoTrellis::AssertionFailedException;
using NanoTrellis::OperationFailedException;

const Color kBlack, kWhite(255, 255, 255), kBlue(0, 0, 255);

Gradient Straight(Gradient::ColorStops stops) {
  Gradient gradient;
  gradient.SetSmoothness(0);
  gradient.SetColorStops(std::move(stops));
  return gradient;
}

Gradient Noise(const GradientNoise& noise) {
  Gradient gradient;
  gradient.SetForm(GradientForm::kColorNoise);
  gradient.SetNoise(noise);
  return gradient;
}

GradientRamp Ramp(const Gradient& gradient, int channel = 0, bool reverse = false) {
  return *gradient.GetRamp(reverse, channel, RGBColorSpace::Instance());
}

Gradient Read(void (*read)(SReadStream&, Gradient&), const RecordBytes& record) {
  SReadStream stream(record.bytes, std::endian::big);
  Gradient gradient;
  read(stream, gradient);
  EXPECT_EQ(stream.GetRemaining(), 0u);
  return gradient;
}

TEST(Gradient, KeepsItsStopsInOrderAndItsCopiesApart) {
  const Gradient original(kBlack, kWhite);
  Gradient copy = original;
  copy.AddColorStop({0, 0.5, kBlue});
  EXPECT_EQ(copy.GetColorStop(1).color, kBlue);
  EXPECT_EQ(original.GetColorStopCount(), 2);
  EXPECT_NE(copy, original);

  copy.SetColorStop(1, {2, 0.5, kBlue});
  copy.SetColorStop(3, {});
  EXPECT_EQ(copy.GetColorStop(2).color, kBlue);
  copy.RemoveColorStop(2);
  EXPECT_EQ(copy, original);
  EXPECT_THROW(copy.RemoveColorStop(2), AssertionFailedException);

  copy.SetTransparencyStops({{1, 0.5, 255}, {0, 0.5, 255}});
  copy.AddTransparencyStop({0.25, 0.5, 9});
  copy.SetTransparencyStop(1, {2, 0.5, 9});
  EXPECT_EQ(copy.GetTransparencyStop(2).opacity, 9);
  EXPECT_FALSE(copy.HasTransparencyStopAt(0.25));
  copy.RemoveTransparencyStop(2);
  EXPECT_EQ(copy, original);
}

TEST(Gradient, ComparesWhatCanBeSeen) {
  const Gradient plain(kBlack, kWhite);
  Gradient other = plain;
  other.AddTransparencyStop({0.5, 0.5, 255});
  other.SetRandomSeed(7);
  EXPECT_EQ(other, plain);

  other.SetName(u"Named");
  other.SetColorStop(0, {0, 0.5, Color(ColorCode::kGray, {10000})});
  EXPECT_NE(other, plain);
  EXPECT_TRUE(other.EqualsInColorSpace(plain, RGBColorSpace::Instance()));

  other = plain;
  other.SetForm(GradientForm::kColorNoise);
  EXPECT_NE(plain, other);
  EXPECT_NE(other, plain);
}

TEST(Gradient, DescribesItself) {
  const Gradient fade(kBlue);
  EXPECT_TRUE(fade.IsSolidColor() && !fade.IsOpaque() && !fade.HasManyTransparencyStops());
  EXPECT_TRUE(fade.IsOpaqueToTransparentFade(false) && !fade.IsOpaqueToTransparentFade(true));
  EXPECT_TRUE(Gradient().IsSolidColor() && Gradient().IsOpaque());

  Gradient open(kBlue, kBlue, GradientStopType::kForeground, GradientStopType::kBackground, {});
  EXPECT_TRUE(open.UsesForegroundOrBackground());
  open.ResolveColorTypes();
  EXPECT_EQ(open, Gradient(kWhite, kBlack));
}

TEST(GradientDescriptor, HoldsWholePercent) {
  Gradient gradient(kBlack, kBlue, GradientStopType::kUser, GradientStopType::kUser, u"Night");
  gradient.SetSmoothness(100);
  gradient.SetTransparencyStops({{-1, 0.254, 128}, {1.5, 0.5, 255}});
  const Gradient read = ReadGradientDescriptor(MakeGradientDescriptor(gradient));
  gradient.SetSmoothness(4096);
  gradient.SetTransparencyStops({{0, 0.25, 127}, {1, 0.5, 255}});
  EXPECT_EQ(read, gradient);
  EXPECT_EQ(ReadGradientDescriptor(MakeGradientDescriptor(read)), read);
}

TEST(GradientDescriptor, HoldsNoise) {
  const Gradient noise = Noise({42, true, true, 1000, ColorCode::kLab, {0, 3276, 16384, 0}});
  ValueDictionary descriptor = MakeGradientDescriptor(noise).GetDictionary();
  EXPECT_EQ(ReadGradientDescriptor(descriptor), noise);

  RemoveDescriptorKey(descriptor, "_VctC");
  EXPECT_FALSE(ReadGradientDescriptor(descriptor).GetNoise().vector_colors);
  SetDescriptorList(descriptor, "_Mnm_", {1, 2, 3});
  EXPECT_THROW(ReadGradientDescriptor(descriptor), AssertionFailedException);
}

TEST(GradientRecord, ComesBackByteForByte) {
  RecordBytes record;
  record.Longs({5}).Shorts({'B', 'l', 'u', 'e', 0});
  record.Shorts({2}).Longs({0, 50}).Shorts({0, 0, 0, 65535, 0, 0}).Longs({4095, 29}).Shorts({0, 1, 2, 3, 0, 2});
  record.Shorts({2}).Longs({0, 50}).Shorts({255}).Longs({4096, 57}).Shorts({128});
  record.Shorts({2, 1234, 32, 1}).Longs({77}).Shorts({1, 0}).Longs({2000}).Shorts({6, 1, 2, 3, 4, 5, 6, 7, 32768, 0});

  const Gradient gradient = Read(ReadRecord, record);
  EXPECT_EQ(gradient.GetName(), u"Blue");
  EXPECT_EQ(gradient.GetNoise().color_model, ColorCode::kLab);
  EXPECT_EQ(GetRecordLength(gradient), 118u);
  EXPECT_EQ(WrittenBy([&](SWriteStream& stream) { WriteRecord(stream, gradient); }), record.bytes);
}

TEST(GradientRecord, WithoutStopsRunsFromBlackToWhite) {
  const Gradient shortest = Read(ReadRecord, RecordBytes().Longs({0}).Shorts({0, 0, 0, 77, 0}));
  EXPECT_EQ(shortest, Gradient(kBlack, kWhite));
  EXPECT_EQ(shortest.GetTransparencyStopCount(), 2);

  const auto unknown_model = RecordBytes().Longs({0}).Shorts({0, 0, 0, 0, 32}).Zeros(14).Shorts({5}).Zeros(18);
  EXPECT_EQ(Read(ReadRecord, unknown_model).GetNoise().color_model, ColorCode::kRGB);
}

TEST(GradientRecord, OfDoublesHoldsColorStops) {
  Gradient gradient(kBlack, kWhite);
  gradient.SetColorStop(0, {-INFINITY, NAN, kBlue});
  RecordBytes record{WrittenBy([&](SWriteStream& stream) { WriteLegacyRecord(stream, gradient); })};
  EXPECT_EQ(record.bytes.size(), 72u);
  gradient.SetColorStop(0, {0, 0, kBlue});
  EXPECT_EQ(Read(ReadLegacyRecord, record), gradient);

  record.bytes[3] = 3;
  EXPECT_THROW(Read(ReadLegacyRecord, record), OperationFailedException);
}

TEST(GradientFile, GivesThePresetsThatAreWhole) {
  RecordBytes file;
  file.Text("7QGR").Shorts({3, 2}).Text("\3Sky").Shorts({1}).Longs({2048, 50}).Shorts({0, 0, 0, 65535, 0, 0});
  file.Shorts({2}).Longs({0, 50}).Shorts({-5}).Longs({4096, 50}).Shorts({300}).Zeros(6).Text("\3Cu");
  std::vector<NamedGradient> presets;
  const auto read = [&] {
    SReadStream stream(file.bytes, std::endian::big);
    ReadGradientFile(stream, presets);
  };
  EXPECT_THROW(read(), NanoTrellis::BaseException);
  ASSERT_EQ(presets.size(), 1u);
  EXPECT_EQ(presets[0].name, "Sky");
  EXPECT_EQ(presets[0].gradient.GetColorStop(0), GradientColorStop({0.5, 0.5, kBlue}));
  EXPECT_TRUE(presets[0].gradient.IsOpaqueToTransparentFade(true));

  file.bytes[5] = 2;
  EXPECT_THROW(read(), OperationFailedException);
  EXPECT_EQ(presets.size(), 1u);
}

TEST(GradientRamp, FollowsTheStops) {
  const struct {
    Gradient::ColorStops stops;
    std::vector<std::pair<size_t, int>> entries;
  } cases[] = {
      {{{0, 0.5, kBlack}, {1, 0.5, kWhite}}, {{0, 0}, {1, 15}, {1024, 16320}, {4096, 65280}}},
      {{{0, 0.9, kBlack}, {1, 0.25, kWhite}}, {{512, 16320}, {1024, 32640}, {2560, 48960}}},
      {{{0, 0.5, kBlack}, {1, 0.02, kWhite}}, {{205, 32640}}},
      {{{0.25, 0.5, kWhite}, {0.75, 0.5, kBlack}}, {{0, 65280}, {1024, 65280}, {3072, 0}, {4096, 0}}},
      {{{0.5, 0.5, kBlack}, {0.5, 0.5, kWhite}}, {{2047, 0}, {2048, 65280}}},
      {{{-1e300, 0.5, kBlack}, {1e300, 0.5, kWhite}}, {{0, 32640}, {4096, 32640}}},
  };
  for (const auto& [stops, entries] : cases) {
    const Gradient gradient = Straight(stops);
    for (const auto& [x, level] : entries) {
      EXPECT_EQ(Ramp(gradient)[x], level) << x;
      EXPECT_EQ(Ramp(gradient, 0, true)[4096 - x], level) << x;
    }
  }
}

TEST(GradientRamp, IsSmoothWithoutOvershooting) {
  Gradient gradient(kBlack, kWhite);
  EXPECT_EQ(Ramp(gradient)[1024], 13260);
  gradient.AddColorStop({0.5, 0.5, Color(250, 0, 0)});
  EXPECT_EQ(std::ranges::max(Ramp(gradient)), 65280);  // the bare spline would rise above white
}

TEST(GradientRamp, IsKeptUntilTheGradientChanges) {
  Gradient gradient = Straight({{0, 0.5, kBlack}, {1, 0.5, kWhite}});
  const auto ramp = gradient.GetRamp(false, 0, RGBColorSpace::Instance());
  EXPECT_EQ(Gradient(gradient).GetRamp(false, 0, RGBColorSpace::Instance()), ramp);
  EXPECT_EQ(gradient.GetRamp256(false, 0, RGBColorSpace::Instance())[128], 32759);
  gradient.AddColorStop({0.5, 0.5, kBlack});
  EXPECT_EQ(Ramp(gradient)[2048], 0);
  EXPECT_EQ((*ramp)[2048], 32640);
}

TEST(GradientRamp, TakesAnyNumberOfStops) {
  Gradient gradient;
  EXPECT_EQ(Ramp(gradient, -1), MakeOpaqueRamp());
  EXPECT_EQ(Ramp(gradient), GradientRamp{});
  gradient.AddTransparencyStop({0.5, 0.5, 0});
  gradient.AddColorStop({0.5, 0.5, kWhite});
  EXPECT_EQ(Ramp(gradient, -1), GradientRamp{});
  EXPECT_EQ(Ramp(gradient), MakeOpaqueRamp());
  for (int i = 0; i < 200; ++i) gradient.AddColorStop({i / 1000.0, 0.5, kBlack});
  EXPECT_EQ(Ramp(gradient).front(), 0);
  EXPECT_EQ(Ramp(gradient).back(), kRampFull);
  EXPECT_THROW(Ramp(Gradient(kBlue), 4), AssertionFailedException);
}

TEST(NoiseGradient, FollowsItsSeed) {
  EXPECT_EQ(Ramp(Noise({.random_seed = 5})), Ramp(Noise({.random_seed = 5})));
  EXPECT_NE(Ramp(Noise({.random_seed = 5})), Ramp(Noise({.random_seed = 6})));
  EXPECT_EQ(CountNoiseOctaves(0), 47);
  EXPECT_EQ(CountNoiseOctaves(2048), 51);
  EXPECT_EQ(CountNoiseOctaves(INT32_MAX), 51);
  EXPECT_EQ(FloatPower(2, -3), 0.125f);
}

TEST(NoiseGradient, StaysInItsRanges) {
  GradientNoise noise{5, false, false, 4096, ColorCode::kRGB, {16384, 0, 0, 8192}, {16384, 32768, 32768, 16384}};
  const auto extent = [&](int channel) {
    const auto [low, high] = std::ranges::minmax(Ramp(Noise(noise), channel));
    return std::pair<int, int>(low, high);
  };
  EXPECT_EQ(extent(0), std::pair(32640, 32640));
  EXPECT_EQ(extent(1), std::pair(0, 65280));
  EXPECT_EQ(extent(-1), std::pair(65280, 65280));
  noise.show_transparency = true;
  EXPECT_EQ(extent(-1), std::pair(16320, 32640));

  noise = {5, false, false, 4096, ColorCode::kHSB, {0, 32768, 0, 0}, {0, 32768, 32768, 0}};  // reds
  EXPECT_EQ(extent(0), std::pair(0, 65280));
  EXPECT_EQ(extent(1), std::pair(0, 0));
  noise = {5, false, false, 4096, ColorCode::kLab, {0, 16384, 16384, 0}, {32768, 16384, 16384, 0}};  // greys
  EXPECT_EQ(extent(0), std::pair(0, 65280));
  EXPECT_EQ(Ramp(Noise(noise), 0), Ramp(Noise(noise), 2));
}

}  // namespace
}  // namespace Tamarind
