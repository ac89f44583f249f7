// The image's calls that do nothing but reach all of its extensions.
#include "imaging/core/image/image_extension.h"

#include <algorithm>

#include "imaging/core/image/image.h"

namespace Tamarind {

// The registry is a local static, so the first call builds it. That lets a static initializer
// elsewhere register an extension whatever the order in which files are initialized.
ExtensionRegistry<CImage, ImageExtension>& GetImageExtensions() {
  static ExtensionRegistry<CImage, ImageExtension> registry;
  return registry;
}

}  // namespace Tamarind

void CImage::CommitExtensionEdits() {
  for (const auto& extension : extensions_) extension->CommitEdits();
}

void CImage::NotifyLayersMerged(LayerID into) {
  for (const auto& extension : extensions_) extension->LayerDidChangeEverywhere(into);
}

void CImage::NotifyLayersMoved(std::span<const Tamarind::LayerMove> moves) {
  for (const auto& extension : extensions_) extension->ImageDidMoveLayers(moves);
}

void CImage::NotifyWillWrite() {
  for (const auto& extension : extensions_) extension->ImageWillWrite();
}

// The extensions share one stream and write one after another in the order of `extensions_`, so
// that order decides where their blocks stand.
void CImage::WriteExtensionResources(SWriteStream& out) {
  for (const auto& extension : extensions_) extension->WriteImageResources(out);
}

void CImage::NotifyDidWrite(bool was_current) {
  for (const auto& extension : extensions_) extension->ImageDidWrite(was_current);
}

void CImage::NotifyBlocksBegin() {
  for (const auto& extension : extensions_) extension->ImageWillReadResources();
}

// The first extension that answers true ends the search, and the later ones are not asked. One
// that answers false hands on the stream as it left it, since nothing here moves it back.
bool CImage::ReadExtensionResource(uint32_t signature, uint32_t key, SReadStream& in, uint64_t data_end) {
  return std::any_of(extensions_.begin(), extensions_.end(),
                     [&](const auto& extension) { return extension->ReadImageResource(signature, key, in, data_end); });
}

void CImage::NotifyBlocksEnd() {
  for (const auto& extension : extensions_) extension->ImageDidReadResources();
}
