#include "export/target_export_job.h"

#include <algorithm>

#include "export/page_path.h"
#include "export/target_exporter.h"
#include "foundation/files/file_system.h"
#include "foundation/files/safe_file_writer.h"
#include "framework/core/progress_scope.h"
#include "html/builders/builder_factory.h"
#include "html/page/side_files.h"
#include "html/tree/html_writer.h"
#include "webdoc/image_doc_data.h"

TargetExportJob::TargetExportJob(Vireo::TargetGenerationContext& context, const HTMLSettings& settings,
                                 const ExportChoice& choice)
    : context_(context),
      settings_(settings),
      choice_(choice),
      page_path_(choice.write_html ? PlanPagePath(context.GetDestination(), settings) : FilePath()),
      plan_(context, settings, choice, page_path_) {}

std::vector<FilePath> TargetExportJob::GetExistingFiles() const {
  std::vector<FilePath> existing;
  if (Exists(page_path_)) existing.push_back(page_path_);
  if (!choice_.write_images) return existing;
  const std::vector<FilePath> images = plan_.GetExistingFiles();
  existing.insert(existing.end(), images.begin(), images.end());
  return existing;
}

void TargetExportJob::KeepFiles(const std::vector<FilePath>& files) {
  if (std::find(files.begin(), files.end(), page_path_) != files.end()) page_path_ = {};
  plan_.RemoveFiles(files);
}

void TargetExportJob::Write(LProgressScope& progress) {
  if (choice_.write_images && !plan_.GetFilesToWrite().empty()) WriteImages(progress);
  if (!page_path_.IsEmpty()) WritePage();
}

void TargetExportJob::WriteImages(LProgressScope& progress) {
  plan_.GetFolder().Create();
  CTargetManager manager(context_.GetImageDocData());
  LProgressScope writing(&progress, 1, progress.GetMessage());
  bytes_written_ += TargetExporter(context_, manager).ExportTargets(plan_.GetFilesToWrite(), writing);
  WriteSideFiles();
}

void TargetExportJob::WriteSideFiles() {
  for (const auto& [key, file] : plan_.GetFilesToWrite()) {
    if (key == SpacerFileKey()) WriteSpacerGIF(file.path);
    if (key == BackgroundFileKey())
      CopyBackgroundImage(context_.GetImageDocData().GetOutputSettings().background, file.path);
  }
}

void TargetExportJob::WritePage() {
  const Vireo::UTreeElement page = Vireo::BuildPage(context_, settings_, choice_.slices, plan_.GetPageReferences());
  StSafeFileWriter writer(page_path_, std::endian::little);
  Vireo::WriteHtml(writer.GetStream(), page, settings_);
  bytes_written_ += writer.GetStream().GetPosition();
  writer.Commit();
}
