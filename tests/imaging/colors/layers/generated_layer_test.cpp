/*
 * Checks layers whose pixels are computed from a descriptor: solid colours, gradients and
 * patterns. RecordOf serializes a descriptor, AddFill reads it back as a layer owned by the image,
 * and ReadRow fetches one row of its pixels. The expected rows show that content depends on more
 * than the descriptor: on the image's size and patterns, on the layer's origin and on its mask.
 * Changing one of these must therefore show in the next read.
 */
#include "imaging/colors/layers/generated_layer.h"

#include <gtest/gtest.h>

#include "foundation/exceptions.h"
#include "foundation/values/descriptor.h"
#include "foundation/values/descriptor_stream.h"
#include "imaging/core/styles/descriptor_values.h"
#include "imaging/core/styles/pattern_reference.h"
#include "imaging/pixels/gradients/gradient_descriptor.h"
#include "imaging/pixels/tiles/channel_buffer.h"
#include "tests/imaging/color_spaces.h"
#include "tests/imaging/record_layers.h"
#include "tests/imaging/sample_layers.h"

namespace Tamarind {
namespace {

const GeneratedLayerFactory kFactory;

LayerRecord RecordOf(const char* key, const ValueDictionary& descriptor) {
  return {key, {WrittenBy([&](SWriteStream& stream) { WriteActionDescriptor(stream, descriptor); })}};
}

// The image owns the layer, so the reference is good only as long as the image lives. A layer of
// another type makes the cast throw.
GeneratedLayer& AddFill(CImage& image, const char* key, const ValueDictionary& descriptor) {
  return dynamic_cast<GeneratedLayer&>(image.AddLayer(ReadLayer(kFactory, RecordOf(key, descriptor), image)));
}

// Read both ways, which must agree.
Samples ReadRow(const CLayer& layer, int channel, int32_t left, int32_t right) {
  // GRect takes left, top, right, bottom, so this is a single row, which may reach beyond the
  // image.
  const GRect row{left, 0, right, 1};
  StScratchImageTile tile(row, layer.GetColorSpace(), true);
  StScratchChannelBuffer buffer(row);
  layer.GetTile(tile);
  layer.GetChannelBuffer(buffer, channel);
  buffer.Materialize();
  const Samples samples(tile.GetPlane(channel), tile.GetPlane(channel) + row.Width());
  EXPECT_EQ(samples, Samples(buffer.GetBase(), buffer.GetBase() + row.Width()));
  return samples;
}

Value BlackToWhite() { return MakeGradientDescriptor(Gradient(Color(), Color(255, 255, 255))); }

// Three pixels wide with 200, 0, 0 in each channel, so any shift of the pattern can be read off
// one row.
VDPattern MakeStripes() {
  ImageTileArray pixels(GRect::FromSize(3, 1), RGBSpace(), 0, 255, false);
  pixels.FillRect({0, 0, 1, 1}, 200, 255);
  VDPattern pattern;
  pattern.SetTile(pixels);
  return pattern;
}

TEST(FillRecords, ComeBackWithWhatWeDoNotKnow) {
  // The entry "future" has no meaning to the reader but must still be written back.
  const LayerRecord records[] = {
      RecordOf("SoCo", {{"_Clr_", Color(1, 2, 3).WriteToDescriptor()}, {"future", 1}}),
      RecordOf("GdFl", {{"_Grad", BlackToWhite()}, {"_Rvrs", false}}),
      RecordOf("PtFl", {{"_Ptrn", WritePatternReference(MakeStripes())}}),
  };
  for (const LayerRecord& record : records) ExpectWrittenAs(*ReadLayer(kFactory, record), record);

  EXPECT_THROW(ReadLayer(kFactory, RecordOf("lsct", {})), NanoTrellis::OperationFailedException);
  // The value has the wrong type, a number where a flag belongs.
  EXPECT_THROW(ReadLayer(kFactory, RecordOf("GdFl", {{"_Dthr", 3.5}})), NanoTrellis::AssertionFailedException);
  EXPECT_THROW(GeneratedLayer({RGBSpace()}, nullptr), NanoTrellis::NullPointerException);
}

TEST(FillGenerators, DescribeWhatDiffersFromTheDefaults) {
  const auto point = [](Atom unit) {
    return ValueDictionary{{"_Hrzn", Value(10.0, unit)}, {"_Vrtc", Value(-2.5, unit)}};
  };
  // Reading an empty descriptor afterwards must not reset anything. The comparison is by bytes, so
  // the order and the units of the entries count, and values equal to a default must be left out,
  // as the short first case shows. The record's key plays no part here.
  const auto expect_rebuilt = [](LayerContentGenerator&& generator, const ValueDictionary& descriptor) {
    generator.ReadDescriptor(descriptor);
    generator.ReadDescriptor({});
    EXPECT_EQ(RecordOf("", generator.GetDescriptor()).data.bytes, RecordOf("", descriptor).data.bytes);
  };
  expect_rebuilt(GradientGenerator(), {{"_Grad", BlackToWhite()}, {"_Type", MakeGradientTypeValue(1)}});
  expect_rebuilt(GradientGenerator(), {{"_Grad", BlackToWhite()},
                                       {"_Type", MakeGradientTypeValue(5)},
                                       {"_Dthr", true},
                                       {"_Rvrs", true},
                                       {"_Algn", false},
                                       {"_Angl", MakeAngleValue(-30)},
                                       {"_Scl_", MakePercentValue(150, 100)},
                                       {"_Ofst", point("percentUnit")}});
  expect_rebuilt(PatternGenerator(), {{"_Ptrn", WritePatternReference(MakeStripes())},
                                      {"_Algn", false},
                                      {"_Scl_", MakePercentValue(50, 100)},
                                      {"phase", point({})}});
  // Even a generator that was never given a pattern refers to one by a valid ID.
  EXPECT_FALSE(ReadPatternReference(PatternGenerator().GetDescriptor().Get("_Ptrn")).GetID().IsNil());
}

TEST(SolidFill, CoversTheImageAndNoMore) {
  CImage image(2, 1);
  GeneratedLayer& layer = AddFill(image, "SoCo", {});
  // Cloned before the colour changes: the copy must keep its own black, which shows that the two
  // do not share a generator.
  const auto copy = layer.Clone();
  layer.SetSolidColor(Color(10, 20, 30));
  // The row starts one pixel before the image and ends one after it. There the colour is white and
  // the alpha 0.
  EXPECT_EQ(ReadRow(layer, 1, -1, 3), Samples({255, 20, 20, 255}));
  EXPECT_EQ(ReadRow(layer, kAlphaChannel, -1, 3), Samples({0, 255, 255, 0}));
  EXPECT_EQ(dynamic_cast<GeneratedLayer&>(*copy).GetSolidColor(), Color());

  CLayerSettings moved = layer.GetSettings();
  // Pixel bounds count from the layer's origin, so moving it by {10, 5} puts the image at {-10,
  // -5}.
  moved.SetOrigin({10, 5});
  EXPECT_EQ(layer.GetPixelBounds(moved), GRect({-10, -5, -8, -4}));
}

TEST(SolidFill, IsRasterizedOpaqueInEverySpace) {
  for (const ColorSpace* space : AllSpaces()) {
    CImage image(500, 400, space);
    const ImageTileArray pixels = AddFill(image, "SoCo", {}).Rasterize();
    EXPECT_EQ(pixels.GetChannel(kAlphaChannel).FindUniformValue(image.GetBounds()), 255) << space->GetChannelCount();
  }
}

TEST(GradientFill, FollowsTheMaskWhenAligned) {
  CImage image(4, 1);
  GeneratedLayer& aligned = AddFill(image, "GdFl", {{"_Grad", BlackToWhite()}});
  GeneratedLayer& free = AddFill(image, "GdFl", {{"_Grad", BlackToWhite()}, {"_Algn", false}});
  // Evenly spaced values would be 0, 64, 128, 191; the gradient's default smoothing bends them to
  // 52 and 203.
  const Samples over_image{0, 52, 128, 203};
  EXPECT_EQ(ReadRow(aligned, 2, 0, 4), over_image);
  for (GeneratedLayer* layer : {&aligned, &free}) {
    // The default of 0 hides everything outside the mask, so the visible part is two pixels wide
    // and the aligned gradient is squeezed into it.
    layer->SetLayerMaskDefaultColor(0);
    layer->SetLayerMask(Channel({0, 0, 2, 1}, 255));
  }
  EXPECT_EQ(ReadRow(aligned, 2, 0, 4), Samples({0, 128, 255, 255}));
  EXPECT_EQ(ReadRow(free, 2, 0, 4), over_image);

  // The mask now covers pixels 1 and 2, and the gradient starts at 1.
  aligned.SetLayerMaskOffset({1, 0});
  EXPECT_EQ(ReadRow(aligned, 2, 0, 4), Samples({0, 0, 128, 255}));
  StScratchChannelBuffer hidden({1, 0, 2, 1});
  // Hiding pixel 1 leaves only pixel 2 visible. The gradient shrinks to that pixel, so it follows
  // the mask's content and not just its rectangle.
  hidden.SetConstant(0);
  aligned.SetChannelBuffer(hidden, kLayerMaskChannel);
  EXPECT_EQ(ReadRow(aligned, 2, 0, 4), Samples({0, 0, 0, 255}));
}

TEST(GradientFill, LeadsFromWhiteToBlackUnlessItSaysMore) {
  GradientPaint paint;
  // Level, so that the single row runs along the gradient and shows its direction.
  paint.angle = 0;
  CImage image(4, 1);
  const CLayer& made = image.AddLayer(
      std::make_unique<GeneratedLayer>(LayerBasics{RGBSpace()}, std::make_shared<GradientGenerator>(paint, false)));
  const CLayer& read = AddFill(image, "GdFl", {{"_Grad", MakeGradientDescriptor(paint.gradient)}});
  // Black to white in reverse serves as the yardstick for the default gradient, whether passed in
  // directly or read from a descriptor.
  const CLayer& plain = AddFill(image, "GdFl", {{"_Grad", BlackToWhite()}, {"_Rvrs", true}});
  for (const CLayer* layer : {&made, &read}) EXPECT_EQ(ReadRow(*layer, 0, 0, 4), ReadRow(plain, 0, 0, 4));
}

TEST(PatternFill, TakesItsPatternFromTheImage) {
  const VDPattern stripes = MakeStripes();
  for (const ColorSpace* space : {RGBSpace(), LabSpace()}) {
    CImage image(5, 1, space);
    const ValueDictionary phase{{"_Hrzn", 1.0}};
    GeneratedLayer& layer = AddFill(image, "PtFl", {{"_Ptrn", WritePatternReference(stripes)}, {"phase", phase}});
    // The record only refers to the pattern. Until the image holds it the layer is transparent,
    // and after SetPatterns the same layer is opaque without being read again.
    EXPECT_EQ(ReadRow(layer, kAlphaChannel, 0, 2), Samples({0, 0}));
    EXPECT_FALSE(layer.IsOpaque());

    image.SetPatterns({stripes});
    EXPECT_TRUE(layer.IsOpaque());
    // The phase of 1 moves the bright column from 0 to 1, and it repeats every three pixels. The
    // origin offset below moves it on to 2.
    EXPECT_EQ(ReadRow(layer, 0, 0, 5), Samples({0, 200, 0, 0, 200}));
    layer.OffsetOrigins({1, 0});
    EXPECT_EQ(ReadRow(layer, 0, 0, 5), Samples({0, 0, 200, 0, 0}));
    // The pattern is converted to the layer's space: in Lab channel 1 is a colour axis, neutral at
    // 128.
    EXPECT_EQ(ReadRow(layer, 1, 0, 1)[0], space == LabSpace() ? 128 : 0);
  }
}

TEST(Fills, BearAbsurdNumbers) {
  const VDPattern stripes = MakeStripes();
  for (const double number : {0.0, -1e300, 1e300, 1e-300, double(NAN)}) {
    const Value percent(number, "percentUnit"), point = ValueDictionary{{"_Hrzn", percent}, {"_Vrtc", percent}};
    // One descriptor serves both kinds of fill, since each passes over the entries it does not
    // know.
    const ValueDictionary descriptor{{"_Grad", BlackToWhite()}, {"_Ptrn", WritePatternReference(stripes)},
                                     {"_Scl_", percent},        {"_Angl", percent},
                                     {"_Ofst", point},          {"phase", point}};
    CImage image(3, 1);
    image.SetPatterns({stripes});
    for (const char* key : {"GdFl", "PtFl"}) {
      const GeneratedLayer& layer = AddFill(image, key, descriptor);
      // The colours may be anything here; ReadRow still checks that both ways of reading agree.
      // Only the alpha is fixed, as the fill must stay opaque.
      ReadRow(layer, 0, 0, 3);
      EXPECT_EQ(ReadRow(layer, kAlphaChannel, 0, 3), Samples(3, 255)) << key << ' ' << number;
    }
  }
}

}  // namespace
}  // namespace Tamarind
