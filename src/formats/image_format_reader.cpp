/*
 * Checks the size that a format found in its file and packs what was read into a format
 * description and a new pixel layer. Both size checks throw, so width_ and height_ change only for
 * a size that passed.
 */
#include "formats/image_format_reader.h"

#include "foundation/exceptions.h"
#include "imaging/core/image/image.h"
#include "imaging/core/layers/pixel_layer.h"

void ImageFormatReader::SetSize(uint32_t width, uint32_t height) {
  if (width == 0 || height == 0) ThrowUnknownFormat();
  // Compared unsigned, because the casts below would turn a width of 0x80000000 into a negative
  // one.
  if (std::max(width, height) > uint32_t(kMaxImageSide)) {
    NanoTrellis::ThrowOperationFailedText(
        "$$$/Err/Coppice/FileFormat/ImageTooLarge=The image is too large to be opened.");
  }
  width_ = int32_t(width);
  height_ = int32_t(height);
}

CFileFormatInfo ImageFormatReader::MakeInfo(FileFormat format) const {
  CFileFormatInfo info = {MakeDefaultSettings(format), caption_, copyright_};
  info.settings.add_metadata = has_metadata_;
  return info;
}

void ImageFormatReader::AddLayer(CImage& image, const Tamarind::ImageTileArray& pixels) {
  image.AddLayer(std::make_unique<Tamarind::PixelLayer>(pixels, MakeUniqueLayerName(image)));
}

void ThrowUnknownFormat() {
  NanoTrellis::ThrowOperationFailedText("$$$/Err/Coppice/FileFormat/BadFormat=This file is in an unknown format.");
}
