#include "metadata/xmp/xmp_resource.h"

#include "imaging/persistence/image_resource_writers.h"
#include "metadata/xmp/metadata_holder.h"
#include "metadata/xmp/xmp_dates.h"
#include "metadata/xmp/xmp_error.h"
#include "metadata/xmp/xmp_namespaces.h"
#include "metadata/xmp/xmp_packet.h"
#include "webdoc/image_doc_data.h"

void StoreXMPResource(CImageDocData& document, std::string_view packet) {
  StWriteImageResource writer(document.GetImageResources(), ResourceID::kXMP, std::endian::big, "XMP Metadata");
  writer.GetStream().WriteCString(packet);
  writer.Finish();
}

std::string SerializeDocumentXMP(CImageDocData& document) { return WriteXmpPacket(GetDocumentXmp(document)); }

void StoreDocumentXMP(CImageDocData& document) {
  UpdateTimeStamps(document);
  StoreXMPResource(document, SerializeDocumentXMP(document));
}

void ReadXMPResource(CImageDocData& document) {
  const std::optional<XmpObject> xmp = ReadXmpPacket(document.GetImageResources().GetText(ResourceID::kXMP));
  if (!xmp) throw XmpError("$$$/Inkwell/ReadXMP/BadPacket=The XMP metadata is damaged.  Skipping XMP parsing.");
  const std::string date = xmp->GetText(XmpSchema::kBasic, "MetadataDate");
  SetXmpTimestamp(document, date.empty() ? GetCurrentXmpDate() : date);
  SetDocumentXmp(document, *xmp);
  document.GetImageResources().Remove(ResourceID::kXMP);
}
