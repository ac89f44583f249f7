#pragma once

#include <cstdint>
#include <optional>
#include <vector>

#include "export/plan/output_file_plan.h"
#include "formats/format_helper.h"
#include "html/page/generation_context.h"
#include "imaging/persistence/vm_buffer.h"
#include "optimise/targets/target_manager.h"

// Writes the image files of an export: each cell of the page out of the picture that its group of slices was optimised
// to.
class TargetExporter {
 public:
  // All must outlive the exporter.
  TargetExporter(Vireo::TargetGenerationContext& context, CTargetManager& manager);

  // Returns the bytes written. The files of the spacer and the background are somebody else's.
  uint64_t ExportTargets(const OutputFilePlan::Files& files, LProgressScope& progress);

  // One image into a port, from its beginning, without a colour profile. Returns the bytes written.
  uint64_t ExportToPort(const OutputFileKey& key, FilePort& port, LProgressScope& progress);

 private:
  using FileEntry = OutputFilePlan::Files::value_type;

  // An image file with everything that belongs to the document's thread, so that several can be written side by side.
  struct Target {
    const OutputFilePlan::FileToWrite* paths;
    TargetFile image;
    std::optional<VMBuffer> xmp;  // for a file of its own
  };

  void Optimize(const std::vector<const FileEntry*>& files, LProgressScope& progress);
  Target MakeTarget(const FileEntry& file);

  Vireo::TargetGenerationContext& context_;
  CImageDocData& document_;
  CTargetManager& manager_;
  const FormatMetadata metadata_;
};
