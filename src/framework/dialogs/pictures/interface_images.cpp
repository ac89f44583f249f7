/*
 * Turns PNG resources, found by name, into images and icons for dialogs. Requests go through
 * GetInterfaceImage, which tries a shared cache before it decodes the resource. The cache holds
 * plain bytes, a short header followed by the pixel rows, which ImageToBytes writes and
 * ImageFromBytes checks and reads back. Dimmed icons are made from a copy, so the image they come
 * from stays as it was.
 */
#include "framework/dialogs/pictures/interface_images.h"

#include <algorithm>

#include "foundation/streams/memory_port.h"
#include "foundation/streams/read_stream.h"
#include "foundation/streams/write_stream.h"
#include "foundation/text/four_char_code.h"
#include "framework/core/resource_data.h"
#include "framework/dialogs/pictures/kvx_png_reader.h"
#include "framework/dialogs/pictures/picture_ids.h"

namespace {

// Four 32-bit numbers: width, height, bytes per row and whether there is alpha. ImageToBytes and
// ImageFromBytes must agree on their order.
constexpr size_t kHeaderSize = 16;

bool caching = false;

KVXImage DecodeResource(std::string_view name) {
  const std::span<const uint8_t> png = LoadResourceData(FourCC("PNGf"), name);
  std::vector<uint8_t> bytes(png.begin(), png.end());
  StaticRamFile port(bytes);
  return ReadPNGToKVXImage(port);
}

}  // namespace

KVXImage GetInterfaceImage(std::string_view name) {
  const Atom key(name);
  const Value& cached = GetInterfaceImageCache().Get(key);
  if (cached.GetType() == ValueType::kBytes) {
    // An entry that can't be read back is no error: the resource is simply decoded again.
    if (KVXImage image = ImageFromBytes(cached.GetByteArray())) return image;
  }
  KVXImage image = DecodeResource(name);
  // The switch governs only the adding. Entries already in the cache are used even while caching
  // is off.
  if (caching) GetInterfaceImageCache().Set(key, ImageToBytes(image));
  return image;
}

KVXIcon GetInterfaceIcon(std::string_view name, int32_t scale) { return KVXIcon(GetInterfaceImage(name), scale); }

KVXIcon GetDimmedInterfaceIcon(std::string_view name) {
  KVXIcon dimmed;
  GetInterfaceIcons(name, nullptr, &dimmed);
  return dimmed;
}

KVXIcon GetPictureIcon(int32_t id) {
  const std::string name = GetPictureName(id);
  // An id without a name gives an empty icon, and no resource is looked for.
  return name.empty() ? KVXIcon() : GetInterfaceIcon(name);
}

void GetInterfaceIcons(std::string_view name, KVXIcon* icon, KVXIcon* dimmed) {
  GetInterfaceIconSet(name, icon, dimmed, nullptr);
}

void GetInterfaceIconSet(std::string_view name, KVXIcon* icon, KVXIcon* dimmed, KVXIcon* copy) {
  // Spares the decoding when nothing is asked for.
  if (!icon && !dimmed && !copy) return;
  const KVXImage image = GetInterfaceImage(name);
  if (icon) *icon = KVXIcon(image, kInterfaceImageScale);
  if (dimmed) *dimmed = KVXIcon(MakeDimmedCopy(image), kInterfaceImageScale);
  if (copy) *copy = KVXIcon(image, kInterfaceImageScale);
}

void DimImage(KVXImage& image) {
  for (int32_t y = 0; y < image.GetBounds().Height(); ++y) {
    // Leaves three fifths of the opacity and the colours as they are: 255 becomes 153. The product
    // is computed as an int, so it doesn't overflow the byte. Dimming twice dims further.
    for (NativeQuad& pixel : image.GetRow(y)) pixel.alpha = uint8_t(pixel.alpha * 3 / 5);
  }
}

KVXImage CopyImage(const KVXImage& image) {
  KVXImage copy(image.GetBounds().Width(), image.GetBounds().Height(), image.HasAlpha());
  // Copied row by row, so the two images needn't have the same number of bytes per row.
  for (int32_t y = 0; y < image.GetBounds().Height(); ++y) std::ranges::copy(image.GetRow(y), copy.GetRow(y).begin());
  return copy;
}

KVXImage MakeDimmedCopy(const KVXImage& image) {
  KVXImage copy = CopyImage(image);
  DimImage(copy);
  return copy;
}

// Hands out the one cache itself, so what a caller changes in it affects later requests for
// images.
ValueDictionary& GetInterfaceImageCache() {
  static ValueDictionary cache;
  return cache;
}

void SetInterfaceImageCaching(bool on) { caching = on; }

ByteArray ImageToBytes(const KVXImage& image) {
  // The vector gets its full size before the port is laid over it: the header and then all the
  // rows.
  std::vector<uint8_t> bytes(kHeaderSize + image.GetBytes().size());
  StaticRamFile port(bytes);
  SWriteStream out(port, std::endian::little);
  out.WriteLong(image.GetBounds().Width());
  out.WriteLong(image.GetBounds().Height());
  out.WriteLong(image.GetRowBytes());
  out.WriteLong(image.HasAlpha());
  out.WriteBytes(image.GetBytes());
  out.Finish();
  return ByteArray(std::move(bytes));
}

KVXImage ImageFromBytes(const ByteArray& bytes) {
  if (bytes.GetSize() < kHeaderSize) return {};
  SReadStream in(bytes.GetBytes(), std::endian::little);
  const int32_t width = in.ReadLong(), height = in.ReadLong(), row_bytes = in.ReadLong();
  const bool has_alpha = in.ReadLong() != 0;
  // Both sizes must be positive before they are converted to unsigned below. The product is taken
  // in 64 bits, so a huge width can't wrap round and pass.
  if (width <= 0 || height <= 0 || row_bytes < int64_t(width) * int64_t(sizeof(NativeQuad))) return {};
  // The rest must be exactly the rows that the header promises, and this is checked before an
  // image of that size is made.
  if (in.GetRemaining() != uint64_t(row_bytes) * uint64_t(height)) return {};

  KVXImage image(width, height, has_alpha);
  // The new image sets its own bytes per row. If these differ from the stored ones, a straight
  // copy would shift the rows, so the entry is refused.
  if (image.GetRowBytes() != row_bytes) return {};
  in.ReadBytes(image.GetBytes());
  return image;
}
