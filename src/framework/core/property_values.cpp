/*
 * Packs pixels, colours and paths into the byte-array properties of a scope and unpacks them
 * again. Colours pass through the pixel functions, so both share one 4-byte layout, while paths
 * are kept as UTF-8 blocks. Each getter asks for the property first and leaves the caller's
 * variable untouched when it answers false.
 */
#include "framework/core/property_values.h"

#include "foundation/exceptions.h"
#include "foundation/files/path_block.h"

namespace {

MemBlock GetBlock(const PropertyScope& scope, Atom key) {
  const ByteArray data = scope.GetData(key);
  return MemBlock(std::vector<uint8_t>(data.GetBytes().begin(), data.GetBytes().end()));
}

}  // namespace

bool GetPixelProperty(const PropertyScope& scope, Atom key, NativeQuad& pixel) {
  if (!scope.HasProperty(key)) return false;
  const ByteArray data = scope.GetData(key);
  // The fixed indexes below need exactly four bytes.
  NanoTrellis::Require(data.GetSize() == 4);
  const std::span<const uint8_t> bytes = data.GetBytes();
  pixel = {.blue = bytes[0], .green = bytes[1], .red = bytes[2], .alpha = bytes[3]};
  return true;
}

void SetPixelProperty(PropertyScope& scope, Atom key, NativeQuad pixel) {
  // The order must match the one GetPixelProperty reads: blue 1, green 2, red 3, alpha 255 is
  // stored as the bytes 1, 2, 3, 255.
  scope.SetData(key, ByteArray(std::vector<uint8_t>{pixel.blue, pixel.green, pixel.red, pixel.alpha}));
}

bool GetColorProperty(const PropertyScope& scope, Atom key, RGBColor& color) {
  NativeQuad pixel;
  if (!GetPixelProperty(scope, key, pixel)) return false;
  color = RGBColor(pixel);
  return true;
}

void SetColorProperty(PropertyScope& scope, Atom key, const RGBColor& color) {
  SetPixelProperty(scope, key, color.ToPixel());
}

bool GetFilePathProperty(const PropertyScope& scope, Atom key, FilePath& path) {
  if (!scope.HasProperty(key)) return false;
  path = FilePathFromUTF8Block(GetBlock(scope, key));
  return true;
}

bool GetDirectoryPathProperty(const PropertyScope& scope, Atom key, DirectoryPath& path) {
  if (!scope.HasProperty(key)) return false;
  path = DirectoryPathFromUTF8Block(GetBlock(scope, key));
  return true;
}

void SetPathProperty(PropertyScope& scope, Atom key, const FilePath& path) {
  scope.SetData(key, ByteArray(PathToUTF8Block(path)->GetBytes()));
}
