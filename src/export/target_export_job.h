#pragma once

#include "export/export_job.h"
#include "export/plan/page_file_table.h"
#include "html/builders/html_tree_builder.h"
#include "optimise/targets/target_manager.h"

// The export of one document: the images of its slices and their rollover states, in the image folder when there is a
// page or more than one, and its page, or one for each hot spot that can be selected.
class TargetExportJob : public ExportJob {
 public:
  // Context and settings must outlive the job. `planning` hears how the states are compared.
  TargetExportJob(Vireo::TargetGenerationContext& context, const HTMLSettings& settings, const ExportChoice& choice,
                  LProgressScope* planning = nullptr);

  const PageFileTable& GetPages() const { return pages_; }  // those that will be written

  size_t GetDocumentCount() const override { return 1; }
  CImageDocData& GetDocument(size_t) override { return context_.GetImageDocData(); }
  const OutputFilePlan& GetPlan(size_t = 0) const override { return plan_; }
  std::vector<FilePath> GetExistingFiles() const override;
  void KeepFiles(const std::vector<FilePath>& files) override;

 private:
  void WriteImages(const DirectoryPath& folder, LProgressScope& progress) override;
  void WriteHtml(const DirectoryPath& folder, LProgressScope& progress) override;
  Vireo::UTreeElement BuildPageTree(const DirectoryPath& folder) override;

  Vireo::TargetGenerationContext& context_;
  const ExportChoice choice_;
  CTargetManager manager_;
  PageFileTable pages_;
  OutputFilePlan plan_;
  bool writes_map_file_;
  std::unique_ptr<Vireo::HtmlTreeBuilder> builder_;
};
