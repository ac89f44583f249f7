#include "formats/png/png_format.h"

#include <string>

#include "imaging/core/image/image.h"
#include "imaging/pixels/tiles/image_tile_array.h"

namespace {

const NanoTrellis::UnicodeString kSoftware(u"Orvane Coppice");  // by which the host knows our files

}  // namespace

void CPNGFormat::WriteImage(const CImage& image, SWriteStream& stream, LProgressScope& progress, std::string_view) {
  PngWriter writer(stream);
  if (image.GetLayer(0).GetLayerType() == LayerType::kIndexed) {
    WriteIndexes(writer, image, progress);
  } else {
    WriteTrueColor(writer, image, progress);
  }
  writer.WriteEnd();
}

void CPNGFormat::WriteStart(PngWriter& writer, const PngPicture& picture) const {
  writer.WriteHeader(picture);
  if (pixels_per_meter_ != 0) writer.WriteResolution(pixels_per_meter_);
  writer.WriteText("Software", kSoftware);
  writer.WriteText(kPngCaptionKeyword, GetCaption());
  writer.WriteText(kPngCopyrightKeyword, GetCopyright());
  const std::vector<uint8_t> packet = GetXmpPacket();
  writer.WriteInternationalText(kPngXmpKeyword, std::string(packet.begin(), packet.end()));
  writer.WriteInternationalText(kPngDescriptionKeyword, GetCaption().UTF8());
  writer.WriteInternationalText(kPngCopyrightKeyword, GetCopyright().UTF8());
}

void CPNGFormat::WriteIndexes(PngWriter& writer, const CImage& image, LProgressScope& progress) const {
  const Tamarind::IndexedLayer& layer = GetIndexedLayer(image);
  const PngPicture picture = {image.GetWidth(), image.GetHeight(), PngColorType::kPalette, settings_.interlaced};
  WriteStart(writer, picture);
  const auto& palette = layer.GetPalette();
  writer.WritePalette(palette);
  if (const auto transparent = FindTransparentIndex(ColorTable(palette))) writer.WriteTransparentIndex(*transparent);
  const Tamarind::Channel indexes = layer.GetIndexChannel();
  const auto read_row = [&](int32_t y, uint8_t* pixels) {
    indexes.ReadPixels({0, y, picture.width, y + 1}, pixels, picture.width);
  };
  writer.WritePixels(picture, read_row, progress);
}

void CPNGFormat::WriteTrueColor(PngWriter& writer, const CImage& image, LProgressScope& progress) const {
  const Tamarind::ImageTileArray pixels = GetPixelLayer(image).GetPixels();
  const bool opaque = pixels.IsOpaque();
  const PngPicture picture = {image.GetWidth(), image.GetHeight(), opaque ? PngColorType::kRGB : PngColorType::kRGBA,
                              settings_.interlaced};
  WriteStart(writer, picture);
  const ptrdiff_t pixel_bytes = ptrdiff_t(picture.GetPixelBytes());
  const auto read_row = [&](int32_t y, uint8_t* row) {
    for (int i = 0; i < pixel_bytes; ++i)
      pixels.GetChannel(i < 3 ? i : Tamarind::kAlphaChannel)
          .ReadPixels({0, y, picture.width, y + 1}, row + i, picture.width * pixel_bytes, pixel_bytes,
                      Tamarind::EdgeMode::kDefault, i < 3 ? 255 : 0);
  };
  writer.WritePixels(picture, read_row, progress);
}
