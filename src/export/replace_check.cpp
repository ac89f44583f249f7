/*
 * Asks about files already on disk before a job writes, and passes the answer to KeepFiles; an
 * empty list still counts as consent.
 */
#include "export/replace_check.h"

#include "export/plan/numbering.h"

bool ConfirmReplaceExistingFiles(ExportJob& job, const ReplaceQuestion& question) {
  if (!question || !AsksBeforeReplacing(job.GetSettings().file_saving)) return true;
  const std::vector<FilePath> existing = job.GetExistingFiles();
  if (existing.empty()) return true;
  const auto files_to_keep = question(existing);
  if (!files_to_keep) return false;
  job.KeepFiles(*files_to_keep);
  return true;
}
