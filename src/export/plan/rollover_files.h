#pragma once

#include <vector>

#include "export/plan/planned_files.h"
#include "html/page/generation_context.h"

class CTargetManager;
class LProgressScope;

// Adds to `cover` those of `cells` that it lacks and that lie in a remote slice of a state which the mouse brings
// about.
void AddRemoteSliceCoverAllStates(const CImageDocData& document, const std::vector<Vireo::Slice>& cells,
                                  const Vireo::Rollover& rollover, std::vector<const Vireo::Slice*>& cover);

// Adds to the normal looks of `cells` an image for every state of a rollover in which a cell looks as it does in no
// other. `first` names the document, and has the number that the first of these images gets.
void PlanRolloverFiles(const Vireo::TargetGenerationContext& context, const FileSavingSettings& settings,
                       const std::vector<Vireo::Slice>& cells, const FileNameInputs& first, CTargetManager& manager,
                       PlannedFiles& files, LProgressScope& progress);
