#pragma once

#include <string>

#include "foundation/files/file_path.h"
#include "foundation/files/file_type_filter.h"
#include "target_settings/target_settings.h"
#include "ui/output/saving/save_optimized_choices.h"
#include "webdoc/output/output_settings.h"

class LProgressScope;

// Asks where to save and what, and saves. `last_path` is the file or folder of the save before, or empty. In `wishes`
// the user's choice takes the place of what was asked for, so that the next dialog begins with it. The answer is the
// chosen file; it is empty when the user gave up in a dialog, and what goes wrong in the save is thrown.
FilePath SaveOptimizedAs(CImageDocument& document, const FilePath& last_path, SaveWishes& wishes,
                         LProgressScope& progress);

// The name that the dialog proposes: the last file's or else the document's default one, with the latter's extension,
// and fit for the systems that the settings name.
std::string ProposeSaveName(const std::string& default_name, const FilePath& last_path, const OutputSettings& settings);

// The dialog's types. The first extension of each is what its files get: ".jpeg" where the last file had that. The
// others say which words behind a dot are extensions, and no part of a typed name.
std::vector<FileTypeFilter> MakeSaveTypes(const OutputSettings& settings, FileFormat format,
                                          const std::string& last_extension);
