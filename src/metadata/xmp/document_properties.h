#pragma once

#include "metadata/xmp/xmp_object.h"

class CImageDocData;

// What a document tells about itself, as XMP.

XmpObject MakeXmpOfTexts(const CImageDocData& document);
// Takes over the caption, copyright and title as far as the XMP has them.
void ReadTextsFromXmp(const XmpObject& xmp, CImageDocData& document);

// Size, resolution and colours.
void UpdateXmpOfPicture(const CImageDocData& document, XmpObject& xmp);
