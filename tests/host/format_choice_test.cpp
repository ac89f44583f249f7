// Which format a picture gets when nobody names one, or only half.
#include <gtest/gtest.h>

#include "host/actions/term_values.h"
#include "host/command_line/destination.h"
#include "host/command_line/sources.h"
#include "tests/host/fake_plugin.h"
#include "tests/source_folder.h"

namespace {

class FormatChoice : public testing::Test {
 protected:
  // ImageMagick's arguments for a small photograph.
  const std::string photo_ = (SourceFolder() / "samples/photo.png").string() + " -resize 240x160";

  std::string Choose(const std::string& picture, std::vector<std::string> options) const {
    options.push_back(picture);
    CommandLine command = ParseCommandLine(options);
    ChooseDestination(command.request, false);
    command.request.settings.Check();
    const ActionValue format = command.request.settings.GetFormat(OpenDocument({picture}, DeepColors::kBecomeSRGB));
    return FormatTermValue(*FindTerm(kVDKeyFormat), format).value_or("");
  }

  TestFolder folder_;
};

TEST_F(FormatChoice, SuitsThePicture) {
  const std::string page = "-size 300x200 xc:white -fill none -strokewidth 2 ";
  const std::string letters =
      "-stroke navy -draw 'path \"M10,40 l12,-25 l12,25 m-19,-9 l14,0 M50,40 c40,-20 -30,-30 2,-24 M80,40 l9,-26 "
      "l9,25\"' "
      "-stroke crimson -draw 'path \"M10,90 l17,-25 l12,25 m-19,-9 l14,0 M50,90 c40,-20 -30,-30 2,-24\"' "
      "-stroke '#287' -draw 'circle 220,60 220,90' -stroke '#c70' -draw 'circle 220,130 250,140' ";
  const struct {
    const char* what;
    std::string name, arguments;
    const char* format;
  } kCases[] = {
      {"a photograph", "a.png", photo_, "jpeg"},
      {"as tiny as a flag", "a.png", photo_ + " -resize 16x11!", "png-24"},
      {"with hard transparency", "a.png", photo_ + " -resize 16x11! -background none -extent 16x16", "png-24"},
      {"in greys", "a.png", photo_ + " -colorspace gray", "jpeg"},
      {"tinted", "a.png", photo_ + " -colorspace gray -fill '#204060' -tint 100", "jpeg"},
      {"faded", "a.png", photo_ + " +level 55%,95%", "jpeg"},
      {"on white", "a.png", photo_ + " -background white -gravity center -extent 500x400", "jpeg"},
      {"from a poor JPEG", "a.jpg", photo_ + " -quality 12", "jpeg"},
      {"from a poor JPEG in greys", "a.jpg", photo_ + " -colorspace gray -quality 12", "jpeg"},
      {"a smooth gradient", "a.png", "-size 300x200 -define gradient:angle=120 gradient:'#0af'-'#f0a'", "jpeg"},
      {"out of focus", "a.png", "-size 300x200 gradient:navy-'#bdf' -fill white -draw 'circle 90,90 130,90' -blur 0x9",
       "jpeg"},
      {"a straight gradient", "a.png", "-size 60x200 gradient:white-navy", "png-24"},
      {"one of many colours", "a.png", "-size 400x900 gradient:'#0af'-'#f0a'", "png-8"},
      {"flat colours", "a.png", "-size 300x200 xc:white -fill red -draw 'rectangle 20,20 200,90'", "png-8"},
      {"smooth letters", "a.png", page + letters, "png-8"},
      {"letters on a soft ground", "a.png",
       "-size 300x200 gradient:white-'#dde8f4' -fill none -strokewidth 2 " + letters, "png-8"},
      {"windows with shadows", "a.png",
       "-size 300x200 xc:'#357' \\( +clone -fill black -draw 'rectangle 60,50 220,150' -blur 0x8 \\) -compose multiply "
       "-composite -compose over -fill white -draw 'rectangle 60,44 220,144' -fill none -strokewidth 2 " +
           letters,
       "png-8"},
      {"a screenshot", "a.png", (SourceFolder() / "docs/window-colors.png").string(), "png-8"},
      {"soft transparency", "a.png", "-size 90x90 xc:none -fill red -draw 'circle 45,45 45,10'", "png-24"},
      {"hard transparency", "a.png", "-size 90x90 xc:none -fill red -draw 'rectangle 9,9 45,45'", "png-8"},
  };
  for (const auto& [what, name, arguments, format] : kCases)
    EXPECT_EQ(Choose(folder_.MakePicture(name, arguments), {}), format) << what;
}

TEST_F(FormatChoice, GoesByThePixelsOfAJPEGAndNotByItsName) {
  const std::string drawing = SourceFolder() / "docs/window-colors.png", jpeg = folder_.MakePicture("a.jpg", drawing);
  std::filesystem::copy(jpeg, folder_ / "named.png");
  EXPECT_EQ(Choose(folder_ / "named.png", {}), "jpeg");
  const std::string masked = R"({"text-mask": "a.jpg", "layers": [{"file": ")" + drawing + "\"}";
  EXPECT_EQ(Choose(folder_.MakeText("a.json", masked + "]}"), {}), "png-8");
  EXPECT_EQ(Choose(folder_.MakeText("a.json", masked + R"(, {"file": "a.jpg"}]})"), {}), "jpeg");
}

TEST_F(FormatChoice, FollowsHalfAWord) {
  const std::string photo = folder_.MakePicture("photo.png", photo_);
  const std::string drawing = folder_.MakePicture("drawing.png", "-size 9x9 xc:red");
  const std::string cut_out =
      folder_.MakePicture("cut.png", "-size 90x90 xc:none -fill red -draw 'rectangle 9,9 45,45'");
  const std::string flag = folder_.MakePicture("flag.png", photo_ + " -resize 16x11!");
  const std::string named = folder_ / "new.png";
  const struct {
    std::string picture;
    std::vector<std::string> options;
    const char* format;
  } kCases[] = {
      {photo, {"--out", named}, "png-24"},
      {drawing, {"--out", named}, "png-8"},
      {photo, {"--format", "png"}, "png-24"},
      {drawing, {"--format", "png"}, "png-8"},
      {photo, {"--format", "png", "--colors", "9"}, "png-8"},
      {photo, {"--no-transparency", "--no-interlaced"}, "jpeg"},
      {photo, {"--interlaced"}, "png-8"},
      {cut_out, {"--scale", "100"}, "png-8"},
      {cut_out, {"--scale", "50"}, "png-24"},
      {cut_out, {"--scale", "50", "--colors", "9"}, "png-8"},
      {flag, {"--scale", "400"}, "jpeg"},
      {photo, {"--scale", "6"}, "png-24"},
      {photo, {"--no-interlaced", "--format", "jpeg"}, "jpeg"},
  };
  for (const auto& [picture, options, format] : kCases)
    EXPECT_EQ(Choose(picture, options), format) << picture << " " << testing::PrintToString(options);
}

}  // namespace
