/*
 * Plans and writes the export of one document. The constructor settles pages and images
 * beforehand, so that GetExistingFiles can report clashes and KeepFiles can strike files out
 * before anything is written. WriteImages and WriteHtml then write what is left, the latter with
 * the plan's references to the images. One target manager serves both the planning and the writing
 * of images.
 */
#include "export/target_export_job.h"

#include <algorithm>

#include "foundation/files/file_system.h"
#include "framework/core/progress_scope.h"
#include "html/builders/builder_factory.h"
#include "html/page/hot_spot_lookups.h"
#include "webdoc/image_doc_data.h"

namespace {

PageFileTable PlanWrittenPages(const Vireo::TargetGenerationContext& context, const HTMLSettings& settings) {
  const PageFileTable pages = PlanPages(context.GetImageDocData(), context.GetDestination(), settings);
  // PlanPages never answers an empty table, so begin() is valid; when only one page is wanted, the
  // first in key order is kept.
  return settings.file_saving.output_multiple_files ? pages : PageFileTable{*pages.begin()};
}

OutputFilePlan PlanImages(const Vireo::TargetGenerationContext& context, const HTMLSettings& settings,
                          const ExportChoice& choice, CTargetManager& manager, LProgressScope* progress) {
  ReservedNames reserved;
  if (choice.write_html || OutputFilePlan::HasSeveralImages(context.GetImageDocData()))  // whose page may be there
    for (const auto& [hot_spot, path] : PlanWrittenPages(context, settings)) reserved.pages.push_back(path);
  LProgressScope planning(progress, 1);
  return OutputFilePlan(context, settings, choice, reserved, manager, planning);
}

}  // namespace

// The initialisers run in the order of the members: PlanImages works with manager_, which must
// therefore stay declared before plan_.
TargetExportJob::TargetExportJob(Vireo::TargetGenerationContext& context, const HTMLSettings& settings,
                                 const ExportChoice& choice, LProgressScope* planning)
    : ExportJob(context.GetDestination(), settings),
      context_(context),
      choice_(choice),
      manager_(context.GetImageDocData()),
      pages_(choice.write_html ? PlanWrittenPages(context, settings) : PageFileTable()),
      plan_(PlanImages(context, settings, choice, manager_, planning)),
      writes_map_file_(choice.write_html && NeedsServerMapFile(context.GetImageDocData(), settings)),
      builder_(Vireo::CreateHtmlTreeBuilder(context, settings, choice.slices)) {}

std::vector<FilePath> TargetExportJob::GetExistingFiles() const {
  std::vector<FilePath> existing;
  for (const auto& [hot_spot, path] : pages_)
    if (Exists(path)) existing.push_back(path);
  if (writes_map_file_ && Exists(GetMapPath())) existing.push_back(GetMapPath());
  if (choice_.write_images) std::ranges::copy(plan_.GetExistingFiles(), std::back_inserter(existing));
  return existing;
}

void TargetExportJob::KeepFiles(const std::vector<FilePath>& files) {
  const auto is_kept = [&](const FilePath& path) { return std::find(files.begin(), files.end(), path) != files.end(); };
  // A page taken out here isn't even built by WriteHtml.
  std::erase_if(pages_, [&](const auto& page) { return is_kept(page.second); });
  writes_map_file_ = writes_map_file_ && !is_kept(GetMapPath());
  plan_.RemoveFiles(files);
}

void TargetExportJob::WriteImages(const DirectoryPath& folder, LProgressScope& progress) {
  if (choice_.write_images) WritePlannedImages(context_, plan_, manager_, folder, progress);
}

void TargetExportJob::WriteHtml(const DirectoryPath& folder, LProgressScope& progress) {
  // Comes before the hook and the map file, so neither has its turn when no page is left.
  if (pages_.empty()) return;
  if (GetHook()) GetHook()->WillWriteHtml(plan_.GetFilesToWrite());
  const bool has_several = GetSettings().file_saving.output_multiple_files;
  size_t built = 0;
  for (const auto& [hot_spot, path] : pages_) {
    // With several pages each is built with its own hot spot selected and is handed no scripts;
    // the single page comes from BuildPageTree, which selects the document's default and adds the
    // scripts.
    const Vireo::UTreeElement page =
        has_several ? builder_->BuildPage(plan_.GetPageReferences(), {hot_spot}) : BuildPageTree(folder);
    progress.SetProgress(double(++built) / double(pages_.size()));
    WritePage(page, path, folder);
  }
  if (writes_map_file_) WriteMapFile(builder_->GetPageParts().server_map_text, folder);
}

Vireo::UTreeElement TargetExportJob::BuildPageTree(const DirectoryPath& folder) {
  // AddScriptFile gets the path of the first page, so an empty table must stop here.
  NanoTrellis::Require(!pages_.empty());
  const HotSpotID selected = context_.GetImageDocData().GetDefaultSelectedHotSpot();
  Vireo::UTreeElement page = builder_->BuildPage(plan_.GetPageReferences(), {selected, GetScripts()});
  AddScriptFile(page, pages_.begin()->second, folder);
  return page;
}
