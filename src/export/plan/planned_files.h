#pragma once

#include <algorithm>
#include <map>
#include <string>
#include <utility>
#include <vector>

#include "export/plan/file_name_builder.h"
#include "html/page/output_file_key.h"

// A file name before it is known whether others have the same.
struct PlannedFile {
  std::u16string base_name;
  std::u16string extension;  // with its dot, or empty
};

// The images of an export. Looks of a cell that show the same pixels share one file.
class PlannedFiles {
 public:
  const std::map<OutputFileKey, PlannedFile>& GetFiles() const { return files_; }
  const std::map<OutputFileKey, OutputFileKey>& GetShared() const { return shared_; }  // to the key of the file
  // In the order in which equal names are numbered: that of the page, and within a cell that of planning. The keys of a
  // cell's looks are no order to keep, since each save may draw their IDs anew.
  std::vector<std::pair<OutputFileKey, PlannedFile>> ListInOrder() const {
    std::vector<std::pair<OutputFileKey, PlannedFile>> list;
    for (const OutputFileKey& key : order_) list.emplace_back(key, files_.at(key));
    std::ranges::stable_sort(list, {}, [](const auto& file) { return OutputFileKey{.slice = file.first.slice}; });
    return list;
  }
  bool Has(const OutputFileKey& key) const { return files_.contains(key) || shared_.contains(key); }
  const OutputFileKey& GetFileOf(const OutputFileKey& key) const {
    const auto shared = shared_.find(key);
    return shared == shared_.end() ? key : shared->second;
  }

  void Add(const OutputFileKey& key, PlannedFile file) {
    if (files_.insert_or_assign(key, std::move(file)).second) order_.push_back(key);
  }
  void Add(const OutputFileKey& key, std::u16string_view name) {
    SplitName split = SplitFileName(name);
    Add(key, {std::move(split.base), std::move(split.extension)});
  }
  void Share(const OutputFileKey& key, const OutputFileKey& file) { shared_[key] = file; }

 private:
  std::map<OutputFileKey, PlannedFile> files_;
  std::vector<OutputFileKey> order_;
  std::map<OutputFileKey, OutputFileKey> shared_;
};
