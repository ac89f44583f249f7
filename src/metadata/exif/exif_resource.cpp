/*
 * Carries EXIF between a document's image resources and its XMP. On the way out the XMP becomes
 * fields, which are fitted to the file type, written as bytes and stored under one resource. On
 * the way in up to two resources are parsed in turn and merged into the XMP.
 */
#include "metadata/exif/exif_resource.h"

#include "imaging/persistence/image_resources.h"
#include "metadata/exif/exif_from_xmp.h"
#include "metadata/exif/exif_reader.h"
#include "metadata/exif/exif_to_xmp.h"
#include "metadata/exif/exif_writer.h"
#include "metadata/xmp/metadata_holder.h"
#include "webdoc/image_doc_data.h"

namespace {

// Every JPEG file with EXIF must have some fields. Its data tells its own kind of samples, which EXIF may not repeat.
std::vector<ExifField> FitToJPEG(std::vector<ExifField> fields) {
  std::erase_if(fields, [](const ExifField& field) {
    return field.tag->name == "BitsPerSample" || field.tag->name == "SamplesPerPixel";
  });
  const auto require = [&](ExifDirectory directory, std::string_view name, std::vector<std::string> texts) {
    // Appending is enough because the writer keeps the first field it meets for a tag, so a value
    // that came from the XMP wins over the one given here.
    fields.push_back({directory, FindExifTag(directory, name), std::move(texts)});  // one that is there comes first
  };
  require(ExifDirectory::kCamera, "ExifVersion", {"0220"});
  require(ExifDirectory::kCamera, "ComponentsConfiguration", {"1", "2", "3", "0"});  // Y, Cb, Cr
  require(ExifDirectory::kCamera, "FlashPixVersion", {"0100"});
  require(ExifDirectory::kImage, "YCbCrPositioning", {"1"});  // between the pixels
  return fields;
}

std::vector<uint8_t> MakeExifBlock(const XmpObject& xmp, std::string_view mime_type) {
  if (mime_type == "image/jpeg") return WriteExifBlock(FitToJPEG(MakeExifFields(xmp)), std::endian::big);
  // The camera's directory is asked for explicitly, so it is written even if no field belongs to
  // it.
  if (mime_type == "image/x-vandel")
    return WriteExifBlock(MakeExifFields(xmp), std::endian::big, {ExifDirectory::kCamera});
  if (mime_type == "image/tiff") return WriteExifIFD(MakeExifFields(xmp), std::endian::little);
  return {};
}

}  // namespace

void WriteExifResource(const XmpObject& xmp, std::string_view mime_type, ImageResources& records) {
  // Comes first so that a type without EXIF isn't left with an old block.
  records.Remove(ResourceID::kEXIF);
  if (const std::vector<uint8_t> block = MakeExifBlock(xmp, mime_type); !block.empty())
    records.Set(ResourceID::kEXIF, VMBuffer(block));
}

void ExportExifResource(CImageDocData& document, std::string_view mime_type) {
  const XmpObject xmp = GetDocumentXmp(document);
  WriteExifResource(xmp, mime_type, document.GetImageResources());
}

void ImportExifResources(CImageDocData& document, std::vector<NanoTrellis::StringKey>& warnings) {
  // The second block is merged later, so its value stays where both set the same property. If
  // parsing it throws, the changes from the first are already in the document.
  for (ResourceID id : {ResourceID::kEXIF, ResourceID::kSecondEXIF}) {
    if (!document.GetImageResources().Has(id)) continue;
    const std::vector<ExifField> fields = ReadExifBlock(document.GetImageResources().GetData(id).GetBytes(), warnings);
    ChangeDocumentXmp(document, {.refresh = false, .full = false},
                      [&](XmpObject& xmp) { ExifFieldsToXMP(fields, xmp); });
  }
}
