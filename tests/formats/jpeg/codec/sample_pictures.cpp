#include "tests/formats/jpeg/codec/sample_pictures.h"

#include <cstdio>
#include <cstdlib>
// After stdio, which it needs.
#include <jpeglib.h>

#include "formats/jpeg/codec/jpeg_decoder.h"

Picture MakePicture(int width, int height) {
  Picture picture{width, height, {}};
  for (auto& plane : picture.planes) plane.resize(size_t(width) * height);
  uint32_t noise = 1;
  for (int y = 0; y < height; ++y)
    for (int x = 0; x < width; ++x) {
      noise = noise * 1664525 + 1013904223;
      const int grain = int(noise >> 28), at = y * width + x;
      picture.planes[0][at] = uint8_t(x * 200 / width + grain);
      picture.planes[1][at] = uint8_t(y * 200 / height + 20 + grain);
      picture.planes[2][at] = uint8_t((x + y) % 64 < 32 ? 220 - grain : 40);
      picture.planes[3][at] = uint8_t(230 - (x + y) * 200 / (width + height));
    }
  return picture;
}

std::vector<uint8_t> Encode(const Picture& picture, const JpegSettings& settings, int components) {
  JpegEncoder encoder(picture.width, picture.height, components, settings);
  for (int strip = 0; strip < encoder.StripCount(); ++strip) {
    const size_t offset = size_t(strip) * encoder.StripHeight() * picture.width;
    JpegRows rows;
    for (int i = 0; i < components; ++i) rows.planes[i] = picture.planes[i].data() + offset;
    rows.row_bytes = picture.width;
    encoder.EncodeStrip(strip, rows);
  }
  return encoder.Finish();
}

std::vector<size_t> FindMarkers(const std::vector<uint8_t>& file, JpegMarker first, JpegMarker last) {
  std::vector<size_t> places;
  for (size_t i = 0; i + 1 < file.size(); ++i)
    if (const JpegMarker marker = JpegMarker(file[i] << 8 | file[i + 1]); marker >= first && marker <= last)
      places.push_back(i);
  return places;
}

Decoded Decode(std::span<const uint8_t> file) {
  JpegDecoder decoder(file);
  decoder.ReadScans();
  const JpegPicture& picture = decoder.GetPicture();
  const size_t components = picture.components.size(), area = size_t(picture.width) * picture.height;
  std::vector<std::vector<uint8_t>> planes(components, std::vector<uint8_t>(area));
  for (int strip = 0; strip < picture.StripCount(); ++strip) {
    std::vector<uint8_t*> rows;
    for (std::vector<uint8_t>& plane : planes)
      rows.push_back(plane.data() + size_t(strip) * picture.StripHeight() * picture.width);
    picture.DecodeStrip(strip, rows, picture.width);
  }
  Decoded decoded{picture.width, picture.height, int(components), 0, std::vector<uint8_t>(area * components)};
  for (size_t i = 0; i < decoded.pixels.size(); ++i) decoded.pixels[i] = planes[i % components][i / components];
  return decoded;
}

int LargestDifference(const Decoded& a, const Decoded& b) {
  if (a.width != b.width || a.height != b.height || a.components != b.components) return 256;
  int largest = 0;
  for (size_t i = 0; i < a.pixels.size(); ++i) largest = std::max(largest, std::abs(a.pixels[i] - b.pixels[i]));
  return largest;
}

Decoded DecodeElsewhere(const std::vector<uint8_t>& file, std::optional<JpegColors> colors) {
  jpeg_decompress_struct info;
  jpeg_error_mgr errors;
  info.err = jpeg_std_error(&errors);
  jpeg_create_decompress(&info);
  jpeg_mem_src(&info, file.data(), file.size());
  jpeg_read_header(&info, TRUE);
  if (colors == JpegColors::kYCCK) info.jpeg_color_space = JCS_YCCK;
  if (colors == JpegColors::kAsStored) info.jpeg_color_space = info.out_color_space = JCS_UNKNOWN;
  info.do_fancy_upsampling = FALSE;
  jpeg_start_decompress(&info);
  Decoded decoded{int(info.output_width), int(info.output_height), info.output_components, 0, {}};
  decoded.pixels.resize(size_t(decoded.width) * decoded.height * decoded.components);
  while (info.output_scanline < info.output_height) {
    uint8_t* row = decoded.pixels.data() + size_t(info.output_scanline) * decoded.width * decoded.components;
    jpeg_read_scanlines(&info, &row, 1);
  }
  jpeg_finish_decompress(&info);
  decoded.warnings = errors.num_warnings;
  jpeg_destroy_decompress(&info);
  return decoded;
}

JpegSettings Scaled(float scale, int variant, int max_step) {
  JpegSettings settings;
  settings.quantization = {scale, variant, max_step, 0.75f};
  if (scale >= 0.5f) settings.sampling[0] = {2, 2};
  return settings;
}

std::vector<uint8_t> EncodeElsewhere(const Picture& picture, const ForeignFile& settings) {
  jpeg_compress_struct info;
  jpeg_error_mgr errors;
  info.err = jpeg_std_error(&errors);
  jpeg_create_compress(&info);
  unsigned char* bytes = nullptr;
  unsigned long size = 0;
  jpeg_mem_dest(&info, &bytes, &size);
  info.image_width = JDIMENSION(picture.width);
  info.image_height = JDIMENSION(picture.height);
  info.input_components = settings.components;
  info.in_color_space = settings.components == 1 ? JCS_GRAYSCALE : settings.components == 3 ? JCS_RGB : JCS_CMYK;
  jpeg_set_defaults(&info);
  jpeg_set_quality(&info, settings.quality, TRUE);
  if (settings.components > 1) {
    info.comp_info[0].h_samp_factor = settings.columns;
    info.comp_info[0].v_samp_factor = settings.rows;
  }
  if (settings.progressive) jpeg_simple_progression(&info);
  info.restart_interval = unsigned(settings.restart_interval);
  jpeg_start_compress(&info, TRUE);
  std::vector<uint8_t> row(size_t(picture.width * settings.components));
  for (int y = 0; y < picture.height; ++y) {
    for (size_t i = 0; i < row.size(); ++i)
      row[i] = picture.planes[i % settings.components][y * picture.width + i / settings.components];
    uint8_t* start = row.data();
    jpeg_write_scanlines(&info, &start, 1);
  }
  jpeg_finish_compress(&info);
  jpeg_destroy_compress(&info);
  const std::vector<uint8_t> file(bytes, bytes + size);
  std::free(bytes);
  return file;
}
