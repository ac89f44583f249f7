#pragma once

class CImage;
class CImageDocData;
class FilePort;
class LProgressScope;
class SWriteStream;

// Makes the document what a layered file holds, ready to be exported: the image with its frames, slices, image maps and
// rollovers, and how it is optimised and saved. Slices, image maps and output settings stay when the file has none. Its
// listeners hear of the changes at the end, and a failure changes nothing.
//
// Answers the document's image. The library must have been started, and RegisterWebDoc() called.
CImage& ReadLayeredWebDocument(FilePort& file, CImageDocData& document);

// Writes all that is read above, as a layered file that the editor opens too. The stream must be big-endian.
void WriteLayeredWebDocument(const CImageDocData& document, SWriteStream& stream, LProgressScope& progress);
