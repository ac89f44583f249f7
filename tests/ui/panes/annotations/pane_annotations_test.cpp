#include "ui/panes/annotations/pane_annotations.h"

#include <gmock/gmock.h>

#include "tests/document/fake_source.h"

namespace {

ZString Text(const char* text) { return ZString(NanoTrellis::UnicodeString(text)); }

std::string Join(const Annotations& lines) {
  std::string text;
  for (const AnnotationLine& line : lines) text += line.left.ToNativeString() + "|" + line.right.ToNativeString() + "/";
  return text;
}

TEST(DownloadTime, AddsTheTimeToConnect) {
  const struct {
    int64_t bytes;
    int32_t speed;
    const char* text;
  } cases[] = {{0, 9600, "1 sec @ 9600 baud"},
               {2880, 33600, "2 sec @ 28.8 Kbps"},
               {-1, 28800, "-- sec @ 28.8 Kbps"},
               {10'240'000'000, 1000000, "100001 sec @ 1 Mbps"}};
  for (const auto& [bytes, speed, text] : cases)
    EXPECT_EQ(DownloadTimeText(bytes, FindDownloadRate(speed)).ToNativeString(), text);
}

TEST(Annotations, TellWhatTheSlicesHaveInCommon) {
  const auto make = [](FileFormat format, int32_t lossy = 0) {
    TargetSettings settings = MakeDefaultSettings(format);
    settings.reduction_algorithm = ReductionAlgorithm::kAdaptive;
    settings.dither_algorithm = DitherAlgorithm::kDiffusion;
    settings.dither_percent = 88;
    settings.quality = 30;
    settings.lossy = lossy;
    return settings;
  };
  const TargetSettings gif = make(FileFormat::kGIF), lossy = make(FileFormat::kGIF, 5), jpeg = make(FileFormat::kJPEG);
  TargetSettings svg;
  svg.file_format = FileFormat::kSVG;
  svg.extra_options.Set("svgDecimals", 5);
  const SliceID one{1}, two{2}, unknown{3};
  const struct {
    TargetSettings first, second;
    std::vector<SliceID> selection;
    const char* text;
  } cases[] = {
      {gif, jpeg, {one}, "GIF|88% dither/1.5K|Adaptive palette/1 sec @ 28.8 Kbps|64 colors/"},
      {lossy, jpeg, {one}, "GIF|88% dither/1.5K|Adaptive palette/1 sec @ 28.8 Kbps|64 colors, 5 lossy/"},
      {lossy, gif, {one, two}, "GIF|88% dither/3K|Adaptive palette/2 sec @ 28.8 Kbps|-- colors/"},
      {gif, jpeg, {two}, "JPEG|30 quality/1.5K|/1 sec @ 28.8 Kbps|/"},
      {svg, jpeg, {one}, "SVG|5 decimal places/1.5K|/1 sec @ 28.8 Kbps|/"},
      {gif, jpeg, {one, two}, "Mixed: \"a\"|/3K|/2 sec @ 28.8 Kbps|/"},
      {gif, jpeg, {}, "No selection: \"a\"|/--|/-- sec @ 28.8 Kbps|/"},
  };
  Vireo::SliceList slices;
  for (SliceID id : {one, two, unknown})
    slices.AddSlice(MakeSlice(id.value, id.value, kLeftHalf.MovedBy({0, 100 * id.value})));
  const KnownResults results{[&](SliceID id) { return id == unknown ? std::nullopt : std::optional<int64_t>(1536); },
                             [](SliceGroupID group) { return 64 * group.value; }};
  for (const auto& [first, second, selection, text] : cases) {
    COptimizationSettings settings;
    settings.SetTargetSettings(first, SliceGroupID{1});
    settings.SetTargetSettings(second, SliceGroupID{2});
    const PaneTargetInfo info = ComputeTargetInfo(slices, settings, selection, results);
    EXPECT_EQ(Join(AnnotateOptimized(info, Text("a"), !selection.empty(), FindDownloadRate(0))), text);
  }
  EXPECT_EQ(Join(AnnotateOriginal(Text("a"), 1843200)), "Original: \"a\"|/1.76M|/|/");
}

TEST(Annotations, LeaveOutRightTextsWithoutRoom) {
  const Annotations lines{{{Text("a"), Text("bbb")}, {Text("cccccccccc"), Text("d")}, {{}, Text("e")}}};
  const auto lay_out = [&](int32_t width) {
    std::string places;
    for (const auto& [text, start] : LayOutAnnotations(
             lines, {0, 0, width, 46}, [](const ZString& text) { return 10 * int32_t(text.GetLength()); }))
      places += text.ToNativeString().substr(0, 1) + std::to_string(start.x) + "," + std::to_string(start.y) + " ";
    return places;
  };
  EXPECT_EQ(lay_out(144), "a5,14 b109,14 c5,26 d109,26 e109,38 ");
  EXPECT_EQ(lay_out(143), "a5,14 b108,14 c5,26 e108,38 ");
  EXPECT_EQ(lay_out(120), "a5,14 c5,26 e85,38 ");
}

}  // namespace
