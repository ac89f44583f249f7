#pragma once

#include <deque>
#include <set>

#include "export/export_job.h"
#include "export/plan/output_file_plan_set.h"
#include "webdoc/image_doc_data.h"

// One layer of the editor's document as a document of its own.
struct ExportedLayer {
  CImageDocData document;
  GPoint position;                   // in the page
  std::vector<SliceID> slices = {};  // empty for all
};

// The export by layers: each has images of its own, and one page places them over each other.
class LayerExportJob : public ExportJob {
 public:
  // `document` gives the page its title and background. It and the settings must outlive the job.
  LayerExportJob(const CImageDocData& document, const std::vector<ExportedLayer>& layers, const FilePath& destination,
                 const HTMLSettings& settings, bool write_images, bool write_html);

  size_t GetDocumentCount() const override { return layers_.size(); }
  CImageDocData& GetDocument(size_t index) override { return layers_.at(index).layer.document; }
  const OutputFilePlan& GetPlan(size_t index = 0) const override { return plans_->GetPlan(index); }
  std::vector<FilePath> GetExistingFiles() const override;
  void KeepFiles(const std::vector<FilePath>& files) override;

 private:
  struct Record {
    Record(const ExportedLayer& source, const FilePath& destination);

    ExportedLayer layer;
    Vireo::TargetGenerationContext context;
  };

  void PlanLayers(const HTMLSettings& settings);
  void WriteImages(const DirectoryPath& folder, LProgressScope& progress) override;
  void WriteHtml(const DirectoryPath& folder, LProgressScope& progress) override;
  Vireo::UTreeElement BuildPageTree(const DirectoryPath& folder) override;

  const CImageDocData& document_;
  bool write_images_;
  FilePath page_path_;          // empty when no page is written
  std::set<size_t> map_files_;  // of which layers
  std::deque<Record> layers_;
  std::optional<OutputFilePlanSet> plans_;
  std::vector<std::u16string> server_map_texts_;
};
