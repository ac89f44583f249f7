#pragma once

#include <set>
#include <vector>

#include "foundation/files/file_type_filter.h"
#include "foundation/files/folder_scanner.h"

// Collects the preset files of some kinds, over as many scans as there are folders. Whatever begins with "~" or "¬" is
// switched off, and a folder such as "Other Program Only" is for another application.
class PresetsFolderScanner : public SFolderScanner {
 public:
  explicit PresetsFolderScanner(std::vector<FileTypeFilter> kinds) : kinds_(std::move(kinds)) {}

  const std::set<FilePath>& GetFiles() const { return files_; }

 private:
  void HandleFile(const FilePath& file) override;
  bool ShouldFollowShortcut(const FilePath& link) override;
  bool ShouldEnterFolder(const DirectoryPath& folder) override;

  std::vector<FileTypeFilter> kinds_;
  std::set<FilePath> files_;
};
