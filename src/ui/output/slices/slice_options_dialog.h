#pragma once

class CImageDocument;

// Lets the user edit name, link, texts, alignment and background of the selected slices. True when the user confirmed;
// the document has the changes then, and the same slices are selected.
bool EditSliceOptions(CImageDocument& document);
