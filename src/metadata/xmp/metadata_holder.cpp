#include "metadata/xmp/metadata_holder.h"

#include "foundation/text/atom.h"
#include "framework/core/framework_host.h"
#include "metadata/xmp/document_properties.h"
#include "metadata/xmp/xmp_dates.h"
#include "metadata/xmp/xmp_identifiers.h"
#include "metadata/xmp/xmp_namespaces.h"
#include "webdoc/image_doc_data.h"

namespace {

struct MetadataHolder : Vireo::DocDataItem {
  explicit MetadataHolder(XmpObject own_xmp) : xmp(std::move(own_xmp)) {}

  const XmpObject xmp;
};

int32_t GetKey() { return int32_t(Atom("XMP").GetId()); }

void Store(CImageDocData& document, const XmpObject& xmp) {
  document.SetDocDataItem(GetKey(), std::make_shared<MetadataHolder>(xmp));
}

void Complete(XmpObject& xmp, std::string_view schema, std::string_view name, std::string_view text) {
  if (xmp.GetText(schema, name).empty()) xmp.SetText(schema, name, text);
}

}  // namespace

XmpObject GetDocumentXmp(CImageDocData& document) {
  const bool is_new = !document.HasDocDataItem(GetKey());
  const XmpObject stored =
      is_new ? MakeXmpOfTexts(document) : static_cast<const MetadataHolder&>(document.GetDocDataItem(GetKey())).xmp;
  XmpObject xmp = stored;
  const std::string now = GetCurrentXmpDate();
  UpdateXmpOfPicture(document, xmp);
  Complete(xmp, XmpSchema::kBasic, "CreatorTool", GetPluginDisplayName().UTF8());
  Complete(xmp, XmpSchema::kBasic, "CreateDate", now);
  Complete(xmp, XmpSchema::kBasic, "Format", "image/x-vandel");
  Complete(xmp, XmpSchema::kMedia, "DocumentID", NewDocumentID());
  Complete(xmp, XmpSchema::kMedia, "VersionID", "1");
  if (xmp == stored) return xmp;
  xmp.SetText(XmpSchema::kBasic, "MetadataDate", now);
  xmp.SetText(XmpSchema::kBasic, "ModifyDate", now);
  Store(document, xmp);
  return xmp;
}

void SetDocumentXmp(CImageDocData& document, const XmpObject& xmp) {
  ReadTextsFromXmp(xmp, document);
  Store(document, xmp);
}
