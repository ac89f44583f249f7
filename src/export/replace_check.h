#pragma once

#include <functional>
#include <optional>
#include <vector>

#include "export/export_job.h"

// Asks the user about files that an export would replace. The answer lists those to leave alone; without an answer
// nothing is to be written.
using ReplaceQuestion = std::function<std::optional<std::vector<FilePath>>(const std::vector<FilePath>& existing)>;

// Has the job keep what the user wants to keep; false when the export is given up. Without a question, as in a recorded
// export, or when the settings want none, everything is replaced.
bool ConfirmReplaceExistingFiles(ExportJob& job, const ReplaceQuestion& question);
