#include "metadata/target_metadata.h"

#include "foundation/files/file_system.h"
#include "foundation/files/file_url.h"
#include "imaging/persistence/image_resource_writers.h"
#include "metadata/exif/exif_from_xmp.h"
#include "metadata/exif/exif_writer.h"
#include "metadata/xmp/metadata_holder.h"
#include "metadata/xmp/xmp_dates.h"
#include "metadata/xmp/xmp_identifiers.h"
#include "metadata/xmp/xmp_namespaces.h"
#include "metadata/xmp/xmp_packet.h"
#include "webdoc/image_doc_data.h"

namespace {

// What the document's XMP says, for this image of it.
XmpObject MakeImageXmp(CImageDocData& document, const SavedImage& image) {
  XmpObject xmp = GetDocumentXmp(document);
  xmp.SetText(XmpSchema::kEXIF, "PixelXDimension", std::to_string(image.width));
  xmp.SetText(XmpSchema::kEXIF, "PixelYDimension", std::to_string(image.height));
  xmp.SetText(XmpSchema::kBasic, "Format", image.mime_type);
  return xmp;
}

// Every JPEG file with EXIF must have these.
struct RequiredField {
  ExifDirectory directory;
  uint16_t tag;
  std::vector<std::string> texts;
};
const RequiredField kRequiredFields[] = {
    {ExifDirectory::kCamera, 0x9000, {"0220"}},              // ExifVersion
    {ExifDirectory::kCamera, 0x9101, {"1", "2", "3", "0"}},  // ComponentsConfiguration: Y, Cb, Cr
    {ExifDirectory::kCamera, 0xA000, {"0100"}},              // FlashPixVersion
    {ExifDirectory::kImage, 0x0213, {"1"}},                  // YCbCrPositioning: between the pixels
};

// JPEG data tells its own kind of samples: EXIF doesn't allow to repeat it.
bool IsToldByJPEG(const ExifField& field) {
  constexpr uint16_t kBitsPerSample = 0x0102, kSamplesPerPixel = 0x0115;
  return field.directory == ExifDirectory::kImage &&
         (field.tag->number == kBitsPerSample || field.tag->number == kSamplesPerPixel);
}

std::vector<uint8_t> MakeExifBlock(const XmpObject& xmp) {
  std::vector<ExifField> fields = MakeExifFields(xmp);  // which come first, and so count
  std::erase_if(fields, IsToldByJPEG);
  for (const auto& [directory, tag, texts] : kRequiredFields)
    fields.push_back({directory, FindExifTag(directory, tag), texts});
  return WriteExifBlock(fields, std::endian::big);
}

// The image is a new document, which came from the other one.
void GiveOwnIdentity(XmpObject& xmp) {
  XmpObject parent;
  parent.SetText(XmpSchema::kResource, "documentID", xmp.GetText(XmpSchema::kMedia, "DocumentID"));
  parent.SetText(XmpSchema::kResource, "instanceID", NewInstanceID());
  xmp.Set(XmpSchema::kMedia, "DerivedFrom", XmpValue(std::move(parent)));
  xmp.SetText(XmpSchema::kMedia, "DocumentID", NewDocumentID());
  xmp.SetText(XmpSchema::kBasic, "CreateDate", GetCurrentXmpDate());
}

void AddSource(XmpObject& xmp, std::string_view path) {
  if (!path.starts_with('/')) return;
  const FilePath source = MakeFilePath(path);
  if (source.IsFolder() || !Exists(source)) return;
  xmp.Set(XmpSchema::kWeb, "SourceReference", {XmpForm::kAlternatives, {XmpValue(PathToFileURL(source), "x-default")}});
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
    if (image.mime_type == "image/jpeg") records.Set(ResourceID::kEXIF, VMBuffer(MakeExifBlock(xmp)));
  }
  if (settings.add_xmp) {
    GiveOwnIdentity(xmp);
    if (settings.add_xmp_source_file_uri) AddSource(xmp, source_path);
    if (settings.write_minimal_xmp)
      xmp.KeepSchemas({XmpSchema::kBasic, XmpSchema::kThumbnails, XmpSchema::kMedia, XmpSchema::kWeb});
    StWriteImageResource writer(records, ResourceID::kXMP, std::endian::big, "XMP Metadata");
    writer.GetStream().WriteCString(WriteXmpPacket(xmp));
    writer.Finish();
  }
}
