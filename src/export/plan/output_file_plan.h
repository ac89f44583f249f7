#pragma once

#include <map>
#include <set>
#include <string>
#include <vector>

#include "export/plan/output_folder.h"
#include "export/plan/planned_files.h"
#include "foundation/files/file_path.h"
#include "html/page/generation_context.h"
#include "html/page/output_file_key.h"
#include "html/page/state_image_table.h"
#include "webdoc/output/output_settings.h"

class CTargetManager;
class LProgressScope;

struct ExportChoice {
  bool write_images = true;
  bool write_html = true;
  std::vector<SliceID> slices = {};  // empty for all
};

// What a plan must keep away from.
struct ReservedNames {
  std::vector<FilePath> pages = {};
  // Names that other documents in the same page have taken.
  std::set<std::u16string> files = {};           // in lower case
  std::set<std::u16string> metadata_files = {};  // likewise
  std::set<std::u16string> identifiers = {};
};

// Every image file that an export writes, with its place on disk and the address that the page knows it by. The names
// are all different, also for systems to which upper and lower case are the same. A part of a document gets the names
// that it has among all of it, so that it can be saved again into the same folder.
class OutputFilePlan {
 public:
  struct FileToWrite {
    FilePath path;
    FilePath xmp_path;  // of the file with its metadata; empty when there is none
  };
  using Files = std::map<OutputFileKey, FileToWrite>;  // in the reading order of the page

  // The settings must outlive the plan. `manager` is the document's, and compares its looks.
  OutputFilePlan(const Vireo::TargetGenerationContext& context, const HTMLSettings& settings,
                 const ExportChoice& choice, const ReservedNames& reserved, CTargetManager& manager,
                 LProgressScope& progress);

  const Files& GetFilesToWrite() const { return files_to_write_; }
  const StateImageTable& GetPageReferences() const { return page_references_; }
  const OutputFolder& GetFolder() const { return folder_; }

  void SetFilesToWrite(Files files) { files_to_write_ = std::move(files); }
  void SetPageReferences(StateImageTable references) { page_references_ = std::move(references); }

  bool HasLongFileNames() const;  // as they were planned: longer than some systems allow
  std::vector<FilePath> GetExistingFiles() const;
  void RemoveFiles(const std::vector<FilePath>& paths);

  static bool IsSideFile(const OutputFileKey& key) { return key.slice.GetSliceID() == kNoSlice; }
  static bool HasSeveralImages(const CImageDocData& document);

 private:
  PlannedFiles PlanFiles(const Vireo::TargetGenerationContext& context, const ExportChoice& choice,
                         CTargetManager& manager, LProgressScope& progress) const;
  void PlanSideFiles(const CImageDocData& document, const std::vector<Vireo::Slice>& cells, const ExportChoice& choice,
                     PlannedFiles& planned) const;
  void AssignPaths(const PlannedFiles& everything, bool avoid_existing, const ReservedNames& reserved,
                   const MetadataOutputSettings& metadata);
  void MakePageReferences(const CImageDocData& document, const ReservedNames& reserved, CTargetManager& manager);

  const HTMLSettings& settings_;
  OutputFolder folder_;
  PlannedFiles planned_;
  Files files_to_write_;
  StateImageTable page_references_;
};
