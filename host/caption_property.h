#ifndef TRIMWELL_HOST_CAPTION_PROPERTY_H
#define TRIMWELL_HOST_CAPTION_PROPERTY_H

#include "host/document.h"

// The document's texts as an IPTC record. Texts are cut at the record's limits, between characters.
Bytes MakeCaptionProperty(const DocumentTexts& texts);

#endif
