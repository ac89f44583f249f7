#pragma once

#include <string>
#include <string_view>

class CImageDocData;

// XMP packets among a document's records, from where the writers of files embed them.

void StoreXMPResource(CImageDocData& document, std::string_view packet);

std::string SerializeDocumentXMP(CImageDocData& document);  // its own XMP
void StoreDocumentXMP(CImageDocData& document);             // with the dates of a save

// The record's packet takes the place of the document's XMP, and the record goes. Throws XmpError, and changes nothing,
// when it is no packet.
void ReadXMPResource(CImageDocData& document);
