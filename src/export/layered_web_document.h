#pragma once

class CImage;
class CImageDocData;
class FilePort;

// Makes the document what a layered file holds, ready to be exported: the image with its frames, slices, image maps and
// rollovers, and how it is optimised and saved. Slices, image maps and output settings stay when the file has none. Its
// listeners hear of the changes at the end, and a failure changes nothing.
//
// Answers the document's image. The library must have been started, and RegisterWebDoc() called.
CImage& ReadLayeredWebDocument(FilePort& file, CImageDocData& document);
