#pragma once

#include "host/documents/document.h"

// The document's texts as an IPTC record. Texts are cut at the record's limits, between characters.
Bytes MakeCaptionProperty(const DocumentTexts& texts);
