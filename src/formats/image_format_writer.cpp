/*
 * Hands a derived writer what goes into its file: the XMP packet if the settings want it embedded,
 * the bottom layer as the type it expects, and the index of the transparent colour. An unfit layer
 * or size is a failure.
 */
#include "formats/image_format_writer.h"

#include <algorithm>

#include "foundation/exceptions.h"
#include "imaging/core/image/image.h"
#include "target_settings/color_tables/color_table_search.h"

namespace {

constexpr size_t kLeastXmpPacket = 4;

template <class Layer>
const Layer& GetBottomLayer(const CImage& image) {
  // The cast gives null for a layer of another type, which is checked before the dereference.
  const auto* layer = dynamic_cast<const Layer*>(&image.GetLayer(0));
  NanoTrellis::Require(layer != nullptr);
  return *layer;
}

}  // namespace

std::vector<uint8_t> ImageFormatWriter::GetXmpPacket() const {
  const MetadataOutputSettings& output = metadata_.output;
  if (!settings_.add_metadata || !output.add_xmp || output.write_xmp_to_sidecar_files) return {};
  std::vector<uint8_t> packet = resources_.GetData(ResourceID::kXMP).GetBytes();
  // A record of 0 to 3 bytes counts as no packet, so callers need only test for empty.
  if (packet.size() < kLeastXmpPacket) packet.clear();
  return packet;
}

const Tamarind::IndexedLayer& ImageFormatWriter::GetIndexedLayer(const CImage& image) {
  return GetBottomLayer<Tamarind::IndexedLayer>(image);
}

const Tamarind::PixelLayer& ImageFormatWriter::GetPixelLayer(const CImage& image) {
  return GetBottomLayer<Tamarind::PixelLayer>(image);
}

std::optional<uint8_t> ImageFormatWriter::FindTransparentIndex(const ColorTable& colors) {
  const int index = FindTransparentColorIndex(colors);
  // The marker is sorted out before the cast, since in a byte it could pass for a real index.
  return index == kNoColorIndex ? std::nullopt : std::optional(uint8_t(index));
}

void ImageFormatWriter::RequireSides(const CImage& image, int32_t largest) {
  if (std::max(image.GetWidth(), image.GetHeight()) > largest) {
    NanoTrellis::ThrowOperationFailedText(
        "$$$/Err/Coppice/FileFormat/TooLarge=The image is too large for this file format.");
  }
}
