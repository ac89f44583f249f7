/*
 * Reads GIF, PNG, JPEG and WBMP files through the format readers and checks pixels, settings,
 * texts, records and layers. The files come from the writers, from generic libraries or from bytes
 * spelled out here, and stay in memory. Read takes a file through a reader from opening to format
 * info, and PixelsOf turns a layer into plain pixels, which are compared with those of the test
 * decoders or with known values. Fails wraps Read for the damaged files, where an exception is a
 * proper outcome.
 */
#include <gtest/gtest.h>
#include <png.h>

#include "formats/gif/gif_reader.h"
#include "formats/jpeg/jpeg_segments.h"
#include "formats/optimized_layer_store.h"
#include "foundation/exceptions.h"
#include "foundation/parallel.h"
#include "imaging/core/animation/animation.h"
#include "imaging/core/layers/pixel_layer.h"
#include "imaging/core/register_core.h"
#include "imaging/editing/image_editor.h"
#include "imaging/editing/register_editing.h"
#include "tests/formats/decoded_picture.h"
#include "tests/formats/jpeg/codec/sample_pictures.h"
#include "tests/formats/sample_images.h"

namespace {

using Bytes = std::vector<uint8_t>;

constexpr FileFormat kFormats[] = {FileFormat::kGIF, FileFormat::kPNG8, FileFormat::kPNG24, FileFormat::kJPEG,
                                   FileFormat::kWBMP};

// Registration runs once, before the first test of the suite, not before each.
class Readers : public testing::Test {
 protected:
  static void SetUpTestSuite() {
    RegisterImagingCore();
    RegisterEditing();
  }
};

struct ReadFile {
  CImage image;
  CFileFormatInfo info;
  ImageResources resources;
  bool has_profile = false;
};

// Opening comes first, because the image is built with the size that the reader then knows.
// Failures pass through as exceptions, which Fails relies on.
ReadFile Read(FileFormat format, std::span<const uint8_t> file) {
  const auto reader = CreateFormat(format);
  // The byte order belongs to the format, so it is looked up and not fixed here.
  SReadStream stream(file, GetFormatDescription(format).byte_order);
  reader->Open(stream);
  ReadFile result{CImage(reader->GetWidth(), reader->GetHeight()), {}, {}};
  LProgressScope progress;
  reader->ReadImage(result.image, progress);
  result.info = *reader->CreateFormatInfo();
  if (reader->HasImageResources()) result.resources = reader->GetImageResources();
  result.has_profile = reader->HasColorProfile();
  return result;
}

// The layer must be a pixel layer; for another kind the cast to a reference throws.
std::vector<NativeQuad> PixelsOf(const CImage& image, int layer = 0) {
  std::vector<NativeQuad> pixels(size_t(image.GetBounds().Area()));
  dynamic_cast<const Tamarind::PixelLayer&>(image.GetLayer(layer))
      .GetPixels()
      .ReadInterleaved(image.GetBounds(), pixels.data(), image.GetWidth() * 4);
  // The colour under a fully transparent pixel can't be seen and may differ between decoders, so
  // it is cleared. Expected pixels need the same treatment before they are compared.
  for (NativeQuad& pixel : pixels)
    if (pixel.alpha == 0) pixel = {};
  return pixels;
}

// The same picture that MakeIndexedImage describes by indexes, but with the colours looked up, for
// formats that store no palette.
CImage MakePixelImage(int width, int height, const ColorTable& colors, const IndexAt& index_at) {
  std::vector<NativeQuad> pixels;
  for (int y = 0; y < height; ++y)
    for (int x = 0; x < width; ++x) pixels.push_back(colors.GetColor(index_at(x, y)));
  CImage image(width, height);
  Tamarind::ImageTileArray array(image.GetBounds(), image.GetColorSpace(), 0, 0, true);
  array.WriteInterleaved(image.GetBounds(), pixels.data(), width * 4);
  image.AddLayer(std::make_unique<Tamarind::PixelLayer>(array));
  return image;
}

// A file of the format with a small picture of two colours, or of many.
Bytes MakeFile(FileFormat format, const TargetSettings& settings, const FormatMetadata& metadata = {}) {
  const ColorTable colors =
      format == FileFormat::kWBMP ? ColorTable{{0, 0, 0, 255}, {255, 255, 255, 255}} : MakePalette(20, 3);
  // Columns in threes plus a product that changes from row to row: with 20 colours, x = 7 and y =
  // 2 give (2 + 14) % 20 = 16.
  const IndexAt index_at = [&](int x, int y) { return (x / 3 + x * y) % colors.GetCount(); };
  if (format == FileFormat::kPNG24 || format == FileFormat::kJPEG)
    return WriteImage(settings, colors, MakePixelImage(37, 11, colors, index_at), metadata);
  return WriteImage(settings, colors, *MakeIndexedImage(37, 11, colors, index_at), metadata);
}

TEST_F(Readers, TakeBackWhatTheWritersWrote) {
  for (FileFormat format : {FileFormat::kGIF, FileFormat::kPNG8, FileFormat::kPNG24})
    for (bool interlaced : {false, true}) {
      SCOPED_TRACE(testing::Message() << int(format) << interlaced);
      TargetSettings settings = MakeDefaultSettings(format);
      settings.interlaced = interlaced;
      const Bytes file = MakeFile(format, settings);
      const ReadFile read = Read(format, file);
      // The reader is measured against another decoder of the same file, not against the source
      // picture.
      std::vector<NativeQuad> expected =
          format == FileFormat::kGIF ? DecodeGif(file).frames.at(0).pixels : DecodePng(file).pixels;
      for (NativeQuad& pixel : expected)
        if (pixel.alpha == 0) pixel = {};
      EXPECT_EQ(PixelsOf(read.image), expected);
      EXPECT_EQ(read.info.settings.interlaced, interlaced);
      EXPECT_TRUE(read.info.settings.transparency);
      if (format != FileFormat::kPNG24) {
        // Entry 3 is the one that MakeFile asks its palette for, so its transparency must survive
        // the way through the file.
        EXPECT_EQ(read.info.settings.color_table.GetColor(3).alpha, 0);
        EXPECT_EQ(read.info.settings.reduction_algorithm, ReductionAlgorithm::kCustom);
      }
    }
  // Two zeros, width 9 and height 2, then two bytes for each row, since nine pixels don't fit into
  // one. In the first row 0x80, 0x80 sets pixels 0 and 8; the second row is black.
  const ReadFile wbmp = Read(FileFormat::kWBMP, Bytes{0, 0, 9, 2, 0x80, 0x80, 0, 0});
  EXPECT_EQ(wbmp.image.GetHeight(), 2);
  const std::vector<NativeQuad> pixels = PixelsOf(wbmp.image);
  EXPECT_EQ(std::ranges::count(pixels, NativeQuad{255, 255, 255, 255}), 2);
  EXPECT_EQ(pixels[8], (NativeQuad{255, 255, 255, 255}));
}

TEST_F(Readers, FindTextsAndRecords) {
  FormatMetadata metadata;
  // Longer than the 255 bytes that one sub-block of a GIF can hold.
  metadata.caption = NanoTrellis::UnicodeString(std::u16string(300, u'é'));
  // Holds characters beyond Latin-1, so a reader or writer with one byte for each character would
  // fail.
  metadata.copyright = NanoTrellis::UnicodeString(u"© 山田 us");
  metadata.output = {.add_copyright = true, .add_exif = true, .add_xmp = true};
  const Bytes packet(301, 'x');
  for (FileFormat format : {FileFormat::kGIF, FileFormat::kPNG8, FileFormat::kJPEG}) {
    SCOPED_TRACE(int(format));
    TargetSettings settings = MakeDefaultSettings(format);
    // Set for all three formats, but only JPEG is asked for quality and progressive scans
    // afterwards.
    settings.quality = 35;
    settings.progressive = true;
    const IndexAt index_at = [](int, int) { return 1; };
    const auto indexed = MakeIndexedImage(9, 9, MakePalette(2), index_at);
    const CImage image = MakePixelImage(9, 9, MakePalette(2), index_at);
    const auto write = [&](CFileFormat& writer, SWriteStream& stream, LProgressScope& progress) {
      ImageResources resources;
      resources.Set(ResourceID::kXMP, VMBuffer(packet));
      resources.Set(ResourceID::kEXIF, VMBuffer(packet));
      writer.SetImageResources(resources);
      // Too long for one JPEG segment, so the reader has to find several chunks. Resources and
      // profile must be set before the image is written.
      writer.SetColorProfile(NewMemBlock(70000));
      writer.WriteImage(format == FileFormat::kJPEG ? image : *indexed, stream, progress);
    };
    const ReadFile read = Read(format, Write(settings, MakePalette(2), write, metadata));
    EXPECT_EQ(read.info.caption, metadata.caption);
    EXPECT_EQ(read.info.copyright, metadata.copyright);
    EXPECT_TRUE(read.info.settings.add_metadata);
    // XMP must come back byte for byte from all three formats; of the Exif record only its
    // presence in a JPEG is checked.
    EXPECT_EQ(read.resources.GetData(ResourceID::kXMP).GetBytes(), packet);
    if (format != FileFormat::kJPEG) continue;
    EXPECT_TRUE(read.resources.Has(ResourceID::kEXIF));
    EXPECT_TRUE(read.has_profile && read.info.settings.embed_icc_profile);
    EXPECT_EQ(read.info.settings.quality, 35);
    EXPECT_TRUE(read.info.settings.progressive);
  }
}

TEST_F(Readers, FindTheRecordsOfOtherEditorVersions) {
  using namespace std::string_view_literals;
  // A URL of odd length, a record that doesn't travel, the copyright flag, and a caption that is cut off.
  const std::string_view text =
      "Vandel 2.5 beta\0"
      "ABCD\x04\x0B\1n\0\0\0\3url\0"
      "7QIM\x04\x0F\0\0\0\0\0\0"
      "7QIM\x04\x0A\0\0\0\0\0\2\1\0"
      "7QIM\x04\x04\0\0\0\0\0\7x"sv;
  // The literal's suffix keeps the zeros inside the text; a plain pointer would end at the first.
  // The URL has a length of 3 and a zero behind it to make it even, while the caption claims 7
  // bytes and has one.
  const Bytes content(text.begin(), text.end());
  const JpegSegmentContent segment = {JpegMarker::kApp13, content};
  const ImageResources resources = ReadJpegSegments({&segment, 1}).resources;
  // The filling byte isn't part of the data, and the reader must skip it to find the next record.
  EXPECT_EQ(resources.GetData(ResourceID::kURL).GetBytes(), (Bytes{'u', 'r', 'l'}));
  EXPECT_TRUE(resources.Has(ResourceID::kCopyrightFlag));
  // The cut record is dropped without an exception, and those before it are kept.
  EXPECT_FALSE(resources.Has(ResourceID::kColorProfile) || resources.Has(ResourceID::kCaption));
}

TEST_F(Readers, AnimationsBecomeLayers) {
  constexpr int kSize = 12, kFrames = 4;
  const ColorTable colors = MakePalette(3, 2);
  CImage document(kSize, kSize);
  document.AddLayer(std::make_unique<Tamarind::PixelLayer>(
      Tamarind::ImageTileArray(document.GetBounds(), document.GetColorSpace(), 0, 255, true)));
  Tamarind::Animation& animation = Tamarind::GetAnimation(document);
  animation.SetLoopCount(3);
  OptimizedLayerStore store;
  for (int i = 0; i < kFrames; ++i) {
    // A document starts out with one frame, so four frames take three insertions.
    if (i > 0) animation.InsertNewFrame();
    // Delays of 0, 5, 10 and 15 differ, so a mix-up of frames would show.
    animation.SetFrameDelay(i, 5 * i);
    // A bar three pixels wide that moves right by one in each frame: columns 1 to 3 in the first,
    // 4 to 6 in the last.
    store.Put(MakeIndexedImage(kSize, kSize, colors, [=](int x, int y) { return x > i && x < i + 4 && y > 3 ? 0 : 2; }),
              kDefaultSliceGroup, i);
  }
  const Bytes file = Write(MakeDefaultSettings(FileFormat::kGIF), colors,
                           [&](CFileFormat& format, SWriteStream& stream, LProgressScope& progress) {
                             // The store supplies the pictures, the document the loop count and
                             // delays.
                             format.WriteAnimation(store, document, kDocumentFrameSet, stream, progress);
                           });
  Bytes ended_otherwise = file;
  // The last byte of a GIF is its trailer, 0x3B. With another value there, the frames before it
  // must still be read.
  ended_otherwise.back() = 0x3C;
  EXPECT_EQ(Read(FileFormat::kGIF, ended_otherwise).image.GetLayerCount(), kFrames);

  ReadFile read = Read(FileFormat::kGIF, file);
  // After reading, the layer of the last frame is the selected one.
  EXPECT_EQ(Tamarind::GetImageEditor(read.image).FindSoleSelectedLayer(), &read.image.GetLayer(kFrames - 1));
  Tamarind::Animation& frames = Tamarind::GetAnimation(read.image);
  ASSERT_EQ(read.image.GetLayerCount(), kFrames);
  EXPECT_EQ(Tamarind::GetImageEditor(read.image).GetSoleSelectedLayerID(), read.image.GetLayerIDAt(kFrames - 1));
  ASSERT_EQ(frames.GetFrameCount(), kFrames);
  EXPECT_EQ(frames.GetLoopCount(), 3);
  const DecodedGif expected = DecodeGif(file);
  for (int i = 0; i < kFrames; ++i) {
    EXPECT_EQ(PixelsOf(read.image, i), expected.frames[size_t(i)].pixels) << i;
    EXPECT_EQ(frames.GetFrameDelay(i), 5 * i);
    frames.SetCurrentFrame(i);
    // Each frame shows its own layer and hides the others, so going to a frame changes which
    // layers are visible.
    for (int layer = 0; layer < kFrames; ++layer) EXPECT_EQ(read.image.GetLayer(layer).IsVisible(), layer == i);
  }
}

// A picture of 13 × 9 pixels from the generic library.
Bytes MakeForeignPng(int color_type, int bit_depth, bool interlaced) {
  png_struct* png = png_create_write_struct(PNG_LIBPNG_VER_STRING, nullptr, nullptr, nullptr);
  png_info* info = png_create_info_struct(png);
  Bytes file;
  png_set_write_fn(
      png, &file,
      [](png_struct* self, png_byte* bytes, size_t size) {
        // The pointer given to png_set_write_fn comes back here, so the file grows in memory.
        Bytes& out = *static_cast<Bytes*>(png_get_io_ptr(self));
        out.insert(out.end(), bytes, bytes + size);
      },
      nullptr);
  // The flag fits as it is: 0 means no interlacing, 1 means Adam7.
  png_set_IHDR(png, info, 13, 9, bit_depth, color_type, interlaced, 0, 0);
  const png_color palette[] = {{1, 2, 3}, {40, 50, 60}, {70, 80, 90}, {200, 100, 0}};
  const png_byte alpha[] = {0, 128};
  if (color_type == PNG_COLOR_TYPE_PALETTE) {
    // One bit can name only two entries. The alpha list covers the first two, one transparent and
    // one half so; entries without a value are opaque.
    png_set_PLTE(png, info, palette, bit_depth == 1 ? 2 : 4);
    png_set_tRNS(png, info, alpha, 2, nullptr);
  }
  // Eight bytes for a pixel are enough for the widest kind, four samples of 16 bits. Narrower
  // kinds use only the start of each row.
  Bytes pixels(9 * 13 * 8);
  for (size_t i = 0; i < pixels.size(); ++i) {
    // At 4 bits a byte holds two indexes, and there are just four entries, so its value is kept to
    // 0 to 3. At 1 or 2 bits any byte is valid, as the palette has an entry for each index.
    const bool few = color_type == PNG_COLOR_TYPE_PALETTE && bit_depth > 2;
    // Of 16-bit samples the generic library makes other numbers than the upper half, except at the ends.
    pixels[i] = bit_depth == 16 ? (i / 2 % 3 == 0 ? 255 : 0) : uint8_t(few ? i * 7 % 4 : i * 37 % 251);
  }
  std::vector<png_byte*> rows;
  // The rows point into the pixels, which must outlive the writing.
  for (size_t y = 0; y < 9; ++y) rows.push_back(pixels.data() + y * 13 * 8);
  png_set_rows(png, info, rows.data());
  // Writes what the info holds, so header, palette and rows have to be set before.
  png_write_png(png, info, PNG_TRANSFORM_IDENTITY, nullptr);
  png_destroy_write_struct(&png, &info);
  return file;
}

TEST_F(Readers, UnderstandEveryKindOfPng) {
  constexpr std::pair<int, int> kKinds[] = {
      {PNG_COLOR_TYPE_GRAY, 1},    {PNG_COLOR_TYPE_GRAY, 2},     {PNG_COLOR_TYPE_GRAY, 4},
      {PNG_COLOR_TYPE_GRAY, 8},    {PNG_COLOR_TYPE_GRAY, 16},    {PNG_COLOR_TYPE_GRAY_ALPHA, 8},
      {PNG_COLOR_TYPE_PALETTE, 1}, {PNG_COLOR_TYPE_PALETTE, 2},  {PNG_COLOR_TYPE_PALETTE, 4},
      {PNG_COLOR_TYPE_RGB, 16},    {PNG_COLOR_TYPE_RGB_ALPHA, 8}};
  for (const auto& [color_type, bit_depth] : kKinds)
    for (bool interlaced : {false, true}) {
      if (interlaced && bit_depth == 16) continue;  // the generic library mixes the passes up
      const Bytes file = MakeForeignPng(color_type, bit_depth, interlaced);
      std::vector<NativeQuad> expected = DecodePng(file).pixels;
      for (NativeQuad& pixel : expected)
        if (pixel.alpha == 0) pixel = {};
      // The PNG8 reader gets the true-colour kinds too: what the file says counts, not the format
      // it was opened as.
      EXPECT_EQ(PixelsOf(Read(FileFormat::kPNG8, file).image), expected)
          << color_type << " " << bit_depth << interlaced;
    }
}

// Only the program's own exception counts as a failure. Another type gets past this and fails the
// test.
bool Fails(FileFormat format, std::span<const uint8_t> file) {
  try {
    Read(format, file);
    return false;
  } catch (const NanoTrellis::RuntimeStringException&) {
    return true;
  }
}

// Files that are cut off fail. Whatever a single byte becomes, there is a picture or a failure; the sanitisers watch.
TEST_F(Readers, SurviveDamagedFiles) {
  SetParallelThreads(1);
  for (FileFormat format : kFormats) {
    SCOPED_TRACE(int(format));
    const Bytes sound = MakeFile(format, MakeDefaultSettings(format));
    // If the sound file failed already, the checks below would prove nothing.
    ASSERT_FALSE(Fails(format, sound));
    const size_t spare = format == FileFormat::kGIF || format == FileFormat::kWBMP ? 0 : 4;  // behind the picture
    // With 4 spare bytes, a file of 500 must fail at each length from 0 to 495; longer cuts aren't
    // tried.
    const size_t needed = sound.size() - spare;
    for (size_t size = 0; size < needed; ++size) EXPECT_TRUE(Fails(format, std::span(sound).first(size))) << size;
    for (size_t i = 0; i < sound.size(); ++i)
      for (int change : {0x01, 0x10, 0x80, 0xFF}) {
        Bytes file = sound;
        file[i] = uint8_t(file[i] ^ change);
        // The answer is ignored on purpose, since both are allowed. An exception of another type
        // still ends the test.
        Fails(format, file);
      }
  }
  SetParallelThreads(0);
}

TEST_F(Readers, TheInksOfAJpegBecomeColors) {
  // As they are stored: full cyan, no magenta, half of the yellow, and some black, which darkens all three.
  const Picture inks{8, 8, {Bytes(64, 0), Bytes(64, 255), Bytes(64, 128), Bytes(64, 205)}};
  // A single block of flat planes at quality 100, so the result depends on the conversion of the
  // inks and hardly on losses.
  const ReadFile read = Read(FileFormat::kJPEG, EncodeElsewhere(inks, {.components = 4, .quality = 100}));
  // Full cyan leaves no red. Green has no magenta against it and drops to 235 through the black
  // alone, while blue loses to both yellow and black.
  EXPECT_EQ(PixelsOf(read.image).back(), (NativeQuad{.blue = 108, .green = 235, .red = 0, .alpha = 255}));
}

}  // namespace
