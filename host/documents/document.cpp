#include "host/documents/document.h"

#include <algorithm>

#include "host/documents/color_conversion.h"
#include "host/documents/picture_import.h"

std::string GetLabel(const Slice& slice) { return slice.name.empty() ? std::to_string(slice.id) : slice.name; }

std::vector<std::string> NameSlices(const Document& document, std::span<const int32_t> slices) {
  constexpr std::string_view kAutomaticSlices = "the automatic slices";
  std::vector<std::string> names;
  for (int32_t id : slices) {
    const auto slice = std::ranges::find(document.slices, id, &Slice::id);
    const std::string name(slice == document.slices.end() ? kAutomaticSlices : GetLabel(*slice));
    if (name != kAutomaticSlices || std::ranges::count(names, name) == 0) names.push_back(name);
  }
  return names;
}

bool IsCut(const Document& document) {
  const std::vector<Slice>& slices = document.slices;
  return slices.size() > 1 ||
         (slices.size() == 1 && (slices[0].width < document.width || slices[0].height < document.height));
}

Document MakeDocument(const std::filesystem::path& path, DeepColors deep_colors) {
  Document document;
  document.name = path.filename();
  document.sources = {path};
  document.frames.push_back({.picture = ReadPicture(path, deep_colors)});
  const std::string& warning = document.frames[0].picture.warning;
  if (!warning.empty()) document.warnings.push_back("the picture" + warning);
  FinishFrames(document);
  return document;
}

namespace {

// frame-01.png gives frame.png.
std::string NameWithoutNumber(const std::filesystem::path& path) {
  const std::string stem = path.stem();
  const size_t end = stem.find_last_not_of("0123456789");
  const size_t last = end == std::string::npos ? end : stem.find_last_not_of("-_. ", end);
  const std::string name = last == std::string::npos ? stem : stem.substr(0, last + 1);
  return name + path.extension().string();
}

bool HaveOneProfile(const std::vector<Frame>& frames) {
  return std::all_of(frames.begin(), frames.end(),
                     [&](const Frame& frame) { return frame.picture.profile == frames[0].picture.profile; });
}

void FitToCanvas(Picture& picture, int width, int height) {
  if (picture.width == width && picture.height == height) return;
  Picture canvas(width, height);
  DrawOver(canvas, picture, 0, 0, 1);
  picture.width = width;
  picture.height = height;
  picture.rgba = std::move(canvas.rgba);
}

// Who cuts something out leaves its background under full transparency, and a PNG would publish it.
void ClearHiddenColors(Picture& picture) {
  for (size_t i = 0; i < picture.rgba.size(); i += 4)
    if (picture.rgba[i + 3] == 0) std::fill_n(&picture.rgba[i], 3, uint8_t(0));
}

}  // namespace

Document MakeAnimation(const std::vector<std::filesystem::path>& paths, DeepColors deep_colors) {
  Document document;
  document.name = NameWithoutNumber(paths[0]);
  document.sources = paths;
  for (Picture& picture : ReadPictures(paths, deep_colors)) {
    if (!picture.warning.empty()) document.warnings.push_back(paths[document.frames.size()].string() + picture.warning);
    document.frames.push_back({.picture = std::move(picture)});
  }
  FinishFrames(document);
  return document;
}

void FinishFrames(Document& document) {
  for (const Frame& frame : document.frames) {
    document.width = std::max(document.width, frame.picture.width);
    document.height = std::max(document.height, frame.picture.height);
  }
  if (!HaveOneProfile(document.frames))
    for (Frame& frame : document.frames) ConvertToSRGB(frame.picture);
  for (Frame& frame : document.frames) {
    FitToCanvas(frame.picture, document.width, document.height);
    if (IsOpaque(frame.picture)) continue;
    document.has_transparency = true;
    ClearHiddenColors(frame.picture);
  }
  document.profile = document.frames[0].picture.profile;
  document.resolution = document.frames[0].picture.resolution;
  static_cast<PictureTexts&>(document.texts) = document.frames[0].picture.texts;
}
