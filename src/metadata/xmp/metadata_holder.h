#pragma once

#include <functional>
#include <optional>
#include <string>
#include <string_view>

#include "metadata/xmp/xmp_object.h"

class CImageDocData;
class FilePath;

// The XMP that belongs to a document. It is made of the document's texts when it is first asked for, and stays with the
// document, which so keeps its identifiers and dates.

// The defaults are what a save needs.
struct XmpRequest {
  bool refresh = true;  // bring it in line with the picture
  bool full = true;     // when it has yet to be made: of all file information, not only caption, copyright and title
};
XmpObject GetDocumentXmp(CImageDocData& document, XmpRequest request = {});

// For XMP from elsewhere, from which the document also takes its caption, copyright and title.
void SetDocumentXmp(CImageDocData& document, const XmpObject& xmp);

// Changes the document's own, or after a failure nothing. Of its three texts the document takes only those that the
// change touches: the title of the picture may be another one than that of its page.
void ChangeDocumentXmp(CImageDocData& document, XmpRequest request, const std::function<void(XmpObject&)>& change);

// The date of the metadata as it was when it was read; empty when none was.
std::string GetXmpTimestamp(const CImageDocData& document);
void SetXmpTimestamp(CImageDocData& document, std::string_view date);
// For a save: the document is modified now, and so is its metadata unless that still has the date of the stamp.
void UpdateTimeStamps(CImageDocData& document);

XmpObject DeriveDocumentXMP(CImageDocData& document, bool refresh);
void AssignDocumentIdentifiers(CImageDocData& document);  // makes it a new document, derived from what it was
void SetDocumentCreatorTool(CImageDocData& document);
void SetDocumentCreateDateNow(CImageDocData& document);
void SetDocumentCreateDate(CImageDocData& document, const FilePath& file);  // to that of the file
std::optional<XmpValue> GetDocumentProperty(CImageDocData& document, std::string_view schema, std::string_view name);
bool HasDocumentProperty(CImageDocData& document, std::string_view schema, std::string_view name);
