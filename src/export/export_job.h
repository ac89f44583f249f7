#pragma once

#include <optional>
#include <vector>

#include "export/plan/output_file_plan.h"
#include "export/saver_hook.h"
#include "html/page/script_functions.h"
#include "html/tree/document_tree.h"

// One export: images, the page around them, and what that needs beside it. Making a job only plans the files. When it
// writes, every file is whole or as it was before; the first failure ends it, and files written until then stay.
class ExportJob {
 public:
  ExportJob(const ExportJob&) = delete;
  ExportJob& operator=(const ExportJob&) = delete;
  virtual ~ExportJob() = default;

  void SetTargetSaverHook(Vireo::TargetSaverUIHook* hook) { hook_ = hook; }  // which must outlive the job; or null
  // Embedded objects are written into the page by a script, which lies among the images.
  void EmbedObjectsByScript() { scripts_.emplace(); }

  // The documents whose images it writes, each with its plan.
  virtual size_t GetDocumentCount() const = 0;
  virtual CImageDocData& GetDocument(size_t index) = 0;
  virtual const OutputFilePlan& GetPlan(size_t index = 0) const = 0;

  // The pages, their map file, then the images: what is there already and would be replaced.
  virtual std::vector<FilePath> GetExistingFiles() const = 0;
  // Leaves files out, because the user wants to keep those that are there.
  virtual void KeepFiles(const std::vector<FilePath>& files) = 0;

  void Write(LProgressScope& progress) { WriteInto(destination_.GetParentDirectory(), progress); }
  // The same files, with the same names and links, into a folder that stands in for the destination's.
  void WriteInto(const DirectoryPath& folder, LProgressScope& progress);

  // For those who add to the page before they write it themselves: writes the images and the script file, and answers
  // the (first) page. The job must be one for images and page.
  Vireo::UTreeElement WriteAllButPage(LProgressScope& progress);

  const HTMLSettings& GetSettings() const { return settings_; }
  uint64_t GetBytesWritten() const { return bytes_written_; }
  size_t GetImageFileCount() const { return image_file_count_; }  // without spacer and background

 protected:
  // The settings must outlive the job.
  ExportJob(const FilePath& destination, const HTMLSettings& settings)
      : destination_(destination), settings_(settings) {}

  virtual void WriteImages(const DirectoryPath& folder, LProgressScope& progress) = 0;
  virtual void WriteHtml(const DirectoryPath& folder,
                         LProgressScope& progress) = 0;                        // reports each page before writing
  virtual Vireo::UTreeElement BuildPageTree(const DirectoryPath& folder) = 0;  // the only page, with its script file

  void WritePlannedImages(Vireo::TargetGenerationContext& context, const OutputFilePlan& plan, CTargetManager& manager,
                          const DirectoryPath& folder, LProgressScope& progress);
  void AddScriptFile(Vireo::UTreeElement& page, const FilePath& page_path, const DirectoryPath& folder) const;
  void WritePage(const Vireo::UTreeElement& page, const FilePath& path, const DirectoryPath& folder);
  // `document` is the place of one that shares the page with others.
  FilePath GetMapPath(size_t document = 0) const;
  void WriteMapFile(std::u16string_view text, const DirectoryPath& folder, size_t document = 0);  // none without a text

  const FilePath& GetDestination() const { return destination_; }
  Vireo::TargetSaverUIHook* GetHook() const { return hook_; }
  ScriptFunctionList* GetScripts() { return scripts_ ? &*scripts_ : nullptr; }

 private:
  FilePath destination_;
  const HTMLSettings& settings_;
  Vireo::TargetSaverUIHook* hook_ = nullptr;
  std::optional<ScriptFunctionList> scripts_;
  uint64_t bytes_written_ = 0;
  size_t image_file_count_ = 0;
};
