/*
 * Checks how colours are converted between models, stored and compared. ConvertColorRecord works
 * on bare records of 16-bit components, while Color keeps the model it was given, with its own
 * number ranges, and converts when asked. The stream and descriptor tests write a colour, read it
 * into a new one and expect equality. CMYK needs care: in converted records 65535 means no ink,
 * but in a Color 0 means no ink and 10000 full ink.
 */
#include "imaging/pixels/colors/color.h"

#include <gtest/gtest.h>

#include "foundation/exceptions.h"
#include "foundation/streams/memory_port.h"
#include "foundation/streams/read_stream.h"
#include "foundation/streams/write_stream.h"
#include "foundation/values/descriptor.h"
#include "imaging/pixels/colors/rgb_color_space.h"
#include "tests/imaging/record_bytes.h"

using namespace Tamarind;

namespace {

using Components = std::array<uint16_t, 4>;

// Results carry the code that was asked for, even for an unknown code, where all components are 0.
// A key component of 0 is full black ink and outweighs the other three. Without saturation the hue
// has no effect. Red turns into a neutral Lab colour whose lightness, 19660, is 0.3 of 65535.
TEST(ColorRecord, ConvertsBetweenModels) {
  const struct {
    ColorRecord from;
    ColorCode to;
    Components result;
  } cases[] = {
      {{ColorCode::kLab, {65535, 32768, 32768, 0}}, ColorCode::kRGB, {65535, 65535, 65535, 0}},
      {{ColorCode::kLab, {0, 32768, 32768, 0}}, ColorCode::kRGB, {0, 0, 0, 0}},
      // Colours that no screen shows keep their hue.
      {{ColorCode::kLab, {32768, 65535, 32768, 0}}, ColorCode::kRGB, {62407, 0, 38345, 0}},
      {{ColorCode::kLab, {65535, 65535, 65535, 0}}, ColorCode::kRGB, {65535, 3110, 0, 0}},
      {{ColorCode::kLab, {60000, 0, 65535, 0}}, ColorCode::kRGB, {24794, 65535, 0, 0}},
      {{ColorCode::kLab, {0, 65535, 0, 0}}, ColorCode::kRGB, {3076, 0, 48923, 0}},
      {{ColorCode::kCMYK, {65535, 9, 1, 0}}, ColorCode::kRGB, {0, 0, 0, 0}},
      {{ColorCode::kHSB, {12345, 0, 777, 0}}, ColorCode::kRGB, {777, 777, 777, 0}},
      {{ColorCode::kHSB, {0, 65535, 65535, 0}}, ColorCode::kRGB, {65535, 0, 0, 0}},
      {{ColorCode::kRGB, {65535, 0, 0, 0}}, ColorCode::kLab, {19660, 32768, 32768, 0}},
      {{ColorCode::kRGB, {5, 5, 5, 0}}, ColorCode::kCMYK, {65535, 65535, 65535, 5}},
      {{ColorCode(3), {1, 2, 3, 4}}, ColorCode::kRGB, {0, 0, 0, 0}},
      {{ColorCode::kRGB, {1, 2, 3, 0}}, ColorCode(3), {0, 0, 0, 0}},
  };
  for (const auto& c : cases) {
    EXPECT_EQ(ConvertColorRecord(c.from, c.to), (ColorRecord{c.to, c.result})) << int(c.from.code) << int(c.to);
  }
  for (uint32_t i = 1; i < 2000; ++i) {
    // The products wrap at 65536, which scatters the components over the whole range: for i = 9
    // the first is 71271 - 65536 = 5735. The way through CMYK and back must be exact.
    const ColorRecord rgb{ColorCode::kRGB, {uint16_t(i * 7919), uint16_t(i * 104729), uint16_t(i * 31), 0}};
    EXPECT_EQ(ConvertColorRecord(ConvertColorRecord(rgb, ColorCode::kCMYK), ColorCode::kRGB), rgb);
  }
}

TEST(ColorRecord, KnowsWhereAModelCanBeShown) {
  using enum ColorCode;
  const std::pair<ColorCode, std::vector<ColorCode>> cases[] = {{kRGB, {kRGB, kCMYK}},
                                                                {kHSB, {kRGB, kHSB, kCMYK, kGray}},
                                                                {kCMYK, {kRGB, kCMYK, kGray}},
                                                                {kLab, {kRGB, kCMYK, kLab, kGray}},
                                                                {kGray, {kRGB, kCMYK, kLab, kGray}},
                                                                {kInk, {kInk}}};
  // Goes through every pair of the six models, so a conversion that is wrongly allowed fails as
  // well as one that is missing.
  for (const auto& [from, targets] : cases)
    for (const ColorCode to : {kRGB, kHSB, kCMYK, kLab, kGray, kInk})
      EXPECT_EQ(CanConvertColor(from, to), std::ranges::count(targets, to) == 1) << int(from) << " " << int(to);
}

TEST(Color, KeepsWhatItWasGiven) {
  // Eight bits are widened by 257, which maps 255 to 65535 and 128 to 32896.
  EXPECT_EQ(Color(255, 128, 0).GetRecord().components, (Components{65535, 32896, 0, 0}));
  EXPECT_EQ(Color(255, 128, 0).GetRGB8(), (std::array<uint8_t, 3>{255, 128, 0}));
  EXPECT_EQ(Color(255, 0, 0).GetGray8(), 76);
  // Gray counts as ink, with 10000 for black. In the 8-bit CMYK below it is the other way round,
  // and no ink is 255.
  EXPECT_EQ(Color(ColorCode::kGray, {10000, 0, 0, 0}).GetRGB8(), (std::array<uint8_t, 3>{0, 0, 0}));
  EXPECT_EQ(Color(ColorCode::kCMYK, {0, 0, 0, 0}).GetCMYK8(), (std::array<uint8_t, 4>{255, 255, 255, 255}));

  Color book(1, 2, 3);
  book.SetBookInfo({u"Inks", u"Dawn"});
  EXPECT_FALSE(book == Color(1, 2, 3));
  // Setting the same record keeps the book info, while a different colour, as two lines on,
  // removes it. The info also counts in comparisons.
  book.Set(book.GetRecord());
  EXPECT_TRUE(book.GetBookInfo());
  book.SetRGB8(1, 2, 4);
  EXPECT_FALSE(book.GetBookInfo());
}

// Returns the five stored words, the code and four components, along with the colour read back.
// Two streams are needed, since both readings start at the beginning. The writer has to finish
// before either of them.
std::pair<std::vector<uint16_t>, Color> ThroughStream(const Color& color) {
  MemBlockPort port;
  SWriteStream out(port, std::endian::big);
  color.Write(out);
  out.Finish();
  SReadStream in(port, std::endian::big), again(port, std::endian::big);
  Color read;
  read.Read(in);
  std::vector<uint16_t> numbers(5);
  for (uint16_t& number : numbers) number = again.ReadUShort();
  return {numbers, read};
}

TEST(Color, SurvivesStreams) {
  const struct {
    Color color;
    // Inks are stored inverted and scaled, so 0 becomes 65535 and 10000 becomes 0. An ink of 10500
    // doesn't fit that form, and the colour is stored under code 9 with its numbers unchanged.
    std::vector<uint16_t> stored;
  } cases[] = {{Color(1, 2, 3), {0, 257, 514, 771, 0}},
               {Color(ColorCode::kHSB, {1, 2, 3, 0}), {1, 1, 2, 3, 0}},
               {Color(ColorCode::kCMYK, {0, 0, 0, 10000}), {2, 65535, 65535, 65535, 0}},
               {Color(ColorCode::kCMYK, {0, 0, 0, 10500}), {9, 0, 0, 0, 10500}},
               {Color(ColorCode::kLab, {5000, 65535, 7, 0}), {7, 5000, 65535, 7, 0}},
               {Color(ColorCode::kGray, {42, 0, 0, 0}), {8, 42, 0, 0, 0}}};
  for (const auto& c : cases) {
    const auto [stored, read] = ThroughStream(c.color);
    EXPECT_EQ(stored, c.stored);
    EXPECT_TRUE(read == c.color);
  }
  // Scaling to 16 bits and back must not shift an ink by even one.
  for (uint16_t ink = 0; ink <= 10000; ink += 7) {
    const Color color(ColorCode::kCMYK, {ink, 0, 0, 0});
    ASSERT_TRUE(ThroughStream(color).second == color) << ink;
  }
}

TEST(Color, SurvivesDescriptors) {
  Color book(10, 20, 30);
  book.SetBookInfo({u"Inks", u"Dawn"});
  // The book colour is included because equality covers its book info, which therefore has to
  // survive too.
  for (const Color& color : {book, Color(ColorCode::kHSB, {65535, 1, 2, 0}), Color(ColorCode::kCMYK, {1, 2, 3, 4}),
                             Color(ColorCode::kLab, {1, 60000, 3, 0}), Color(ColorCode::kGray, {1, 0, 0, 0})}) {
    Color read;
    read.ReadFromDescriptor(color.WriteToDescriptor().GetDictionary());
    EXPECT_TRUE(read == color) << int(color.GetCode());
  }

  ValueDictionary rgb = Color(0, 0, 0).WriteToDescriptor().GetDictionary();
  // Components are limited to 0 to 255 on reading, so 300 becomes 65535 and -10 becomes 0. A
  // missing component is refused.
  rgb.Set("_Rd__", 300.0);
  rgb.Set("_Grn_", -10.0);
  Color read;
  read.ReadFromDescriptor(rgb);
  EXPECT_EQ(read.GetRecord().components, (Components{65535, 0, 0, 0}));
  rgb.Remove("_Bl__");
  EXPECT_THROW(read.ReadFromDescriptor(rgb), NanoTrellis::AssertionFailedException);
}

TEST(RGBColorSpace, KnowsColoursThatCoverEverything) {
  const ColorSpace& space = *RGBColorSpace::Instance();
  const Color black(0, 0, 0), white(255, 255, 255), gray(9, 9, 9);
  // A normal blend covers with whatever colour. Multiply does so just with black and screen with
  // white, as their results then no longer depend on what lies beneath.
  EXPECT_TRUE(space.ColorCoversBackdrop(BlendMode::kNormal, gray));
  EXPECT_TRUE(space.ColorCoversBackdrop(BlendMode::kMultiply, black));
  EXPECT_FALSE(space.ColorCoversBackdrop(BlendMode::kMultiply, gray));
  EXPECT_TRUE(space.ColorCoversBackdrop(BlendMode::kScreen, white));
  EXPECT_FALSE(space.ColorCoversBackdrop(BlendMode::kOverlay, black));
}

TEST(Color, ShowsInOtherModels) {
  const Color black_ink(ColorCode::kCMYK, {0, 0, 0, 10000});
  // Lightness runs to 10000, so 5000 gives 127. The other two are signed hundredths offset by 128:
  // -12.5 + 128 = 115.5 is rounded to 116, and 127 + 128 = 255.
  EXPECT_EQ(Color(ColorCode::kLab, {5000, uint16_t(-1250), 12700, 0}).GetLab8(),
            (std::array<uint8_t, 3>{127, 116, 255}));
  EXPECT_EQ(Color(ColorCode::kInk, {10000, 7, 7, 7}).Get16Bit().components, Components{});
  // Read as signed, 32768 is -32768. Values beyond the range end at its limits, here 65535 and 0.
  EXPECT_EQ(Color(ColorCode::kLab, {32767, 32767, 32768, 0}).Get16Bit().components, (Components{65535, 65535, 0, 0}));
  EXPECT_TRUE(ColorsEqualInColorSpace(black_ink, Color(0, 0, 0), *RGBColorSpace::Instance()));
  EXPECT_FALSE(ColorsEqualInColorSpace(black_ink, Color(0, 0, 1), *RGBColorSpace::Instance()));
  EXPECT_TRUE(black_ink.CanConvertTo(ColorCode::kGray));
  // A default colour can't be shown in gray, although one made of inks can.
  EXPECT_FALSE(Color().CanConvertTo(ColorCode::kGray));

  // The numbers stay as the colour holds them, whereas Write would invert the inks. Written in the
  // RGB space, the same ink is plain black: code 0 and four zero components, ten bytes in all.
  EXPECT_EQ(WrittenBy([&](SWriteStream& out) { black_ink.WriteUnconverted(out); }),
            RecordBytes().Shorts({2, 0, 0, 0, 10000}).bytes);
  EXPECT_EQ(WrittenBy([&](SWriteStream& out) { black_ink.WriteInColorSpace(out, *RGBColorSpace::Instance()); }),
            RecordBytes().Zeros(10).bytes);
}

}  // namespace
