#pragma once

#include "formats/format_info.h"
#include "imaging/persistence/file_format.h"

// Base of the formats that read an image file: Open() it, make an image of its size, then ReadImage(), which adds the
// picture as a new layer on top. Every damage is a failure; nothing is allocated for what a file merely promises.
class ImageFormatReader : public CFileFormat {
 public:
  // The records that the file holds for the document, above all its XMP packet.
  bool HasImageResources() const override { return true; }
  ImageResources GetImageResources() const override { return resources_; }

  std::shared_ptr<CFileFormatInfo> CreateFormatInfo() const final {
    return std::make_shared<CFileFormatInfo>(DescribeFile());
  }

 protected:
  virtual CFileFormatInfo DescribeFile() const = 0;

  void SetSize(uint32_t width, uint32_t height);      // fails for an empty picture and for one that no image can hold
  CFileFormatInfo MakeInfo(FileFormat format) const;  // the format's defaults with the texts

  // A layer over the whole image, under the next free name.
  static void AddLayer(CImage& image, const Tamarind::ImageTileArray& pixels);

  NanoTrellis::UnicodeString caption_;
  NanoTrellis::UnicodeString copyright_;
  ImageResources resources_;
  bool has_metadata_ = false;
};

[[noreturn]] void ThrowUnknownFormat();
