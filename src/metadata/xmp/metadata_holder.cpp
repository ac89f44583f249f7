#include "metadata/xmp/metadata_holder.h"

#include <chrono>

#include "foundation/files/file_system.h"
#include "foundation/text/atom.h"
#include "metadata/xmp/derived_xmp.h"
#include "metadata/xmp/document_properties.h"
#include "metadata/xmp/xmp_dates.h"
#include "metadata/xmp/xmp_namespaces.h"
#include "webdoc/image_doc_data.h"

namespace {

// A value among the items of a document.
template <class Content>
class MetadataHolder : public Vireo::DocDataItem {
 public:
  explicit MetadataHolder(Content content) : content_(std::move(content)) {}

  static const Content* Find(const CImageDocData& document, Atom key) {
    const auto id = int32_t(key.GetId());
    return document.HasDocDataItem(id) ? &static_cast<const MetadataHolder&>(document.GetDocDataItem(id)).content_
                                       : nullptr;
  }
  static void Store(CImageDocData& document, Atom key, Content content) {
    document.SetDocDataItem(int32_t(key.GetId()), std::make_shared<MetadataHolder>(std::move(content)));
  }

 private:
  const Content content_;
};

using XmpHolder = MetadataHolder<XmpObject>;
using StampHolder = MetadataHolder<std::string>;
constexpr char kXmpKey[] = "XMP", kStampKey[] = "XmpTimestamp";

constexpr XmpRequest kAsItIs = {.refresh = false, .full = false}, kRefreshed = {.refresh = true, .full = false};

}  // namespace

XmpObject GetDocumentXmp(CImageDocData& document, XmpRequest request) {
  const XmpObject* stored = XmpHolder::Find(document, kXmpKey);
  XmpObject xmp = stored ? *stored : MakeXmpOfTexts(document, request.full);
  if (request.refresh) RefreshImageProperties(xmp, document);
  if (!stored || xmp != *stored) XmpHolder::Store(document, kXmpKey, xmp);
  return xmp;
}

void SetDocumentXmp(CImageDocData& document, const XmpObject& xmp) {
  ReadTextsFromXmp(xmp, document);
  XmpHolder::Store(document, kXmpKey, xmp);
}

void ChangeDocumentXmp(CImageDocData& document, XmpRequest request, const std::function<void(XmpObject&)>& change) {
  const XmpObject before = GetDocumentXmp(document, request);
  XmpObject xmp = before;
  change(xmp);
  ReadTextsFromXmp(xmp, document, before);
  XmpHolder::Store(document, kXmpKey, std::move(xmp));
}

std::string GetXmpTimestamp(const CImageDocData& document) {
  const std::string* stamp = StampHolder::Find(document, kStampKey);
  return stamp ? *stamp : std::string();
}

void SetXmpTimestamp(CImageDocData& document, std::string_view date) {
  StampHolder::Store(document, kStampKey, std::string(date));
}

void UpdateTimeStamps(CImageDocData& document) {
  ChangeDocumentXmp(document, {}, [&](XmpObject& xmp) {
    const std::string now = GetCurrentXmpDate();
    if (xmp.GetText(XmpSchema::kBasic, "MetadataDate") != GetXmpTimestamp(document))
      xmp.SetText(XmpSchema::kBasic, "MetadataDate", now);
    xmp.SetText(XmpSchema::kBasic, "ModifyDate", now);
  });
}

XmpObject DeriveDocumentXMP(CImageDocData& document, bool refresh) {
  return DeriveXMP(GetDocumentXmp(document, refresh ? kRefreshed : kAsItIs));
}

void AssignDocumentIdentifiers(CImageDocData& document) {
  ChangeDocumentXmp(document, kRefreshed, AssignDerivedIdentifiers);
}

void SetDocumentCreatorTool(CImageDocData& document) { ChangeDocumentXmp(document, kAsItIs, SetCreatorTool); }

void SetDocumentCreateDateNow(CImageDocData& document) { ChangeDocumentXmp(document, kAsItIs, SetCreateDateNow); }

void SetDocumentCreateDate(CImageDocData& document, const FilePath& file) {
  const int64_t created = std::chrono::system_clock::to_time_t(GetFileInfo(file).created);
  ChangeDocumentXmp(document, kAsItIs, [&](XmpObject& xmp) { xmp.SetDate(XmpSchema::kBasic, "CreateDate", created); });
}

std::optional<XmpValue> GetDocumentProperty(CImageDocData& document, std::string_view schema, std::string_view name) {
  const XmpObject xmp = GetDocumentXmp(document, kRefreshed);
  const XmpValue* value = xmp.Find(schema, name);
  return value ? std::optional(*value) : std::nullopt;
}

bool HasDocumentProperty(CImageDocData& document, std::string_view schema, std::string_view name) {
  return GetDocumentXmp(document, kRefreshed).Has(schema, name);
}
