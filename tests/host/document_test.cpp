#include <gmock/gmock.h>
#include <lcms2.h>

#include <cmath>
#include <csignal>
#include <memory>

#include "host/big_endian.h"
#include "host/documents/document_file.h"
#include "host/documents/exif_block.h"
#include "host/documents/json_text.h"
#include "host/documents/picture_import.h"
#include "host/failure.h"
#include "host/interrupt.h"
#include "tests/host/fake_plugin.h"
#include "tests/linear_pictures.h"

namespace {

std::vector<int> GetPixel(const Picture& picture, int x, int y) {
  const uint8_t* pixel = picture.Row(y) + x * 4;
  return {pixel[0], pixel[1], pixel[2], pixel[3]};
}

TEST(PictureImport, BringsEveryKindToRGBA) {
  const TestFolder folder;
  const struct {
    std::string name;
    std::string arguments;
    std::vector<int> pixel;
  } kCases[] = {
      {"rgb.png", "-size 3x2 xc:'#204060'", {32, 64, 96, 255}},
      {"alpha.png", "-size 3x2 xc:'#20406080'", {32, 64, 96, 128}},
      {"cut-away.png", "-size 3x2 xc:'#20406000'", {0, 0, 0, 0}},
      {"deep.png", "-size 3x2 xc:'#204060' -define png:bit-depth=16 -depth 16", {32, 64, 96, 255}},
      {"palette.png", "-size 3x2 xc:'#204060' -define png:color-type=3", {32, 64, 96, 255}},
      {"grey.png", "-size 3x2 xc:'#404040' -define png:color-type=0", {64, 64, 64, 255}},
      {"interlaced.png", "-size 3x2 xc:'#204060' -interlace PNG", {32, 64, 96, 255}},
      {"grey.jpg", "-size 3x2 xc:'#404040' -colorspace gray", {64, 64, 64, 255}},
      {"inks.jpg", "-size 3x2 xc:white -colorspace cmyk", {255, 255, 255, 255}},
  };
  for (const auto& [name, arguments, pixel] : kCases) {
    const Picture picture = MakeDocument(folder.MakePicture(name, arguments)).frames[0].picture;
    EXPECT_EQ(picture.width, 3) << name;
    EXPECT_EQ(GetPixel(picture, 2, 1), pixel) << name;
  }
}

// A renderer's shadows: as many tones as sRGB has, and each the one that belongs there.
TEST(PictureImport, KeepsTheDarkTonesOfLinearPictures) {
  constexpr int kWidth = 2048, kStep = 4;  // the darkest eighth
  std::vector<double> samples;
  std::string ramp = "P2 " + std::to_string(kWidth) + " 1 65535\n";
  for (int x = 0; x < kWidth; ++x) {
    samples.insert(samples.end(), 3, x * kStep / 65535.0);
    ramp += std::to_string(x * kStep) + "\n";
  }
  const std::unique_ptr<cmsToneCurve, decltype(&cmsFreeToneCurve)> curve(cmsBuildGamma(nullptr, 1), cmsFreeToneCurve);
  cmsToneCurve* const curves[] = {curve.get(), curve.get(), curve.get()};
  const cmsCIExyY white = {0.3127, 0.329, 1};
  const cmsCIExyYTRIPLE primaries = {{0.64, 0.33, 1}, {0.3, 0.6, 1}, {0.15, 0.06, 1}};
  const std::unique_ptr<void, decltype(&cmsCloseProfile)> linear(cmsCreateRGBProfile(&white, &primaries, curves),
                                                                 cmsCloseProfile),
      srgb(cmsCreate_sRGBProfile(), cmsCloseProfile);
  const std::unique_ptr<void, decltype(&cmsDeleteTransform)> transform(
      cmsCreateTransform(linear.get(), TYPE_RGB_DBL, srgb.get(), TYPE_RGB_DBL, INTENT_RELATIVE_COLORIMETRIC, 0),
      cmsDeleteTransform);
  cmsDoTransform(transform.get(), samples.data(), samples.data(), kWidth);

  const TestFolder folder;
  const std::string gradient = folder.MakeText("ramp.pgm", ramp);
  for (const std::string kind : {"0 ", "2 ", "2 -interlace PNG "}) {
    const std::string linear =
        folder.MakePicture("linear.png", gradient + " -define png:bit-depth=16 -define png:color-type=" + kind);
    ASSERT_EQ(std::system((kMakeLinear + linear).c_str()), 0);
    const Picture picture = ReadPicture(linear);
    double largest = 0;
    for (int x = 0; x < kWidth; ++x)
      largest = std::max(largest, std::abs(picture.Row(0)[x * 4] - 255 * samples[size_t(x) * 3]));
    EXPECT_LT(largest, 0.51) << kind;
  }
}

// A TIFF block with one entry: the orientation.
std::string MakeExif(char orientation) {
  using namespace std::string_literals;
  return "Exif\0\0MM\0\x2a\0\0\0\x08\0\x01\x01\x12\0\x03\0\0\0\x01\0"s + orientation + "\0\0\0\0\0\0"s;
}

// Small files that would keep the program busy for hours.
TEST(PictureImport, CostsNoMoreThanThePictureIsWorth) {
  constexpr size_t kEntries = 60000, kTextLength = 1 << 20, kTextPlace = 10 + 12 * kEntries;
  BigEndianWriter exif;
  exif.PutText("MM");
  exif.Put16(42);
  exif.Put32(8);
  exif.Put16(kEntries);
  for (size_t i = 0; i < kEntries; ++i) {
    exif.Put32(0x10E0002);  // the caption, in ASCII
    exif.Put32(kTextLength);
    exif.Put32(kTextPlace);
  }
  exif.PutText(std::string(kTextLength, '\xE9'));
  EXPECT_EQ(ReadExifNotes(exif.Take()).texts.caption.size(), 2 * kTextLength);

  const TestFolder folder;
  std::string jpeg = ReadText(folder.MakePicture("a.jpg", "-size 32x16 xc:gray -interlace JPEG"));
  const size_t last_scan = jpeg.rfind("\xFF\xDA"), end = jpeg.size() - 2;
  const std::string scan = jpeg.substr(last_scan, end - last_scan);
  for (int i = 0; i < 600; ++i) jpeg.insert(last_scan, scan);
  EXPECT_THROW(ReadPicture(folder.MakeText("b.jpg", jpeg)), Failure);
}

TEST(PictureImport, EndsWhenTheUserPressesControlC) {
  const TestFolder folder;
  const std::string png = folder.MakePicture("a.png", "-size 9x9 xc:red"),
                    jpeg = folder.MakePicture("a.jpg", "-size 9x9 xc:red");
  CatchInterrupts();
  std::raise(SIGINT);
  EXPECT_THROW(ReadPicture(png), Canceled);
  EXPECT_THROW(ReadPicture(jpeg), Canceled);
  CatchInterrupts();
  std::signal(SIGINT, SIG_DFL);
}

TEST(PictureImport, TurnsPhotographsUpright) {
  const TestFolder folder;
  const std::string plain =  // dark but for its top left corner
      ReadText(folder.MakePicture("a.jpg", "-size 32x16 xc:black -fill white -draw 'rectangle 0,0 7,7' -quality 100"));
  const struct {
    char orientation;
    int width;
    int x, y;  // where that corner belongs
  } kCases[] = {{1, 32, 0, 0}, {2, 32, 31, 0}, {3, 32, 31, 15}, {4, 32, 0, 15},
                {5, 16, 0, 0}, {6, 16, 15, 0}, {7, 16, 15, 31}, {8, 16, 0, 31}};
  for (const auto& [orientation, width, x, y] : kCases) {
    const std::string exif = MakeExif(orientation);
    const std::string marker = std::string("\xFF\xE1\0", 3) + char(exif.size() + 2) + exif;
    const std::string jpeg = folder.MakeText("b.jpg", plain.substr(0, 2) + marker + plain.substr(2));
    for (const std::string& file : {jpeg, folder.MakePicture("b.png", jpeg)}) {
      const Picture picture = ReadPicture(file);
      EXPECT_EQ(picture.width, width) << file << int(orientation);
      EXPECT_GT(GetPixel(picture, x, y)[0], 250) << file << int(orientation);
    }
  }
}

TEST(PictureImport, PrefersTheTextsOfEditorsToThoseOfCameras) {
  const TestFolder folder;
  const std::string exif = " -EXIF:ImageDescription=CAMERA -EXIF:Artist=Ann -EXIF:Copyright=Ann",
                    iptc = " -IPTC:Caption-Abstract=Dusk -IPTC:By-line=Bo -IPTC:By-line=Cy -IPTC:CopyrightNotice=Bo",
                    xmp = " -XMP-dc:Description=Evening -XMP-dc:Creator=Di -XMP-dc:Creator=Änne";
  const struct {
    std::string file;
    std::string tags;
    std::vector<std::string> texts;
  } kCases[] = {
      {"a.jpg", exif, {"CAMERA", "Ann", "Ann"}},
      {"a.jpg", exif + iptc, {"Dusk", "Bo; Cy", "Bo"}},
      {"a.jpg", exif + iptc + xmp, {"Evening", "Di; Änne", "Bo"}},
      {"a.jpg", xmp + " -XMP-dc:Rights=Di", {"Evening", "Di; Änne", "Di"}},
      {"a.png", exif + xmp, {"Evening", "Di; Änne", "Ann"}},
      {"a.png", exif + xmp + " -PNG:Description=Night", {"Night", "Di; Änne", "Ann"}},
      {"a.png", exif + iptc, {"Dusk", "Bo; Cy", "Bo"}},
  };
  for (const auto& [file, tags, expected] : kCases) {
    const std::string path = folder.MakePicture(file, "-size 1x1 xc:red");
    ASSERT_EQ(std::system(("exiftool -q -q -overwrite_original" + tags + " " + path).c_str()), 0);
    const std::string as_png = file == "a.jpg" ? folder.MakePicture("copy.png", path) : path;
    for (const std::string& copy : {path, as_png}) {
      const auto [caption, author, copyright] = ReadPicture(copy).texts;
      EXPECT_EQ((std::vector{caption, author, copyright}), expected) << copy << tags;
    }
  }
}

TEST(PictureImport, RefusesDamagedFiles) {
  const TestFolder folder;
  for (const std::string name : {"a.png", "a.jpg"}) {
    const std::string whole = ReadText(folder.MakePicture(name, "-size 200x200 plasma:red-blue"));
    for (const size_t length : {size_t(0), size_t(1), size_t(30), whole.size() / 2, whole.size() - 40})
      EXPECT_THROW(ReadPicture(folder.MakeText(name, whole.substr(0, length))), Failure) << name << " " << length;
  }
}

TEST(PictureImport, ReadsLargePNG) {
  const TestFolder folder;
  const std::pair<std::string, std::string> kCases[] = {
      {"1200x900", "-quality 14"},
      {"1200x900", "-quality 15 -alpha set -channel A -evaluate set 50%"},
      {"1200x900", "-quality 15 -colorspace gray"},
      {"300x250", "-interlace PNG"},
      {"300x250", "-depth 16"}};
  for (const auto& [size, kind] : kCases) {
    const std::string path =
        folder.MakePicture("a.png", "-seed 1 -size " + size + " xc: +noise Random -depth 8 -set Author Ann " + kind);
    const std::string expected = ReadText(folder.MakePicture("a.rgba", path + " -depth 8"));
    const Picture picture = ReadPicture(path);
    EXPECT_TRUE(std::ranges::equal(picture.rgba, expected, {}, {}, [](char sample) { return uint8_t(sample); }))
        << kind;
    EXPECT_EQ(picture.texts.author, "Ann") << kind;  // stands behind the pixels
    std::string damaged = ReadText(path);
    damaged[damaged.size() / 2] ^= 1;
    EXPECT_THROW(ReadPicture(folder.MakeText("a.png", damaged)), Failure) << kind;
  }
}

TEST(PictureImport, TellsThatAPictureMayBeDamaged) {
  const TestFolder folder;
  std::string jpeg = ReadText(folder.MakePicture("a.jpg", "-size 32x16 xc:red"));
  EXPECT_THAT(MakeDocument(folder / "a.jpg").warnings, testing::IsEmpty());
  jpeg.insert(jpeg.size() - 2, 20, 'a');  // before the end marker
  folder.MakeText("a.jpg", jpeg);
  folder.MakeText("b.json", R"({"layers": [{"file": "a.jpg"}, {"file": "a.jpg"}]})");
  EXPECT_THAT(MakeDocument(folder / "a.jpg").warnings, testing::ElementsAre("the picture may be damaged"));
  EXPECT_THAT(ReadDocumentFile(folder / "b.json").warnings, testing::ElementsAre("a.jpg may be damaged"));
}

TEST(PictureImport, TellsThatAPictureIsAnimated) {
  const TestFolder folder;
  std::string png = ReadText(folder.MakePicture("a.png", "-size 32x16 xc:red"));
  EXPECT_THAT(MakeDocument(folder / "a.png").warnings, testing::IsEmpty());
  png.insert(png.size() - 12, std::string("\0\0\0\0fdAT\xF5\xB3\xFF\x96", 12));  // before the last chunk
  EXPECT_THAT(MakeDocument(folder.MakeText("a.png", png)).warnings,
              testing::ElementsAre("the picture is animated, but only its first frame is taken"));
}

TEST(DocumentFile, BuildsLayersFramesAndSlices) {
  const TestFolder folder;
  folder.MakePicture("red.png", "-size 10x8 xc:red");
  folder.MakePicture("blue.png", "-size 4x4 xc:blue");
  const Document document = ReadDocumentFile(folder.MakeText("page.json", R"({
    "title": "Page",
    "layers": [{"file": "red.png"}],
    "frames": [{}, {"file": "blue.png", "left": 8, "top": -2, "opacity": 50, "delay": 25, "disposal": "keep"}],
    "channels": [{"name": "Face", "file": "blue.png"}],
    "slices": [{"width": 5, "name": "nav", "link": "a.html"}, {"left": 5, "text": "Hi", "settings": "x"},
               {"left": 5, "top": 4, "settings": "x"}]
  })"));
  EXPECT_EQ(document.width, 10);
  ASSERT_EQ(document.frames.size(), 2u);
  EXPECT_EQ(GetPixel(document.frames[0].picture, 9, 1), (std::vector{255, 0, 0, 255}));
  EXPECT_EQ(GetPixel(document.frames[1].picture, 9, 1), (std::vector{128, 0, 128, 255}));
  EXPECT_EQ(GetPixel(document.frames[1].picture, 9, 2), (std::vector{255, 0, 0, 255}));
  EXPECT_EQ(document.frames[1].delay, 25);
  EXPECT_EQ(document.alphas[0].mask.samples.size(), 80u);
  ASSERT_EQ(document.slices.size(), 3u);
  EXPECT_EQ(document.slices[0].height, 8);
  EXPECT_FALSE(document.slices[1].has_image);
  EXPECT_EQ(document.slices[1].group, document.slices[2].group);
}

TEST(DocumentFile, AMaskOfSixteenBitsSteersAsOneOfEight) {
  const TestFolder folder;
  const std::string gray = "-size 4x4 xc:'#404040' -define png:bit-depth=";
  for (const std::string depth : {"8", "16"})
    ASSERT_EQ(std::system((kMakeLinear + folder.MakePicture(depth + ".png", gray + depth)).c_str()), 0);
  const Document document = ReadDocumentFile(folder.MakeText("page.json", R"({
    "layers": [{"file": "8.png"}], "text-mask": "8.png", "vector-mask": "16.png"})"));
  EXPECT_EQ(document.text_mask.samples, document.vector_mask.samples);
}

TEST(DocumentFile, IsAsLargeAsWhatReachesIntoIt) {
  const TestFolder folder;
  folder.MakePicture("red.png", "-size 10x8 xc:red");
  const std::pair<const char*, std::pair<int, int>> kCases[] = {
      {R"({"layers": [{"file": "red.png", "left": -3, "top": 2}]})", {7, 10}},
      {R"({"frames": [{"file": "red.png", "top": -8}, {"file": "red.png", "left": -3}]})", {7, 8}},
  };
  for (const auto& [text, size] : kCases) {
    const Document document = ReadDocumentFile(folder.MakeText("page.json", text));
    EXPECT_EQ(std::pair(document.width, document.height), size) << text;
  }
}

TEST(DocumentFile, ShowsAllLayersOfAFrameWhoseLowestSlidesIn) {
  const TestFolder folder;
  folder.MakePicture("red.png", "-size 10x8 xc:red");
  folder.MakePicture("blue.png", "-size 4x4 xc:blue");
  const Document document = ReadDocumentFile(folder.MakeText("page.json", R"({"frames": [
    {"file": "red.png", "left": -10, "layers": [{"file": "blue.png"}]},
    {"file": "red.png", "left": -5, "layers": [{"file": "blue.png", "left": 6}]},
    {"file": "red.png"}]})"));
  EXPECT_EQ(GetPixel(document.frames[0].picture, 3, 3), (std::vector{0, 0, 255, 255}));
  EXPECT_EQ(GetPixel(document.frames[1].picture, 9, 3), (std::vector{0, 0, 255, 255}));
}

