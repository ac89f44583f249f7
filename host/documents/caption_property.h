#pragma once

#include "host/documents/document.h"

// Datasets of IPTC's application record, which pictures have, too.
inline constexpr uint8_t kIptcApplicationRecord = 2;
inline constexpr uint8_t kIptcAuthor = 80, kIptcCopyright = 116, kIptcCaption = 120;

// The document's texts as an IPTC record. Texts are cut at the record's limits, between characters.
Bytes MakeCaptionProperty(const DocumentTexts& texts);
