#pragma once

#include <string_view>

#include "metadata/xmp/xmp_object.h"

class CImageDocData;

// What a document tells about itself, as XMP.

// The document's caption, copyright and title, and when `full` the rest of its file information. Empty texts too.
XmpObject MakeXmpOfTexts(const CImageDocData& document, bool full);
// Takes over the caption, copyright and title as far as the XMP has them, and has them otherwise than `known`.
void ReadTextsFromXmp(const XmpObject& xmp, CImageDocData& document, const XmpObject& known = {});

// Brings size, resolution and colours in line with the picture, and adds what every document has: identifiers, its
// tool, date and format. The dates of change are renewed, unless all that was new are identifiers and samples.
void RefreshImageProperties(XmpObject& xmp, const CImageDocData& document);

void SetCreateDateNow(XmpObject& xmp);
void SetCreatorTool(XmpObject& xmp);  // this program
void SetFormat(XmpObject& xmp, std::string_view mime_type);
