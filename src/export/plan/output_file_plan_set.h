#pragma once

#include <deque>

#include "export/plan/output_file_plan.h"

// The plans of several documents that share a page, and so have different names for files and scripts.
class OutputFilePlanSet {
 public:
  // `page` may be empty.
  OutputFilePlanSet(const FilePath& page, const HTMLSettings& settings) : page_(page), settings_(settings) {}
  OutputFilePlanSet(const OutputFilePlanSet&) = delete;  // plans refer to its settings
  OutputFilePlanSet& operator=(const OutputFilePlanSet&) = delete;

  // Answers the index of its plan. Each document is planned as for a page, so that images have the names that the page
  // knows; without one only the spacers aren't written. The background is that of the first document.
  size_t AddDocument(Vireo::TargetGenerationContext& context, const ExportChoice& choice);

  const OutputFilePlan& GetPlan(size_t index) const { return plans_.at(index); }
  ReservedNames CollectPlannedNames() const;
  size_t CountPlannedFiles() const;
  std::vector<FilePath> GetExistingFiles() const;
  void RemoveFiles(const std::vector<FilePath>& paths);

 private:
  FilePath page_;
  HTMLSettings settings_;
  std::deque<OutputFilePlan> plans_;
  std::set<std::u16string> unwritten_names_;  // in lower case: they stay taken by files that are left out
};
