/*
 * Decodes PNG, JPEG, WBMP and GIF bytes into plain pixels, so that tests can compare what a file
 * really shows. PNG, JPEG and GIF go through libpng, libjpeg and giflib; WBMP is read by hand.
 * Pixels come out row by row from the top, as blue, green, red, alpha. Problems that the code
 * notices are reported as test failures, and GIF frames are drawn onto one shared canvas.
 */
#include "tests/formats/decoded_picture.h"

#include <gif_lib.h>
#include <gtest/gtest.h>
#include <png.h>

#include <algorithm>
#include <cstdio>
#include <cstring>

// Needs FILE.
#include <jpeglib.h>

DecodedPicture DecodePng(std::span<const uint8_t> file) {
  png_image image{};
  // libpng refuses the image if the version is not set before reading begins.
  image.version = PNG_IMAGE_VERSION;
  EXPECT_TRUE(png_image_begin_read_from_memory(&image, file.data(), file.size())) << image.message;
  // Reading the header fills in the file's own format, so the wanted one is set afterwards. Its
  // byte order matches NativeQuad.
  image.format = PNG_FORMAT_BGRA;
  DecodedPicture picture{int(image.width), int(image.height), {}};
  picture.pixels.resize(size_t(image.width) * image.height);
  // A stride of 0 means rows without padding, which is how the vector holds them.
  EXPECT_TRUE(png_image_finish_read(&image, nullptr, picture.pixels.data(), 0, nullptr)) << image.message;
  EXPECT_EQ(image.warning_or_error, 0u) << image.message;
  return picture;
}

DecodedPicture DecodeJpeg(std::span<const uint8_t> file) {
  jpeg_error_mgr errors;
  jpeg_decompress_struct jpeg{};
  // The decoder keeps a pointer to this struct, so it must live as long as the decoder.
  jpeg.err = jpeg_std_error(&errors);
  jpeg_create_decompress(&jpeg);
  jpeg_mem_src(&jpeg, file.data(), file.size());
  jpeg_read_header(&jpeg, TRUE);
  // Reading the header sets default output parameters, so the changes have to come after it and
  // before decompression starts.
  jpeg.out_color_space = JCS_EXT_BGRA;
  jpeg.do_fancy_upsampling = FALSE;
  jpeg_start_decompress(&jpeg);
  DecodedPicture picture{int(jpeg.output_width), int(jpeg.output_height), {}};
  picture.pixels.resize(size_t(jpeg.output_width) * jpeg.output_height);
  for (size_t start = 0; start < picture.pixels.size(); start += jpeg.output_width) {
    uint8_t* row = &picture.pixels[start].blue;
    jpeg_read_scanlines(&jpeg, &row, 1);
  }
  // libjpeg carries on after damaged data and only counts a warning, so the count is checked here.
  EXPECT_EQ(errors.num_warnings, 0);
  jpeg_destroy_decompress(&jpeg);
  return picture;
}

DecodedPicture DecodeSmallWbmp(std::span<const uint8_t> file) {
  // Width and height are numbers with seven bits per byte, whose top bit announces another byte.
  // Below 128 each takes one byte, so the header has four bytes in all.
  DecodedPicture picture{file[2], file[3], {}};
  // Rows are padded to whole bytes: a width of 10 takes 2.
  const size_t row_bytes = size_t(picture.width + 7) / 8;
  EXPECT_EQ(file.size(), 4 + row_bytes * size_t(picture.height));
  for (size_t y = 0; y < size_t(picture.height); ++y)
    for (size_t x = 0; x < size_t(picture.width); ++x) {
      // The leftmost pixel is the top bit. For x = 10 the byte is the second of the row and the
      // mask is 0x80 >> 2 = 0x20. A set bit is white.
      const uint8_t level = file[4 + y * row_bytes + x / 8] & 0x80 >> x % 8 ? 255 : 0;
      picture.pixels.push_back({level, level, level, 255});
    }
  return picture;
}

DecodedGif DecodeGif(std::span<const uint8_t> file) {
  int error = 0;
  std::span<const uint8_t> rest = file;
  GifFileType* gif = DGifOpen(
      &rest,
      [](GifFileType* self, GifByteType* bytes, int size) {
        // UserData points at the unread bytes. Each call takes its share from the front, and a
        // short count tells giflib that the data has ended.
        auto& left = *static_cast<std::span<const uint8_t>*>(self->UserData);
        const size_t count = std::min(left.size(), size_t(size));
        std::memcpy(bytes, left.data(), count);
        left = left.subspan(count);
        return int(count);
      },
      &error);
  DecodedGif decoded;
  // Without a handle the reason is in the local error, otherwise in the handle itself. The caller
  // then gets no frames.
  if (!gif || DGifSlurp(gif) != GIF_OK) {
    ADD_FAILURE() << "not a GIF: " << GifErrorString(gif ? gif->Error : error);
    return decoded;
  }
  EXPECT_TRUE(rest.empty()) << "bytes behind the end";
  DecodedPicture canvas{gif->SWidth, gif->SHeight, std::vector<NativeQuad>(size_t(gif->SWidth) * size_t(gif->SHeight))};
  for (int i = 0; i < gif->ImageCount; ++i) {
    const SavedImage& image = gif->SavedImages[i];
    GraphicsControlBlock control{};
    // 0 would be a real colour index, so having no transparent colour needs a value of its own.
    control.TransparentColor = NO_TRANSPARENT_COLOR;
    DGifSavedExtensionToGCB(gif, i, &control);
    const GifImageDesc& place = image.ImageDesc;
    // Visits the pixels of one frame together with their place on the canvas, since a frame may
    // cover only part of it.
    const auto each_pixel = [&](const auto& visit) {
      for (int y = 0; y < place.Height; ++y)
        for (int x = 0; x < place.Width; ++x)
          visit(canvas.pixels[size_t(place.Top + y) * size_t(canvas.width) + size_t(place.Left + x)],
                image.RasterBits[y * place.Width + x]);
    };
    each_pixel([&](NativeQuad& pixel, int index) {
      // A transparent pixel leaves what earlier frames have drawn there.
      if (index == control.TransparentColor) return;
      const GifColorType& color = gif->SColorMap->Colors[index];
      pixel = {color.Blue, color.Green, color.Red, 255};
    });
    // The copy is taken before the frame is cleared, because disposal affects only the frames that
    // follow.
    decoded.frames.push_back(canvas);
    decoded.delays.push_back(control.DelayTime);
    if (control.DisposalMode == DISPOSE_BACKGROUND) each_pixel([](NativeQuad& pixel, int) { pixel = {}; });
  }
  DGifCloseFile(gif, &error);
  return decoded;
}
