#pragma once

class CImageDocData;
class IPTCRecord;

// A document's file information, between its XMP and the older IPTC record. The address of the rights and the copyright
// flag, which have records of their own, go along with it.

// What the record leaves empty stays as it is, and so do items behind the end of its lists. The two other records go.
void IPTCToXMP(CImageDocData& document, const IPTCRecord& record);
// Answers whether there was anything for the record.
bool XMPToIPTC(CImageDocData& document, IPTCRecord& record);

// The same with the record among the document's own. Importing takes it away; a damaged one fails and changes nothing.
void ImportIPTCResource(CImageDocData& document);
bool ExportIPTCResource(CImageDocData& document);  // an empty record too
