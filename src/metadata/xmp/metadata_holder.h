#pragma once

#include "metadata/xmp/xmp_object.h"

class CImageDocData;

// The XMP that belongs to a document. It is made of the document's texts when it is first asked for, and stays with the
// document, which so keeps its identifiers and dates. Every call brings it in line with the picture.
XmpObject GetDocumentXmp(CImageDocData& document);

// For XMP from elsewhere, from which the document also takes its caption, copyright and title.
void SetDocumentXmp(CImageDocData& document, const XmpObject& xmp);
