#pragma once

#include <map>
#include <string>
#include <vector>

#include "export/output_folder.h"
#include "foundation/files/file_path.h"
#include "html/page/generation_context.h"
#include "html/page/output_file_key.h"
#include "html/page/state_image_table.h"
#include "webdoc/output/output_settings.h"

struct ExportChoice {
  bool write_images = true;
  bool write_html = true;
  std::vector<SliceID> slices = {};  // empty for all
};

// A file name before it is known whether others have the same.
struct PlannedFile {
  std::u16string base_name;
  std::u16string extension;  // with its dot, or empty
};

// Every image file that an export writes, with its place on disk and the address that the page knows it by. The names
// are all different, also for systems to which upper and lower case are the same.
class OutputFilePlan {
 public:
  struct FileToWrite {
    FilePath path;
    FilePath xmp_path;  // of the file with its metadata; empty when there is none
  };
  using Files = std::map<OutputFileKey, FileToWrite>;  // in the reading order of the page

  // `page_path` is where the page goes, or empty.
  OutputFilePlan(const Vireo::TargetGenerationContext& context, const HTMLSettings& settings,
                 const ExportChoice& choice, const FilePath& page_path);

  const Files& GetFilesToWrite() const { return files_to_write_; }
  const StateImageTable& GetPageReferences() const { return page_references_; }
  const OutputFolder& GetFolder() const { return folder_; }

  std::vector<FilePath> GetExistingFiles() const;
  void RemoveFiles(const std::vector<FilePath>& paths);

  static bool IsSideFile(const OutputFileKey& key) { return key.slice.GetSliceID() == kNoSlice; }

 private:
  using PlannedFiles = std::map<OutputFileKey, PlannedFile>;

  PlannedFiles PlanFiles(const Vireo::TargetGenerationContext& context, const ExportChoice& choice) const;
  void AssignPaths(const PlannedFiles& files, bool avoid_existing, const FilePath& page_path);
  void AssignXmpPaths(const MetadataOutputSettings& metadata);
  void MakePageReferences(const PlannedFiles& files);

  const HTMLSettings& settings_;
  OutputFolder folder_;
  Files files_to_write_;
  StateImageTable page_references_;
};
