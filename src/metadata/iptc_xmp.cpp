#include "metadata/iptc_xmp.h"

#include "imaging/persistence/image_resource_writers.h"
#include "imaging/persistence/iptc_record.h"
#include "metadata/metadata_text.h"
#include "metadata/xmp/metadata_holder.h"
#include "metadata/xmp/xmp_namespaces.h"
#include "webdoc/image_doc_data.h"

using namespace XmpSchema;

namespace {

// In the editor's schema, in the order of the record's fields. Aliases take four of them to Dublin Core.
constexpr std::string_view kFieldNames[IPTCRecord::kFieldCount] = {
    "Caption",  "CaptionWriter", "Headline",    "Instructions", "Author", "AuthorsPosition", "Credit",
    "Source",   "Title",         "DateCreated", "City",         "State",  "Country",         "TransmissionReference",
    "Category", "Copyright"};

constexpr struct {
  std::vector<std::string> IPTCRecord::*texts;
  size_t longest;
  std::string_view schema, name;
} kLists[] = {
    {&IPTCRecord::keywords, IPTCRecord::kLongestKeyword, kDublinCore, "subject"},
    {&IPTCRecord::supplemental_categories, IPTCRecord::kLongestCategory, kEditor, "SupplementalCategories"},
};

// The record's reader cuts texts at their longest length, also within a character.
std::string ToUTF8(const std::string& text, size_t longest) { return NativeToUTF8(text, text.size() == longest); }

void WriteRecord(const IPTCRecord& record, XmpObject& xmp) {
  for (size_t field = 0; field < IPTCRecord::kFieldCount; ++field) {
    std::string text = ToUTF8(record.GetField(field), IPTCRecord::GetLongest(field));
    if (field == IPTCRecord::kDateCreated && text.size() == 8) text.insert(6, "-").insert(4, "-");
    if (!text.empty()) xmp.SetText(kEditor, kFieldNames[field], text);
  }
  if (record.urgency != IPTCRecord::kNoUrgency) xmp.SetInteger(kEditor, "Urgency", record.urgency);
  for (const auto& list : kLists)
    for (size_t index = 0; const std::string& text : record.*list.texts)
      if (!text.empty())
        xmp.SetArrayItemBySelector(list.schema, list.name, ToUTF8(text, list.longest), index++, XmpForm::kList);
}

bool ReadRecord(const XmpObject& xmp, IPTCRecord& record) {
  bool found = false;
  for (size_t field = 0; field < IPTCRecord::kFieldCount; ++field) {
    std::string text = UTF8ToNative(xmp.GetText(kEditor, kFieldNames[field]));
    if (field == IPTCRecord::kDateCreated) std::erase(text, '-');
    if (text.empty()) continue;
    record.SetField(field, std::move(text));
    found = true;
  }
  if (xmp.Has(kEditor, "Urgency")) {
    const int32_t urgency = xmp.GetInteger(kEditor, "Urgency").value_or(-1);
    record.urgency = urgency >= 0 && urgency <= 9 ? urgency : IPTCRecord::kNoUrgency;
    found = true;
  }
  for (const auto& list : kLists) {
    std::vector<std::string>& texts = record.*list.texts = {};
    if (const XmpValue* value = xmp.Find(list.schema, list.name))
      for (const XmpValue& item : value->items) texts.push_back(UTF8ToNative(item.GetMainText()));
    found |= !texts.empty();
  }
  return found;
}

void WriteRights(const ImageResources& records, XmpObject& xmp) {
  if (const std::string address = records.GetText(ResourceID::kURL); !address.empty())
    xmp.SetText(kRights, "WebStatement", NativeToUTF8(address));
  const std::vector<uint8_t> flag = records.GetData(ResourceID::kCopyrightFlag).GetBytes();
  if (!flag.empty() && flag.front() != 0) xmp.SetBoolean(kRights, "Marked", true);
}

void ReadRights(const XmpObject& xmp, ImageResources& records) {
  if (xmp.Has(kRights, "WebStatement")) {
    const std::string address = UTF8ToNative(xmp.GetText(kRights, "WebStatement"));
    records.Set(ResourceID::kURL, VMBuffer(std::vector<uint8_t>(address.begin(), address.end())));
  }
  if (xmp.Has(kRights, "Marked")) {
    const uint8_t flag[] = {xmp.GetBoolean(kRights, "Marked").value_or(false)};
    records.Set(ResourceID::kCopyrightFlag, VMBuffer(flag));
  }
}

}  // namespace

void IPTCToXMP(CImageDocData& document, const IPTCRecord& record) {
  ChangeDocumentXmp(document, {.refresh = false, .full = false}, [&](XmpObject& xmp) {
    WriteRecord(record, xmp);
    WriteRights(document.GetImageResources(), xmp);
  });
  document.GetImageResources().Remove(ResourceID::kURL);
  document.GetImageResources().Remove(ResourceID::kCopyrightFlag);
}

bool XMPToIPTC(CImageDocData& document, IPTCRecord& record) {
  const XmpObject xmp = GetDocumentXmp(document);
  ReadRights(xmp, document.GetImageResources());
  return ReadRecord(xmp, record);
}

void ImportIPTCResource(CImageDocData& document) {
  if (!document.GetImageResources().Has(ResourceID::kCaption)) return;
  const std::vector<uint8_t> bytes = document.GetImageResources().GetData(ResourceID::kCaption).GetBytes();
  SReadStream stream(bytes, std::endian::big);
  IPTCRecord record;
  record.Read(stream);
  IPTCToXMP(document, record);
  document.GetImageResources().Remove(ResourceID::kCaption);
}

bool ExportIPTCResource(CImageDocData& document) {
  IPTCRecord record;
  const bool found = XMPToIPTC(document, record);
  StWriteImageResource writer(document.GetImageResources(), ResourceID::kCaption);
  if (found) IPTCRecord::WriteUTF8Envelope(writer.GetStream());
  record.Write(writer.GetStream());
  writer.Finish();
  return found;
}