TEST(DocumentFile, WarnsOfWhatItLeavesOut) {
  const TestFolder folder;
  folder.MakePicture("red.png", "-size 10x8 xc:red");
  const Document document = ReadDocumentFile(folder.MakeText("page.json", R"({
    "layers": [{"file": "red.png", "opactiy": 20}], "slices": [{"href": "/"}], "_note": "mine"})"));
  EXPECT_THAT(document.warnings, testing::ElementsAre("layers[0].opactiy is left out: did you mean \"opacity\"?",
                                                      "slices[0].href is left out"));
}

TEST(UpdatedText, LooksAsItsAuthorWroteIt) {
  const struct {
    const char *text, *now, *updated;
  } kCases[] = {
      {R"({"a": "x,\"}", "b":[1,2]})", R"({"a": "x,\"}", "b": [1, 3], "c": {"d": 4, "e": 5}})",
       R"({"a": "x,\"}", "b":[1,3], "c": {"d": 4, "e": 5}})"},
      {"{\n\t\"a\" : 1 ,\n\n\t\"b\": 2\n}\n", R"({"a": 2, "c": 3})", "{\n\t\"a\" : 2 ,\n\n\t\"c\": 3\n}\n"},
      {R"({"a": 1, "b": 2})", R"({"b": 2})", R"({"b": 2})"},
      {R"([{"a": 1},
 {"b": 2}])",
       R"([{"c": 3}, {"a": 1, "d": 4}, {}])", R"([{"c": 3},
 {"a": 1, "d": 4},
 {}])"},
      {R"({"a": [ ], "b": {}, "c": [1, 2]})", R"({"a": [], "b": {"d": [1]}, "c": [2]})",
       R"({"a": [ ], "b": {"d": [1]}, "c": [2]})"},
  };
  for (const auto& [text, now, updated] : kCases) EXPECT_EQ(UpdateText(text, JSON::parse(now)), updated);
}

