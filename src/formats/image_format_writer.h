#pragma once

#include <optional>
#include <vector>

#include "formats/format_metadata.h"
#include "imaging/core/layers/indexed_layer.h"
#include "imaging/core/layers/pixel_layer.h"
#include "imaging/persistence/file_format.h"
#include "target_settings/target_settings.h"

// Base of the formats that write an optimised picture: an image whose bottom layer holds the pixels, with the texts and
// records that may go along with them.
class ImageFormatWriter : public CFileFormat {
 public:
  ImageFormatWriter(const TargetSettings& settings, const FormatMetadata& metadata)
      : settings_(settings), metadata_(metadata) {}

  bool HasImageResources() const override { return true; }
  ImageResources GetImageResources() const override { return resources_; }
  void SetImageResources(const ImageResources& resources) override { resources_ = resources; }

 protected:
  // The caption and copyright; empty unless the settings want them in the file.
  NanoTrellis::UnicodeString GetCaption() const {
    return WritesTexts() ? metadata_.caption : NanoTrellis::UnicodeString();
  }
  NanoTrellis::UnicodeString GetCopyright() const {
    return WritesTexts() ? metadata_.copyright : NanoTrellis::UnicodeString();
  }
  std::vector<uint8_t> GetXmpPacket() const;  // empty unless it belongs into the file

  // The layer that holds the picture; a failure when it is of the other kind.
  static const Tamarind::IndexedLayer& GetIndexedLayer(const CImage& image);
  static const Tamarind::PixelLayer& GetPixelLayer(const CImage& image);

  static std::optional<uint8_t> FindTransparentIndex(const ColorTable& colors);

  // Fails when the format has no numbers for a picture of this size.
  static void RequireSides(const CImage& image, int32_t largest);

  const TargetSettings settings_;
  const FormatMetadata metadata_;
  ImageResources resources_;

 private:
  bool WritesTexts() const { return settings_.add_metadata && metadata_.output.add_copyright; }
};
