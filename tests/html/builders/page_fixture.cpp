#include "tests/html/builders/page_fixture.h"

#include <png.h>

#include "foundation/files/safe_file_writer.h"
#include "foundation/text/native_text.h"
#include "html/builders/builder_factory.h"
#include "html/page/page_slices.h"
#include "html/page/side_files.h"
#include "html/tree/html_writer.h"
#include "imaging/core/image/image.h"
#include "imaging/core/register_core.h"
#include "tests/screenshot.h"

namespace {

// Neighbours differ, so that an image that is moved by one pixel shows everywhere.
std::vector<uint32_t> MakePixels(const GRect& bounds) {
  std::vector<uint32_t> pixels;
  for (uint32_t y = uint32_t(bounds.top); y < uint32_t(bounds.bottom); y++)
    for (uint32_t x = uint32_t(bounds.left); x < uint32_t(bounds.right); x++)
      pixels.push_back(0xFF000000 | (x * 7919 % 256) << 16 | (y * 4729 % 256) << 8 | (x + y) / 4 % 256);
  return pixels;
}

void WritePNG(const std::string& path, const GRect& bounds) {
  png_image image{};
  image.version = PNG_IMAGE_VERSION;
  image.width = png_uint_32(bounds.Width());
  image.height = png_uint_32(bounds.Height());
  image.format = PNG_FORMAT_BGRA;
  EXPECT_TRUE(png_image_write_to_file(&image, path.c_str(), 0, MakePixels(bounds).data(), 0, nullptr));
}

std::vector<uint32_t> ReadPNG(const std::string& path) {
  png_image image{};
  image.version = PNG_IMAGE_VERSION;
  EXPECT_TRUE(png_image_begin_read_from_file(&image, path.c_str()));
  image.format = PNG_FORMAT_BGRA;
  std::vector<uint32_t> pixels(size_t(image.width) * image.height);
  EXPECT_TRUE(png_image_finish_read(&image, nullptr, pixels.data(), 0, nullptr));
  return pixels;
}

}  // namespace

void PageTest::SetUpTestSuite() { RegisterImagingCore(); }

PageTest::PageTest() {
  settings_.line_endings = LineEndings::kUnix;
  document_.SetImage(CImage(kCanvas.Width(), kCanvas.Height()));
}

StateImageTable PageTest::WriteImages(const std::vector<Vireo::Slice>& cells) {
  WriteSpacerGIF(FilePath(folder_, "spacer.gif"));
  StateImageTable images = {{SpacerFileKey(), {u"spacer", u"spacer.gif", u""}}};
  for (const Vireo::Slice& cell : cells) {
    if (cell.GetType() == ESliceType::kNoImage) continue;
    std::string name = "image_" + std::to_string(images.size());
    WritePNG(folder_.GetText() + name + ".png", cell.GetBounds());
    images[{.slice = cell}] = {NativeToWString(name), NativeToWString(name + ".png"), u""};
  }
  return images;
}

std::string PageTest::WritePage(const std::vector<SliceID>& selected) {
  FilePath path(folder_, "page.html");
  Vireo::TargetGenerationContext context(document_, path, u"page.html");
  StateImageTable images = WriteImages(MakeSliceListForSave(document_.GetSliceLists(), u"page.html", selected));
  StSafeFileWriter writer(path, std::endian::little);
  Vireo::WriteHtml(writer.GetStream(), Vireo::CreateHtmlTreeBuilder(context, settings_, selected)->BuildPage(images),
                   settings_);
  writer.Commit();
  return Read(path);
}

int PageTest::CountWrongPixels() {
  GRect window = kCanvas;
  window.right += 200;
  EXPECT_TRUE(Run(ScreenshotCommand("page.html", window.Width(), window.Height())));
  const std::vector<uint32_t> expected = MakePixels(kCanvas), shown = ReadPNG(folder_.GetText() + "shot.png");
  if (shown.size() != size_t(window.Area())) return int(expected.size());
  int count = 0;
  for (size_t i = 0; i < expected.size(); i++) {
    const size_t x = i % size_t(kCanvas.Width()), y = i / size_t(kCanvas.Width());
    count += shown[y * size_t(window.Width()) + x] != expected[i];
  }
  return count;
}

bool PageTest::Run(const std::string& command) {
  return system(("cd '" + folder_.GetText() + "' && " + command).c_str()) == 0;
}
