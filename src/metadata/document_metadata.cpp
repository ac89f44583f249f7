#include "metadata/document_metadata.h"

#include <algorithm>
#include <functional>
#include <initializer_list>
#include <new>

#include "imaging/persistence/image_resources.h"
#include "imaging/persistence/iptc_record.h"
#include "metadata/caption_digest.h"
#include "metadata/exif/exif_resource.h"
#include "metadata/iptc_xmp.h"
#include "metadata/xmp/xmp_error.h"
#include "metadata/xmp/xmp_resource.h"
#include "webdoc/image_doc_data.h"

namespace {

using Step = std::function<void()>;
using Records = std::initializer_list<ResourceID>;

void Guard(const Step& step, const char* general_message, MetadataMessages& messages) {
  try {
    step();
  } catch (const XmpError& error) {
    messages.push_back(error.GetMessageKey());
  } catch (const std::bad_alloc&) {
    throw;
  } catch (const NanoTrellis::MemoryFullException&) {
    throw;
  } catch (...) {
    messages.emplace_back(general_message);
  }
}

void Remove(CImageDocData& document, Records records) {
  for (ResourceID id : records) document.GetImageResources().Remove(id);
}

void ReadPart(CImageDocData& document, Records records, const Step& read, const char* general_message,
              MetadataMessages& messages) {
  if (std::ranges::none_of(records, [&](ResourceID id) { return document.GetImageResources().Has(id); })) return;
  Guard(read, general_message, messages);
  Remove(document, records);
}

void ReadEXIF(CImageDocData& document, MetadataMessages& messages) {
  ReadPart(
      document, {ResourceID::kEXIF, ResourceID::kSecondEXIF}, [&] { ImportExifResources(document, messages); },
      "$$$/Inkwell/ReadEXIF/unknownException=Reading the EXIF metadata failed with a general exception.  Skipping EXIF "
      "parsing.",
      messages);
}

}  // namespace

void ReadIPTC(CImageDocData& document, MetadataMessages& messages) {
  const auto read = [&](Records records, const Step& step) {
    ReadPart(document, records, step,
             "$$$/Inkwell/ReadIPTC/unknownException=Reading the IPTC metadata failed with a general exception.  "
             "Skipping IPTC parsing.",
             messages);
  };
  read({ResourceID::kCaption}, [&] { ImportIPTCResource(document); });
  // The rights may have come without a caption, or with a damaged one.
  read({ResourceID::kURL, ResourceID::kCopyrightFlag}, [&] { IPTCToXMP(document, {}); });
}

void ReadXMP(CImageDocData& document, MetadataMessages& messages) {
  ReadPart(
      document, {ResourceID::kXMP}, [&] { ReadXMPResource(document); },
      "$$$/Inkwell/ReadXMP/unknownException=Reading the XMP metadata failed with a general exception.  Skipping XMP "
      "parsing.",
      messages);
}

void ReadMetadata(CImageDocData& document, MetadataMessages& messages) {
  ReadEXIF(document, messages);
  const ImageResources& records = document.GetImageResources();
  if (records.Has(ResourceID::kCaptionDigest) && ReadCaptionDigest(records) != ComputeIPTCDigest(records))
    ReadXMP(document, messages);
  ReadIPTC(document, messages);
  ReadXMP(document, messages);  // unless it is gone by now
}

MetadataMessages WriteMetadata(CImageDocData& document, uint8_t parts, std::string_view mime_type) {
  MetadataMessages messages;
  const auto write_part = [&](MetadataPart part, Records records, const Step& write, const char* general_message) {
    Remove(document, records);  // they would keep what the XMP has lost since
    if (parts & part) Guard(write, general_message, messages);
  };
  write_part(
      kEXIFPart, {ResourceID::kEXIF, ResourceID::kSecondEXIF}, [&] { ExportExifResource(document, mime_type); },
      "$$$/Inkwell/WriteEXIF/unknownException=Writing the EXIF metadata failed with a general exception.  Skipping "
      "EXIF output.");
  write_part(
      kIPTCPart, {ResourceID::kCaption, ResourceID::kURL, ResourceID::kCopyrightFlag},
      [&] { ExportIPTCResource(document); },
      "$$$/Inkwell/WriteIPTC/unknownException=Writing the IPTC metadata failed with a general exception.  Skipping "
      "IPTC output.");
  if (parts & kIPTCPart)
    WriteCaptionDigest(ComputeIPTCDigest(document.GetImageResources()), document.GetImageResources());
  write_part(
      kXMPPart, {ResourceID::kXMP}, [&] { StoreDocumentXMP(document); },
      "$$$/Inkwell/WriteXMP/unknownException=Writing the XMP metadata failed with a general exception.  Skipping XMP "
      "output.");
  return messages;
}
