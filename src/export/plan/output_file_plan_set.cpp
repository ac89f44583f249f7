/*
 * Plans several documents for one page so that their file and script names don't collide. Each new
 * plan is given the names of all earlier ones; the remaining methods gather results from the plans
 * or pass requests on to them.
 */
#include "export/plan/output_file_plan_set.h"

#include <algorithm>

#include "export/plan/file_name_clashes.h"
#include "framework/core/progress_scope.h"
#include "optimise/targets/target_manager.h"

size_t OutputFilePlanSet::AddDocument(Vireo::TargetGenerationContext& context, const ExportChoice& choice) {
  CTargetManager manager(context.GetImageDocData());
  LProgressScope progress;
  // Planned as if the page were written, whatever the choice says, so the names don't depend on
  // it. CollectPlannedNames runs before the new plan exists and sees only earlier ones.
  OutputFilePlan& plan = plans_.emplace_back(context, settings_, ExportChoice{choice.write_images, true, choice.slices},
                                             CollectPlannedNames(), manager, progress);
  OutputFilePlan::Files files = plan.GetFilesToWrite();
  const auto leave_out = [&](const OutputFileKey& key) {
    // The name of a file left out stays reserved, so that no later document takes it.
    if (const auto file = files.extract(key)) unwritten_names_.insert(GetNameInLowerCase(file.mapped().path));
  };
  if (!choice.write_html) leave_out(SpacerFileKey());
  // Only the first document writes its background.
  if (plans_.size() > 1) leave_out(BackgroundFileKey());
  plan.SetFilesToWrite(std::move(files));
  return plans_.size() - 1;
}

ReservedNames OutputFilePlanSet::CollectPlannedNames() const {
  ReservedNames names{.files = unwritten_names_};
  if (!page_.IsEmpty()) names.pages = {page_};
  for (const OutputFilePlan& plan : plans_) {
    for (const auto& [key, file] : plan.GetFilesToWrite()) {
      names.files.insert(GetNameInLowerCase(file.path));
      if (!file.xmp_path.IsEmpty()) names.metadata_files.insert(GetNameInLowerCase(file.xmp_path));
    }
    // References also cover files that were left out, so their script names stay taken.
    for (const auto& [key, image] : plan.GetPageReferences()) names.identifiers.insert(image.js_name);
  }
  return names;
}

size_t OutputFilePlanSet::CountPlannedFiles() const {
  size_t count = 0;
  for (const OutputFilePlan& plan : plans_) count += plan.GetFilesToWrite().size();
  return count;
}

std::vector<FilePath> OutputFilePlanSet::GetExistingFiles() const {
  std::vector<FilePath> existing;
  for (const OutputFilePlan& plan : plans_) std::ranges::copy(plan.GetExistingFiles(), std::back_inserter(existing));
  return existing;
}

void OutputFilePlanSet::RemoveFiles(const std::vector<FilePath>& paths) {
  for (OutputFilePlan& plan : plans_) plan.RemoveFiles(paths);
}
