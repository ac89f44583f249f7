#include "plugin/editor/host_image_source.h"

#include <gmock/gmock.h>

#include "document/image_document.h"
#include "framework/core/editor/host_errors.h"
#include "framework/core/progress_scope.h"
#include "imaging/core/image/image.h"
#include "plugin/editor/host_emphasis_channel.h"
#include "plugin/startup.h"
#include "tests/plugin/fake_editor.h"

using testing::Each;
using testing::ElementsAre;
using testing::IsEmpty;

namespace {

struct ModeCase {
  const char* name;
  int32_t mode;
  std::vector<std::pair<int32_t, std::vector<uint8_t>>> channels;
  std::vector<uint8_t> transparency;
  std::vector<NativeQuad> pixels;  // blue, green, red, alpha
};

class HostImageSourceTest : public testing::Test {
 protected:
  static void SetUpTestSuite() { RegisterFolders(); }

  static std::vector<NativeQuad> ReadPixels(const CImage& image) {
    std::vector<NativeQuad> pixels(size_t(image.GetBounds().Area()));
    image.GetCompositeArea(image.GetBounds()).ReadInterleaved(image.GetBounds(), pixels.data(), image.GetWidth() * 4);
    return pixels;
  }
};

TEST_F(HostImageSourceTest, ReadsPixelsOfEveryMode) {
  const std::vector<ModeCase> cases = {
      {"RGB",
       kVDImageModeRGB,
       {{kVDChannelRed, {10, 11}}, {kVDChannelGreen, {20, 21}}, {kVDChannelBlue, {30, 31}}},
       {255, 128},
       {{30, 20, 10, 255}, {31, 21, 11, 128}}},
      {"grey", kVDImageModeGray, {{kVDChannelBlack, {7, 9}}}, {}, {{7, 7, 7, 255}, {9, 9, 9, 255}}},
      {"deep grey", kVDImageModeGray16, {{kVDChannelBlack, {7, 9}}}, {}, {{7, 7, 7, 255}, {9, 9, 9, 255}}},
      {"no colours", kVDImageModeMultichannel, {}, {}, {{0, 0, 255, 255}, {0, 0, 255, 255}}},
      {"bitmap", kVDImageModeBitmap, {{kVDChannelBitmap, {0, 1}}}, {}, {{0, 0, 0, 255}, {255, 255, 255, 255}}},
      {"indexed", kVDImageModeIndexed, {{kVDChannelIndex, {3, 4}}}, {}, {{103, 53, 3, 255}, {104, 54, 4, 0}}},
      {"duotone", kVDImageModeDuotone, {{kVDChannelDuotone, {3, 4}}}, {9, 255}, {{103, 53, 3, 9}, {104, 54, 4, 255}}},
      {"CMYK",
       kVDImageModeCMYK,
       {{kVDChannelCyan, {1, 2}}, {kVDChannelMagenta, {3, 4}}, {kVDChannelYellow, {5, 6}}, {kVDChannelBlack, {7, 8}}},
       {},
       {{5, 3, 1, 255}, {6, 4, 2, 255}}},
      {"Lab",
       kVDImageModeLab,
       {{kVDChannelLightness, {1, 2}}, {kVDChannelA, {3, 4}}, {kVDChannelB, {5, 6}}},
       {},
       {{5, 3, 1, 255}, {6, 4, 2, 255}}},
  };
  for (const ModeCase& test : cases) {
    SCOPED_TRACE(test.name);
    FakeEditor editor(test.mode, 2, 1);
    for (const auto& [type, samples] : test.channels) editor.AddColorChannel(type, samples);
    if (!test.transparency.empty()) editor.SetTransparency(test.transparency);
    editor.record.transparent_index = 4;
    editor.record.indexed_color_count = 6;
    for (int i = 0; i < 256; ++i) {
      editor.record.indexed_red[i] = uint8_t(i);
      editor.record.indexed_green[i] = uint8_t(i + 50);
      editor.record.indexed_blue[i] = uint8_t(i + 100);
    }
    const TMWTrellisHost framework(editor.record.plugin, editor.record.basic_suite);
    HostImageSource source(editor.record);
    LProgressScope progress;
    EXPECT_EQ(ReadPixels(*source.MakeImage(ResampleMethod::kBicubic, progress)), test.pixels);
    NativeQuad second;
    source.GetPixelReader().ReadRGBARows(0, {1, 0, 2, 1}, &second, sizeof second);
    EXPECT_EQ(second, test.pixels[1]);
    EXPECT_EQ(source.GetColorTable() != nullptr, test.mode == kVDImageModeIndexed);
  }
}

TEST_F(HostImageSourceTest, SquaresGoOnLeftOfTheOrigin) {
  NativeQuad rows[2][3] = {};
  PixelReader::ReadCheckerRows({-1, 7, 1, 9}, rows[0], sizeof rows[0]);
  const NativeQuad red{0, 0, 255, 255}, white{255, 255, 255, 255};
  EXPECT_THAT(rows[0], ElementsAre(white, red, NativeQuad{}));
  EXPECT_THAT(rows[1], ElementsAre(red, white, NativeQuad{}));
}

TEST_F(HostImageSourceTest, TextMaskFollowsTheSize) {
  FakeEditor editor(kVDImageModeGray, 4, 1);
  const uint8_t samples[] = {0, 255, 0, 255};
  VDChannelPortBody mask{samples, 1};
  editor.numbers[kVDPropertyTextMask] = reinterpret_cast<intptr_t>(&mask);
  const TMWTrellisHost framework(editor.record.plugin, editor.record.basic_suite);
  HostImageSource source(editor.record);
  const CImageDocument document(source);
  const HostEmphasisChannel masks(editor.record, document);
  for (int32_t width : {1, 8, 4})
    EXPECT_EQ(masks.MakeChannel(CImage(width, 1), true, false)->GetBounds(), GRect::FromSize(width, 1));
  EXPECT_EQ(masks.MakeChannel(CImage(4, 1), true, false)->GetPixel({1, 0}), 255);
  EXPECT_FALSE(masks.MakeChannel(CImage(4, 1), false, true));
}

TEST_F(HostImageSourceTest, ScalesPixelsAndAlphaChannels) {
  FakeEditor editor(kVDImageModeGray, 300, 200);
  editor.AddColorChannel(kVDChannelBlack, std::vector<uint8_t>(300 * 200, 80));
  editor.AddAlphaChannel("Mask", 12, std::vector<uint8_t>(300 * 200, 90));
  editor.AddAlphaChannel("Maske ä", 13, std::vector<uint8_t>(300 * 200, 91));
  const TMWTrellisHost framework(editor.record.plugin, editor.record.basic_suite);
  HostImageSource source(editor.record);
  source.SetScaledSize({150, 100});
  LProgressScope progress;
  const std::unique_ptr<CImage> image = source.MakeImage(ResampleMethod::kBicubic, progress);
  EXPECT_EQ(image->GetBounds(), GRect::FromSize(150, 100));
  EXPECT_THAT(ReadPixels(*image), Each(NativeQuad{80, 80, 80, 255}));
  ASSERT_EQ(image->GetChannelCount(), 2);
  EXPECT_EQ(image->GetChannel(image->FindChannelByID(13)).GetPixel({149, 99}), 91);
  EXPECT_EQ(source.FindAlphaChannel(u"Maske ä"), 13);
  EXPECT_EQ(source.FindAlphaChannel(u"Other"), ZonedInfo::kNoChannel);
}

TEST_F(HostImageSourceTest, ScalingMixesNoUnseenColorsIntoEdges) {
  FakeEditor editor(kVDImageModeGray, 8, 8);
  std::vector<uint8_t> samples(64), opacity(64);
  for (size_t i = 0; i < 64; ++i) opacity[i] = i % 8 < 3 ? 255 : 0;
  for (size_t i = 0; i < 64; ++i) samples[i] = opacity[i] ? 200 : 0;
  editor.AddColorChannel(kVDChannelBlack, samples);
  editor.SetTransparency(opacity);
  const TMWTrellisHost framework(editor.record.plugin, editor.record.basic_suite);
  HostImageSource source(editor.record);
  source.SetScaledSize({4, 4});
  for (const ResampleMethod method :
       {ResampleMethod::kBicubic, ResampleMethod::kBicubicSmoother, ResampleMethod::kBicubicSharper}) {
    LProgressScope progress;
    const std::vector<NativeQuad> pixels = ReadPixels(*source.MakeImage(method, progress));
    EXPECT_EQ(pixels[0].red, 200);
    EXPECT_EQ(pixels[1].red, 200);
    EXPECT_GT(pixels[1].alpha, 60);
    EXPECT_LT(pixels[1].alpha, 200);
  }
}

TEST_F(HostImageSourceTest, TellsTheThreeBicubicQualitiesApart) {
  // A grey square on a faint black shadow, which doesn't darken its edges. It reaches the right and the bottom edge.
  FakeEditor editor(kVDImageModeGray, 60, 60);
  std::vector<uint8_t> samples(3600), opacity(3600, 5);
  for (size_t i = 0; i < 3600; ++i) {
    if (i / 60 < 21 || i % 60 < 21) continue;
    samples[i] = 200;
    opacity[i] = 255;
  }
  editor.AddColorChannel(kVDChannelBlack, samples);
  editor.SetTransparency(opacity);
  const TMWTrellisHost framework(editor.record.plugin, editor.record.basic_suite);
  HostImageSource source(editor.record);
  for (const int32_t side : {22, 133}) {
    source.SetScaledSize({side, side});
    const auto scale = [&](ResampleMethod method) {
      LProgressScope progress;
      const std::vector<NativeQuad> pixels = ReadPixels(*source.MakeImage(method, progress));
      EXPECT_EQ(pixels.back(), (NativeQuad{200, 200, 200, 255}));
      for (const NativeQuad& pixel : pixels) EXPECT_GT(pixel.red, pixel.alpha < 64 ? -1 : 180);
      return pixels;
    };
    const auto plain = scale(ResampleMethod::kBicubic), smoother = scale(ResampleMethod::kBicubicSmoother),
               sharper = scale(ResampleMethod::kBicubicSharper);
    EXPECT_TRUE(plain != smoother && plain != sharper && smoother != sharper) << side;
  }
}

TEST_F(HostImageSourceTest, FailureOfTheEditorEndsTheReading) {
  FakeEditor editor(kVDImageModeRGB, 4, 4);
  for (int32_t type : {kVDChannelRed, kVDChannelGreen, kVDChannelBlue})
    editor.AddColorChannel(type, std::vector<uint8_t>(16));
  const TMWTrellisHost framework(editor.record.plugin, editor.record.basic_suite);
  HostImageSource source(editor.record);
  source.SetScaledSize({2, 2});
  editor.reads_until_failure = 2;
  LProgressScope progress;
  EXPECT_THROW(source.MakeImage(ResampleMethod::kBicubic, progress), QZErrException);
  EXPECT_EQ(source.GetScaledSize(), (ImageSize{4, 4}));

  editor.document.composite = editor.document.composite->next;  // without blue
  EXPECT_THROW(source.MakeImage(ResampleMethod::kBicubic, progress), NanoTrellis::OperationFailedException);
}

std::vector<uint8_t> NativeBytes(const std::u16string& text) {
  const auto* bytes = reinterpret_cast<const uint8_t*>(text.c_str());
  return {bytes, bytes + (text.size() + 1) * 2};
}

TEST_F(HostImageSourceTest, KnowsNamesAndTexts) {
  const int held = CountHeldObjects();
  FakeEditor editor(kVDImageModeRGB, 1, 1);
  const TMWTrellisHost framework(editor.record.plugin, editor.record.basic_suite);
  EXPECT_EQ(HostImageSource(editor.record).GetDocumentName(), u"poster.png");
  editor.data[kVDPropertyDocumentName] = NativeBytes(u"/home/me/Plakat ä.png");
  editor.data[kVDPropertyCaption] = {0x1C, 2, 5, 0, 4, 'B', 'o', 'a', 't', 0x1C, 2, 120, 0, 9, 'C'};  // cut off
  const HostImageSource source(editor.record);
  EXPECT_EQ(source.GetDocumentName(), u"Plakat ä.png");
  EXPECT_EQ(source.GetText(DocText::kTitle), u"Boat");
  editor.data[kVDPropertyTitle] = NativeBytes(u"Boats at dusk");
  EXPECT_EQ(source.GetText(DocText::kTitle), u"Boats at dusk");
  EXPECT_EQ(source.GetText(DocText::kFileInfoTitle), u"Boat");
  EXPECT_TRUE(source.GetText(DocText::kCaption).IsEmpty());
  EXPECT_EQ(CountHeldObjects(), held);
}

TEST_F(HostImageSourceTest, KeepsRecordsInTheDocument) {
  const int held = CountHeldObjects();
  FakeEditor editor(kVDImageModeRGB, 1, 1);
  const TMWTrellisHost framework(editor.record.plugin, editor.record.basic_suite);
  HostImageSource source(editor.record);
  EXPECT_EQ(source.ReadRecord(DocumentRecord::kOutput), nullptr);
  editor.refuses_writing = true;
  for (DocumentRecord record : {DocumentRecord::kSlices, DocumentRecord::kOutput})
    EXPECT_THROW(source.WriteRecord(record, MemBlock({1, 2, 3})), QZErrException);
  EXPECT_FALSE(source.WasModified());
  EXPECT_EQ(editor.record.document_changed, 0);

  editor.refuses_writing = false;
  for (const std::vector<uint8_t>& bytes : {std::vector<uint8_t>{1, 2, 3}, std::vector<uint8_t>{4, 5}}) {
    for (DocumentRecord record : {DocumentRecord::kSlices, DocumentRecord::kOutput}) {
      EXPECT_TRUE(source.WriteRecord(record, MemBlock(bytes)));
      EXPECT_THAT(source.ReadRecord(record)->GetBytes(), testing::ElementsAreArray(bytes));
    }
  }
  EXPECT_TRUE(editor.resources.contains(VD_CODE('t', 'e', 's', 'm')));
  EXPECT_TRUE(editor.data.contains(kVDPropertySlices));
  EXPECT_EQ(editor.record.document_changed, 1);
  EXPECT_FALSE(source.DeleteRecord(DocumentRecord::kSlices));
  EXPECT_TRUE(source.DeleteRecord(DocumentRecord::kOutput));
  EXPECT_THAT(editor.resources, IsEmpty());
  EXPECT_EQ(CountHeldObjects(), held);
}

TEST_F(HostImageSourceTest, FindsTheSelectedSlice) {
  FakeEditor editor(kVDImageModeRGB, 100, 100);
  const TMWTrellisHost framework(editor.record.plugin, editor.record.basic_suite);
  const HostImageSource source(editor.record);
  Vireo::SliceList slices;
  slices.SetBounds({0, 0, 100, 100});
  Vireo::Slice left(SliceID(12), SliceGroupID(12), ESliceType::kImage, {0, 0, 50, 100});
  left.SetOrigin(ESliceOrigin::kUser);
  slices.AddSlice(left);
  EXPECT_THAT(source.GetSelectedSlices(slices), IsEmpty());
  editor.numbers[kVDPropertySelectedSliceID] = 12;
  EXPECT_THAT(source.GetSelectedSlices(slices), ElementsAre(SliceID(12)));
  editor.numbers[kVDPropertySelectedSliceID] = 99;  // was automatic, and has another ID now
  editor.numbers[kVDPropertySelectedSliceNumber] = 2;
  EXPECT_EQ(source.GetSelectedSlices(slices).size(), 1u);
  EXPECT_NE(source.GetSelectedSlices(slices)[0], SliceID(12));
}

}  // namespace
