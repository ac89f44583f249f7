#include "tests/formats/decoded_picture.h"

#include <gif_lib.h>
#include <gtest/gtest.h>
#include <png.h>

#include <algorithm>
#include <cstring>

DecodedPicture DecodePng(std::span<const uint8_t> file) {
  png_image image{};
  image.version = PNG_IMAGE_VERSION;
  EXPECT_TRUE(png_image_begin_read_from_memory(&image, file.data(), file.size())) << image.message;
  image.format = PNG_FORMAT_BGRA;
  DecodedPicture picture{int(image.width), int(image.height), {}};
  picture.pixels.resize(size_t(image.width) * image.height);
  EXPECT_TRUE(png_image_finish_read(&image, nullptr, picture.pixels.data(), 0, nullptr)) << image.message;
  EXPECT_EQ(image.warning_or_error, 0u) << image.message;
  return picture;
}

DecodedGif DecodeGif(std::span<const uint8_t> file) {
  int error = 0;
  std::span<const uint8_t> rest = file;
  GifFileType* gif = DGifOpen(
      &rest,
      [](GifFileType* self, GifByteType* bytes, int size) {
        auto& left = *static_cast<std::span<const uint8_t>*>(self->UserData);
        const size_t count = std::min(left.size(), size_t(size));
        std::memcpy(bytes, left.data(), count);
        left = left.subspan(count);
        return int(count);
      },
      &error);
  DecodedGif decoded;
  if (!gif || DGifSlurp(gif) != GIF_OK) {
    ADD_FAILURE() << "not a GIF: " << GifErrorString(gif ? gif->Error : error);
    return decoded;
  }
  EXPECT_TRUE(rest.empty()) << "bytes behind the end";
  DecodedPicture canvas{gif->SWidth, gif->SHeight, std::vector<NativeQuad>(size_t(gif->SWidth) * size_t(gif->SHeight))};
  for (int i = 0; i < gif->ImageCount; ++i) {
    const SavedImage& image = gif->SavedImages[i];
    GraphicsControlBlock control{};
    control.TransparentColor = NO_TRANSPARENT_COLOR;
    DGifSavedExtensionToGCB(gif, i, &control);
    const GifImageDesc& place = image.ImageDesc;
    const auto each_pixel = [&](const auto& visit) {
      for (int y = 0; y < place.Height; ++y)
        for (int x = 0; x < place.Width; ++x)
          visit(canvas.pixels[size_t(place.Top + y) * size_t(canvas.width) + size_t(place.Left + x)],
                image.RasterBits[y * place.Width + x]);
    };
    each_pixel([&](NativeQuad& pixel, int index) {
      if (index == control.TransparentColor) return;
      const GifColorType& color = gif->SColorMap->Colors[index];
      pixel = {color.Blue, color.Green, color.Red, 255};
    });
    decoded.frames.push_back(canvas);
    decoded.delays.push_back(control.DelayTime);
    if (control.DisposalMode == DISPOSE_BACKGROUND) each_pixel([](NativeQuad& pixel, int) { pixel = {}; });
  }
  DGifCloseFile(gif, &error);
  return decoded;
}
