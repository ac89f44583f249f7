/*
 * Feeds adjustment layers with records as files store them and checks both directions: what is
 * written back and what the settings do to pixels. Read builds a layer through the factory, Adjust
 * runs one colour through it, and ExpectWrittenAs compares the stored form. Older, damaged and
 * extreme records are covered too, so a change to a reader has to keep its conversions, its
 * refusals and its limits. The last test leaves the pixels aside and looks at how a mask limits a
 * layer's bounds.
 */
#include <gtest/gtest.h>

#include "foundation/exceptions.h"
#include "imaging/colors/layers/adjustment_factory.h"
#include "imaging/colors/layers/curves_adjustment.h"
#include "imaging/colors/layers/gradient_map_photo_filter.h"
#include "imaging/colors/layers/hue_saturation_adjustment.h"
#include "imaging/colors/layers/selective_color_adjustment.h"
#include "tests/imaging/color_spaces.h"
#include "tests/imaging/record_layers.h"

namespace Tamarind {
namespace {

const AdjustmentLayerFactory kFactory;

// Gives null when the layer read is not of the type asked for. The small image is there to supply
// the colour space.
template <class Layer = CLayer>
std::shared_ptr<Layer> Read(const LayerRecord& record, const ColorSpace* space = RGBSpace()) {
  return std::dynamic_pointer_cast<Layer>(std::shared_ptr(ReadLayer(kFactory, record, CImage(1, 1, space))));
}

// Source and result are the same tile, so an adjustment must not read a pixel again after writing
// it.
Samples Adjust(const CLayer& layer, const Samples& color) {
  SamplePixel pixel(layer.GetColorSpace(), color);
  layer.ApplyToTile(pixel, pixel);
  return SamplesOf(pixel);
}

// Goes by the length of a, so b must be at least as long.
int GreatestDifference(const Samples& a, const Samples& b) {
  int greatest = 0;
  for (size_t i = 0; i < a.size(); ++i) greatest = std::max(greatest, std::abs(a[i] - b[i]));
  return greatest;
}

// Appends a map of 256 entries that changes nothing except level 40. The entry is found by
// counting back from the end, so it works after any data already there.
RecordBytes& AppendMap(RecordBytes& data, uint8_t at_40) {
  data.bytes.insert(data.bytes.end(), IdentityTable.begin(), IdentityTable.end());
  data.bytes[data.bytes.size() - 256 + 40] = at_40;
  return data;
}

TEST(AdjustmentRecords, ComeBackByteForByte) {
  // The samples have to be listed in the order of AdjustmentKind, on which the gradient map case
  // further down relies as well.
  int kind = 0;
  for (const LayerRecord& record : GetSampleAdjustments()) {
    const auto layer = Read<AdjustmentLayer>(record);
    EXPECT_EQ(layer->GetAdjustmentKind(), AdjustmentKind(kind++));
    EXPECT_TRUE(kFactory.Accepts(FourCC("7QIM"), layer->AdditionalInfoKey()));
    ExpectWrittenAs(*layer, record);
  }
  EXPECT_FALSE(kFactory.Accepts(FourCC("7QIM"), FourCC("    ")) || kFactory.Accepts(FourCC("7QXM"), FourCC("levl")));
}

// Each pair holds data as stored and the record it has to become when written.
TEST(AdjustmentRecords, OfOtherShapesAreWrittenInOurs) {
  // A set of levels is input black, input white, output black, output white and gamma times 100,
  // so the neutral one maps 0..255 onto itself.
  const std::initializer_list<int> set{10, 200, 5, 250, 120}, neutral{0, 255, 0, 255, 100};
  const std::initializer_list<int> curve{2, 255, 0, 0, 255};
  // Changing the last byte sets the gamma of the very last set to 77, which shows whether reading
  // and writing reach that far.
  LayerRecord last_set = LevelsOf({});
  last_set.data.bytes.back() = 77;
  const auto curves = [] { return RecordBytes().Zeros(1); };
  // The mask 4 has bit 2 set and so announces a curve for index 2. The block behind "Crv " repeats
  // that curve with its index written out.
  const LayerRecord one_curve{
      "curv", curves().Shorts({1, 0, 4}).Shorts(curve).Text("Crv ").Shorts({4, 0, 1, 2}).Shorts(curve).Zeros(1)};
  // Levels data with an unexpected version 4 or an unknown tag falls back to neutral there, and a
  // stated count of 70 is cut to the 61 sets that exist. Curves for index 61, or running straight
  // from 0 to 255, are dropped. Flags of 7 and 2 become 1, a hue of 181 turns into -179, and the
  // RGB colour of an older photo filter becomes three factors, with white as 32768.
  const std::pair<RecordBytes, LayerRecord> cases[] = {
      {RecordBytes().Shorts({1, 1, 10, 99, 200, 5, 250, 120, 99, 99}), LevelsOf(set)},
      {RecordBytes().Shorts({2}).Shorts(set).Repeat(28, neutral), LevelsOf(set)},
      {RecordBytes().Shorts({2}).Repeat(29, neutral).Text("Else").Shorts({3, 61}).Repeat(32, set), LevelsOf({})},
      {last_set.data, last_set},
      {RecordBytes().Shorts({3, 70}).Repeat(60, neutral).Shorts({0, 255, 0, 255, 77}), last_set},
      {RecordBytes().Shorts({4}).Shorts(set), LevelsOf({})},
      {curves().Shorts({2, 0, 4}).Shorts(curve), one_curve},
      {curves().Shorts({3, 0, 0, 0, 4}).Shorts(curve).Text("Something else"), one_curve},
      {curves().Shorts({4, 0, 3, 61}).Shorts(curve).Shorts({2}).Shorts(curve).Shorts({5, 2, 0, 0, 255, 255}),
       one_curve},
      {RecordBytes().Shorts({1, 2, 3}).Text("\7"), {"brit", RecordBytes().Shorts({1, 2, 3, 0x100})}},
      {RecordBytes().Shorts({1}), {"post", RecordBytes().Shorts({1, 0})}},
      {RecordBytes().Shorts({1, 2}).Zeros(40), {"mixr", RecordBytes().Shorts({1, 1}).Zeros(40)}},
      {HueSaturationOf(true, {181, 0, 0}, {0, 0, 0}).data, HueSaturationOf(true, {-179, 0, 0}, {0, 0, 0})},
      {RecordBytes().Shorts({2, 0, 65535, 65535, 65535, 0}).Longs({25}).Zeros(1),
       {"phfl", RecordBytes().Shorts({3}).Longs({32768, 32768, 32768, 25}).Zeros(2)}},
  };
  // The stored data is read under the key of the expected record, so the table need not repeat it.
  for (const auto& [stored, written] : cases) ExpectWrittenAs(*Read({written.key, stored}), written);
}

TEST(AdjustmentRecords, OfUnknownVersionsAreRefused) {
  const std::pair<const char*, RecordBytes> cases[] = {
      {"levl", RecordBytes().Shorts({1, 6})},
      {"curv", RecordBytes().Text("\1").Shorts({4})},
      {"curv", RecordBytes().Zeros(1).Shorts({1, 0, 0}).Text("Crv ").Shorts({5}).Zeros(8)},
      {"hue2", RecordBytes().Shorts({3})},
      {"selc", RecordBytes().Shorts({2})},
      {"mixr", RecordBytes().Shorts({0})},
      {"grdm", RecordBytes().Shorts({2})},
      {"phfl", RecordBytes().Shorts({4})},
  };
  for (const auto& [key, data] : cases) {
    // Caught by hand because the message matters too: another OperationFailedException would not
    // do.
    try {
      Read({key, data});
      ADD_FAILURE() << key;
    } catch (const NanoTrellis::OperationFailedException& failure) {
      EXPECT_EQ(failure.GetMessageKey(), NanoTrellis::StringKey("$$$/Err/AdjustmentLayer/UnknownAdjustmentLayer="
                                                                "An unknown adjustment layer format was found."));
    }
  }
}

TEST(AdjustmentRecords, AreNotReadOnBehindTheirEnd) {
  for (LayerRecord record : GetSampleAdjustments()) {
    // Inversion has no data that could be cut short.
    if (record.data.bytes.empty()) continue;
    // Three bytes are cut off, or all but one when there are no more than four.
    record.data.bytes.resize(record.data.bytes.size() > 4 ? record.data.bytes.size() - 3 : 1);
    EXPECT_THROW(Read(record), NanoTrellis::BaseException) << record.key;
  }
}

// The sanitisers are the judge of what these make of the pixels.
TEST(AdjustmentRecords, WithAbsurdNumbersWorkOrAreRefused) {
  // The fixed seed makes a failure repeatable.
  std::mt19937 random(1);
  int applied = 0;
  for (const ColorSpace* space : AllSpaces()) {
    for (int round = 0; round < 20; ++round) {
      for (LayerRecord record : GetSampleAdjustments()) {
        // The first two bytes stay as they are, since formats such as levl keep their version
        // there and would be refused at once. A byte is replaced with a chance of (round + 1) /
        // 20, from 5 percent up to every byte in the last round. The values 127, 128 and 255 lead
        // to numbers at the limits and to negative ones.
        for (size_t i = 2; i < record.data.bytes.size(); ++i)
          if (random() % 20 <= unsigned(round))
            record.data.bytes[i] = std::array<uint8_t, 3>{127, 128, 255}[random() % 3];
        try {
          Adjust(*Read(record, space), {int(random() % 256), 255, 0, 77});
          ++applied;
        } catch (const NanoTrellis::BaseException&) {
        }
      }
    }
  }
  // Without this the test would also pass if every record were refused.
  EXPECT_GT(applied, 1000);
}

// The threshold goes by brightness and includes its own level: {255, 0, 255} has about 105 and
// turns black, while 128 turns white. One posterize level counts as two. With 32 levels, 32 falls
// into step 4, and 4 * 255 / 31 gives 33.
TEST(Adjustments, ChangeColors) {
  const auto of = [](const char* key, std::initializer_list<int> data) {
    return LayerRecord{key, RecordBytes().Shorts(data)};
  };
  // In the levels case the channel's own set comes before the composite one: green goes from 50 to
  // 100 and is then inverted to 155. The other order would give 200. The curve mask 8 stands for
  // index 3, which is blue because index 0 is the composite.
  const struct {
    LayerRecord record;
    // The mixer's rows are percentages of the source channels. Red takes 33 percent of green, 66,
    // and green takes 200 * 100 / 100 - 50 * 200 / 100 = 100. With the single-output flag set, one
    // row feeds all three: 50 + 100 = 150.
    Samples before, after;
  } cases[] = {
      {{"nvrt"}, {0, 100, 255}, {255, 155, 0}},
      {of("thrs", {128}), {128, 128, 128}, {255, 255, 255}},
      {of("thrs", {128}), {255, 0, 255}, {0, 0, 0}},
      {of("post", {1}), {127, 128, 255}, {0, 255, 255}},
      {of("post", {2}), {127, 128, 255}, {0, 255, 255}},
      {of("post", {4}), {63, 64, 191}, {0, 85, 170}},
      {of("post", {32}), {32, 7, 255}, {33, 0, 255}},
      {of("brit", {20, 0, 127, 0}), {0, 100, 250}, {20, 120, 255}},
      {LevelsOf({0, 255, 255, 0, 100, 0, 255, 0, 255, 100, 0, 100, 0, 200, 100}), {50, 50, 50}, {205, 155, 205}},
      {{"curv", RecordBytes().Zeros(1).Shorts({1, 0, 8, 2, 255, 0, 0, 255})}, {10, 20, 30}, {10, 20, 225}},
      {{"mixr", RecordBytes().Shorts({1, 0, 0, 33, 0, 0, 0, 200, -50, 0, 0, 0}).Zeros(20)},
       {100, 200, 9},
       {66, 100, 0}},
      {{"mixr", RecordBytes().Shorts({1, 1, 50, 0, 50, 0, 0}).Zeros(30)}, {100, 9, 200}, {150, 150, 150}},
      {HueSaturationOf(false, {0, 0, 0}, {120, 0, 0}), {255, 0, 0}, {0, 255, 0}},
      {HueSaturationOf(true, {-120, 100, 0}, {0, 0, 0}), {128, 128, 128}, {0, 0, 255}},
      {GetSampleAdjustments()[size_t(AdjustmentKind::kGradientMap)], {0, 0, 0}, {0, 0, 117}},
      {{"grdm", RecordBytes().Shorts({1, 0x100}).Zeros(14)}, {0, 0, 0}, {255, 255, 255}},
  };
  for (const auto& [record, before, after] : cases) EXPECT_EQ(Adjust(*Read(record), before), after) << record.key;
}

TEST(Adjustments, WithNeutralSettingsChangeNothing) {
  const LayerRecord neutral[] = {
      LevelsOf({}),
      {"curv", RecordBytes().Zeros(1).Shorts({1, 0, 1, 3, 0, 0, 128, 128, 255, 255})},
      {"brit", RecordBytes().Shorts({0, 0, 127, 0})},
      {"blnc", RecordBytes().Zeros(20)},
      {"blnc", RecordBytes().Zeros(18).Shorts({0x100})},
      {"hue ", RecordBytes().Shorts({1}).Zeros(50)},
      {"selc", RecordBytes().Shorts({1}).Zeros(82)},
      {"post", RecordBytes().Shorts({256})},
      HueSaturationOf(false, {0, 0, 0}, {0, 0, 0}),
      {"mixr", RecordBytes().Shorts({1, 0}).Repeat(3, {100, 0, 0, 0, 0, 0}).Shorts({100, 0})},
      {"phfl", RecordBytes().Shorts({3}).Longs({65535, 25976, 5714, 0}).Shorts({0})},
      {"phfl", RecordBytes().Shorts({3}).Longs({65535, 25976, 5714, 0}).Shorts({0x100})},
  };
  std::mt19937 random(1);
  // A difference of 1 is allowed below for rounding on the way through other colour models.
  for (const ColorSpace* space : {RGBSpace(), GraySpace(), CMYKSpace(), LabSpace()}) {
    constexpr GRect kRect{0, 0, 64, 64};
    std::vector<uint8_t> source_bytes(ImageTile::GetByteSize(kRect, space, true)), result_bytes = source_bytes;
    ImageTile source(kRect, space, true, source_bytes.data()), result(kRect, space, true, result_bytes.data());
    FillWithNoise(source, random);
    for (const LayerRecord& record : neutral) {
      // Colours of 0 show whether the adjustment writes its result at all, and the mask of 77 that
      // it leaves the mask alone.
      result.Fill(0, 77);
      Read(record, space)->ApplyToTile(source, result);
      EXPECT_LE(GreatestDifference(SamplesOf(result), SamplesOf(source)), 1)
          << record.key << " in mode " << int(space->GetImageMode());
      EXPECT_TRUE(result.IsMaskFilledWith(77));
    }
  }
}

// The leading byte 1 says that maps of 256 entries follow instead of points. Index 2 is green, so
// only green changes from 40 to 99.
TEST(CurvesAdjustment, KeepsMapsAndDerivesCurves) {
  RecordBytes data;
  AppendMap(data.Text("\1").Shorts({1, 0, 4}), 99).Text("Crv ").Shorts({3, 0, 2, 2});
  AppendMap(AppendMap(data, 99).Shorts({60}), 1).Zeros(3);
  const auto layer = Read<CCurvesAdjustmentLayer>({"curv", data});
  ExpectWrittenAs(*layer, {"curv", data});
  EXPECT_EQ(Adjust(*layer, {40, 40, 40}), Samples({40, 99, 40}));
  // The derived curve samples the map at nine even steps, i * 255 / 8 rounded down. Point 5 is at
  // 159, and none of the nine falls on the altered level 40.
  EXPECT_EQ(layer->GetCurve(2).count, 9);
  EXPECT_EQ(layer->GetCurve(2).points[5], ContourCurve::Point({159, 159}));

  // Bit 31 of the mask stands for all maps from 31 to 60, so thirty maps follow. Each carries its
  // index at level 40, which shows that the last one landed in its place.
  RecordBytes top_bit;
  top_bit.Text("\1").Shorts({1, 0x8000, 0});
  for (uint8_t index = 31; index <= 60; ++index) AppendMap(top_bit, index);
  EXPECT_EQ(Read<CCurvesAdjustmentLayer>({"curv", top_bit})->GetMap(60)[40], 60);
}

// Version 1 counts from -100 to 100. A tint hue of -50 is -90 degrees, stored as 270, and its
// saturation of 0 becomes (0 + 100) / 2 = 50. The master hue scales to 180 degrees but a range
// only to 60, so 50 becomes 30.
TEST(HueSaturationAdjustment, ConvertsVersion1) {
  const auto data =
      RecordBytes().Shorts({1, 0, -50, 0, 7}).Shorts({-100, 0, 0, 0, 0, 0, 50}).Repeat(7, {20}).Repeat(7, {-3});
  const auto settings = Read<CHueSaturationAdjustmentLayer>({"hue ", data})->GetHueSettings();
  EXPECT_EQ(settings.tint, HueShift({270, 50, 7}));
  EXPECT_EQ(settings.master, HueShift({-180, 20, -3}));
  EXPECT_EQ(settings.ranges[5], HueRange({{240, 300, 301, 0}, {30, 20, -3}}));
}

// Method 1 shifts by a share of 255: 20 percent is 51, so 255 becomes 204 and low levels stop at
// 0. Method 0 scales the ink already there, so 255, which has none, stays. Black darkens the cyan
// table in RGB, but in CMYK it has its own channel and leaves 204 alone.
TEST(SelectiveColorAdjustment, ShiftsOrScalesInk) {
  const struct {
    int method, cyan, black;
    const ColorSpace* space;
    std::vector<std::pair<size_t, int>> entries;
  } cases[] = {
      {1, 20, 0, RGBSpace(), {{50, 0}, {52, 1}, {255, 204}}},
      {1, -20, 0, RGBSpace(), {{0, 51}, {203, 254}, {205, 255}}},
      {0, 100, 0, RGBSpace(), {{127, 0}, {128, 2}, {255, 255}}},
      {0, -100, 0, RGBSpace(), {{0, 255}}},
      {1, 20, 50, RGBSpace(), {{255, 51}}},
      {1, 20, 50, CMYKSpace(), {{255, 204}}},
  };
  for (const auto& [method, cyan, black, space, entries] : cases) {
    // The sixteen zero bytes skip two colour groups of four shorts, so the third group is the one
    // set and curves[4] the table that shows it.
    const auto data = RecordBytes().Shorts({1, method}).Zeros(16).Shorts({cyan, 0, 0, black}).Zeros(56);
    const auto layer = Read<CSelectiveColorAdjustmentLayer>({"selc", data}, space);
    for (const auto& [level, result] : entries) EXPECT_EQ(layer->GetTables().curves[4][level], result) << cyan;
  }
}

TEST(PhotoFilterAdjustment, ThinsItsColorByTheDensity) {
  EXPECT_EQ(PhotoFilterAdjustmentLayer({RGBSpace()}).GetDensityColor(), XYZFactors({49151, 29372, 19241}));
  // Multiplying by 257 widens a byte to 16 bits, as 255 * 257 = 65535. At density 100 white has to
  // take on the filter colour itself.
  const auto orange = RecordBytes().Shorts({1, 0, 236 * 257, 138 * 257, 40 * 257, 0}).Longs({100}).Zeros(1);
  EXPECT_LE(GreatestDifference(Adjust(*Read({"phfl", orange}), {255, 255, 255}), {236, 138, 40}), 1);
}

TEST(AdjustmentLayer, ReachesAsFarAsItsMaskLetsIt) {
  constexpr GRect kMask{10, 20, 50, 60};
  CImage image(300, 200);
  EXPECT_TRUE(Read({"nvrt"})->IsEmpty());
  CLayer& layer = image.AddLayer(Read({"nvrt"})->Clone());
  layer.SetLayerMask(Channel(kMask, 255));
  EXPECT_EQ(layer.GetBounds(), image.GetBounds());
  // With a default of 0 nothing shows outside the mask, so its rectangle becomes the layer's
  // bounds. The steps before and after show that a default of 255 or a disabled mask does not
  // limit the layer.
  layer.SetLayerMaskDefaultColor(0);
  EXPECT_EQ(layer.GetBounds(), kMask);
  layer.SetLayerMaskEnabled(false);
  EXPECT_EQ(layer.GetBounds(), image.GetBounds());
}

}  // namespace
}  // namespace Tamarind
