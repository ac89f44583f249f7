#pragma once

#include "export/replace_check.h"
#include "foundation/files/file_path.h"

class CImageDocument;
class LProgressScope;

// Writes the images and the page of a document, as its save choices and output settings say, and stores both in the
// editor's document. `target` is the page or the only image; the other files lie beside it or in a folder there.
//
// Files that exist are replaced, after `question` if there is one; false when the user then gives up or keeps them all.
// What can't be written ends the save with a failure; where only the editor's document failed, the user is warned. When
// nothing comes of the save, that document is as before. `hook` may warn about the files' names.
bool SaveTargets(CImageDocument& document, const FilePath& target, LProgressScope& progress,
                 const ReplaceQuestion& question = {}, Vireo::TargetSaverUIHook* hook = nullptr);

// The same for a dialog, which goes on after a failure: it is shown to the user, and the answer is false.
bool SaveTargetsOrReport(CImageDocument& document, const FilePath& target, LProgressScope& progress,
                         const ReplaceQuestion& question = {}, Vireo::TargetSaverUIHook* hook = nullptr);
