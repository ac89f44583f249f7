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
  for (const ExportedLayer& layer : layers) {
    if (write_html && NeedsServerMapFile(layer.document, settings)) map_files_.insert(layers_.size());
    layers_.emplace_back(layer, GetDestination());
  }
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
  for (const size_t layer : map_files_)
    if (Exists(GetMapPath(layer))) existing.push_back(GetMapPath(layer));
  if (write_images_) std::ranges::copy(plans_->GetExistingFiles(), std::back_inserter(existing));
  return existing;
}

void LayerExportJob::KeepFiles(const std::vector<FilePath>& files) {
  const auto is_kept = [&](const FilePath& path) { return std::ranges::count(files, path) != 0; };
  if (is_kept(page_path_)) page_path_ = {};
  std::erase_if(map_files_, [&](size_t layer) { return is_kept(GetMapPath(layer)); });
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
  for (const size_t layer : map_files_) WriteMapFile(server_map_texts_.at(layer), folder, layer);
}

Vireo::UTreeElement LayerExportJob::BuildPageTree(const DirectoryPath& folder) {
  Vireo::CHtmlFactory factory(GetSettings(), NativeToWString(GetDestination().GetName()));
  server_map_texts_.clear();
  for (size_t i = 0; i < layers_.size(); ++i) {
    const auto& [layer, context] = layers_[i];
    const HotSpotID selected = layers_.size() == 1 ? layer.document.GetDefaultSelectedHotSpot() : HotSpotID();
    factory.AddTargetPage(context, GetPlan(i).GetPageReferences(), layer.slices, layer.position,
                          {selected, GetScripts()});
    server_map_texts_.push_back(factory.GetServerMapText(i));
  }
  Vireo::UTreeElement page = factory.AssemblePage(document_);
  AddScriptFile(page, page_path_, folder);
  return page;
}
