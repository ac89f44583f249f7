#include "export/layer_export_job.h"

#include <algorithm>

#include "export/plan/page_file_table.h"
#include "foundation/files/file_system.h"
#include "foundation/text/native_text.h"
#include "framework/core/progress_scope.h"
#include "html/builders/html_factory.h"
#include "html/page/hot_spot_lookups.h"
#include "optimise/targets/target_manager.h"

LayerExportJob::Record::Record(const ExportedLayer& source, const FilePath& destination)
    : layer(source), context(layer.document, destination, NativeToWString(destination.GetName())) {}

LayerExportJob::LayerExportJob(const CImageDocData& document, const std::vector<ExportedLayer>& layers,
                               const FilePath& destination, const HTMLSettings& settings, bool write_images,
                               bool write_html)
    : ExportJob(destination, settings),
      document_(document),
      write_images_(write_images),
      page_path_(write_html ? PlanPagePath(destination, settings) : FilePath()) {
  for (const ExportedLayer& layer : layers) layers_.emplace_back(layer, GetDestination());
  // A server answers clicks into one image only.
  writes_map_file_ = write_html && layers.size() == 1 && NeedsServerMapFile(layers[0].document, settings);
  PlanLayers(settings);
  if (write_html || plans_->CountPlannedFiles() > 1) return;
  HTMLSettings without_folder = settings;  // which one file alone doesn't need
  without_folder.file_saving.use_image_subfolder = false;
  PlanLayers(without_folder);
}

void LayerExportJob::PlanLayers(const HTMLSettings& settings) {
  plans_.emplace(page_path_, settings);
  for (Record& record : layers_)
    plans_->AddDocument(record.context, {write_images_, !page_path_.IsEmpty(), record.layer.slices});
}

std::vector<FilePath> LayerExportJob::GetExistingFiles() const {
  std::vector<FilePath> existing;
  if (Exists(page_path_)) existing.push_back(page_path_);
  if (writes_map_file_ && Exists(GetMapPath())) existing.push_back(GetMapPath());
  if (write_images_) std::ranges::copy(plans_->GetExistingFiles(), std::back_inserter(existing));
  return existing;
}

void LayerExportJob::KeepFiles(const std::vector<FilePath>& files) {
  for (const FilePath& file : files) {
    if (file == page_path_) page_path_ = {};
    if (file == GetMapPath()) writes_map_file_ = false;
  }
  plans_->RemoveFiles(files);
}

void LayerExportJob::WriteImages(const DirectoryPath& folder, LProgressScope& progress) {
  for (size_t i = 0; write_images_ && i < layers_.size(); ++i) {
    LProgressScope layer(&progress, double(i + 1) / double(layers_.size()), progress.GetMessage());
    CTargetManager manager(GetDocument(i));
    WritePlannedImages(layers_[i].context, GetPlan(i), manager, folder, layer);
  }
}

void LayerExportJob::WriteHtml(const DirectoryPath& folder, LProgressScope& progress) {
  if (page_path_.IsEmpty()) return;
  const Vireo::UTreeElement page = BuildPageTree(folder);
  progress.SetProgress(1);
  WritePage(page, page_path_, folder);
  if (writes_map_file_) WriteMapFile(server_map_text_, folder);
}

Vireo::UTreeElement LayerExportJob::BuildPageTree(const DirectoryPath& folder) {
  Vireo::CHtmlFactory factory(GetSettings(), NativeToWString(GetDestination().GetName()));
  for (size_t i = 0; i < layers_.size(); ++i) {
    const auto& [layer, context] = layers_[i];
    factory.AddTargetPage(context, GetPlan(i).GetPageReferences(), layer.slices, layer.position, GetScripts());
  }
  server_map_text_ = factory.GetCombinedServerMapText();
  Vireo::UTreeElement page = factory.AssemblePage(document_);
  AddScriptFile(page, page_path_, folder);
  return page;
}