TEST(DocumentFile, SaysWhereAMistakeStands) {
  const TestFolder folder;
  folder.MakePicture("red.png", "-size 10x8 xc:red");
  const std::pair<std::string, const char*> kCases[] = {
      {"{", "parse error at line 1"},
      {"[]", "must be a group of values"},
      {"{}", "it shows nothing"},
      {R"({"layers": [{"file": 5}]})", "layers[0].file must be a text"},
      {R"({"layers": [{"file": "red.png"}, {"file": "none.png"}]})", "none.png: can't be read"},
      {R"({"layers": [{"file": "red.png", "left": -10}]})", "it shows nothing"},
      {R"({"layers": [{"file": "red.png"}], "slices": [{"left": 10}]})", "slices[0].left must lie between 0 and 9"},
      {R"({"layers": [{"file": "red.png"}], "records": {"tpom": ["!"]}})", "records.tpom is damaged"},
      {std::string(1000, '['), "it is nested too deeply"},
  };
  for (const auto& [text, problem] : kCases) {
    try {
      ReadDocumentFile(folder.MakeText("page.json", text));
      ADD_FAILURE() << text;
    } catch (const Failure& failure) {
      EXPECT_THAT(failure.what(), testing::HasSubstr(problem));
    }
  }
}

}  // namespace
