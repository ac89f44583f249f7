#include "metadata/target_metadata.h"

#include "foundation/files/file_system.h"
#include "foundation/files/file_url.h"
#include "imaging/persistence/image_resources.h"
#include "metadata/exif/exif_resource.h"
#include "metadata/xmp/derived_xmp.h"
#include "metadata/xmp/document_properties.h"
#include "metadata/xmp/metadata_holder.h"
#include "metadata/xmp/xmp_namespaces.h"
#include "metadata/xmp/xmp_packet.h"
#include "metadata/xmp/xmp_resource.h"
#include "webdoc/image_doc_data.h"

namespace {

// What the document's XMP says, for this image of it.
XmpObject MakeImageXmp(CImageDocData& document, const SavedImage& image) {
  XmpObject xmp = GetDocumentXmp(document);
  xmp.SetInteger(XmpSchema::kEXIF, "PixelXDimension", image.width);
  xmp.SetInteger(XmpSchema::kEXIF, "PixelYDimension", image.height);
  SetFormat(xmp, image.mime_type);
  return xmp;
}

std::string MakeSourceURL(std::string_view path) {
  if (!path.starts_with('/')) return {};
  const FilePath source = MakeFilePath(path);
  return source.IsFolder() || !Exists(source) ? std::string() : PathToFileURL(source);
}

// The image is a new document, which came from the other one.
std::string MakePacket(XmpObject xmp, const MetadataOutputSettings& settings, std::string_view source_path) {
  AssignDerivedIdentifiers(xmp);
  SetCreateDateNow(xmp);
  if (settings.add_xmp_source_file_uri) SetSourceReference(xmp, MakeSourceURL(source_path));
  if (!settings.write_minimal_xmp) return WriteXmpPacket(xmp);
  const XmpNamespaceMask minimal = {XmpSchema::kBasic, XmpSchema::kThumbnails, XmpSchema::kMedia, XmpSchema::kWeb};
  return WriteXmpPacket(minimal.FilterCopy(std::move(xmp), true));
}

}  // namespace

void AddTargetMetadata(CImageDocData& document, const SavedImage& image, const MetadataOutputSettings& settings,
                       std::string_view source_path) {
  ImageResources& records = document.GetImageResources();
  records.Remove(ResourceID::kEXIF);
  records.Remove(ResourceID::kXMP);
  if (!settings.add_exif && !settings.add_xmp) return;
  XmpObject xmp = MakeImageXmp(document, image);
  if (settings.add_exif) {
    records.Remove(ResourceID::kCaption);  // an older form of what EXIF says
    WriteExifResource(xmp, image.mime_type, records);
  }
  if (settings.add_xmp) StoreXMPResource(document, MakePacket(std::move(xmp), settings, source_path));
}
