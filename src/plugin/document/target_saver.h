#pragma once

#include "foundation/files/file_path.h"

class CImageDocument;
class LProgressScope;

// Writes the images and the page of a document, as its save choices and output settings say. `target` is the page or
// the only image; the other files lie beside it. Files that exist are replaced. What can't be written ends the save
// with a failure.
void SaveTargets(CImageDocument& document, const FilePath& target, LProgressScope& progress);
