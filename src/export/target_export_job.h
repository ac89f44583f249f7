#pragma once

#include <cstdint>
#include <vector>

#include "export/output_file_plan.h"
#include "foundation/files/file_path.h"
#include "html/page/generation_context.h"
#include "webdoc/output/output_settings.h"

class LProgressScope;

// One export of a document: the images of its slices, in the image folder when there is a page or more than one, and
// the page around them. Making the job only plans the files; nothing is touched before Write().
class TargetExportJob {
 public:
  // All must outlive the job.
  TargetExportJob(Vireo::TargetGenerationContext& context, const HTMLSettings& settings, const ExportChoice& choice);

  // The page, then the images: what is there already and would be replaced.
  std::vector<FilePath> GetExistingFiles() const;
  // Leaves files out, because the user wants to keep those that are there.
  void KeepFiles(const std::vector<FilePath>& files);

  // Every file is whole or as it was before; the first failure ends the export, and files written until then stay.
  void Write(LProgressScope& progress);

  uint64_t GetBytesWritten() const { return bytes_written_; }

 private:
  void WriteImages(LProgressScope& progress);
  void WriteSideFiles();
  void WritePage();

  Vireo::TargetGenerationContext& context_;
  const HTMLSettings& settings_;
  const ExportChoice choice_;
  FilePath page_path_;  // empty when no page is written
  OutputFilePlan plan_;
  uint64_t bytes_written_ = 0;
};
