#pragma once

#include <optional>
#include <string_view>
#include <vector>

#include "formats/gif/gif_frame.h"
#include "formats/image_format_reader.h"
#include "target_settings/color_tables/color_table.h"

// Reads a GIF file. Each of its pictures becomes a layer that shows what a viewer shows at that time, and several of
// them an animation.
class GifReader : public ImageFormatReader {
 public:
  void ReadImage(CImage& image, LProgressScope& progress) override;
  CFileFormatInfo DescribeFile() const override;

  // The last palette of the file, with all colours opaque. Known once the file is open.
  const ColorTable& GetColorTable() const { return colors_; }

 protected:
  void ReadHeader() override;

 private:
  struct Frame : GifFrame {
    ColorTable colors;
    uint64_t data_position = 0;
    uint64_t data_size = 0;
  };

  ColorTable ReadColorTable(uint8_t packed);
  void ReadExtension();
  void ReadControl();
  void ReadComment();
  void ReadApplication();
  void ReadFrame(const ColorTable& global_colors);
  void DrawFrame(const Frame& frame, Tamarind::ImageTileArray& canvas);

  std::vector<Frame> frames_;
  GifFrame next_frame_;  // what was said about the picture to come
  ColorTable colors_;
  int32_t loops_ = 1;
};
