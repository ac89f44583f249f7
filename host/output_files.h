#pragma once

#include <filesystem>
#include <set>
#include <utility>
#include <vector>

#include "host/file_saving.h"

struct WrittenFile {
  std::filesystem::path path;
  uintmax_t size;
};

// The files of one run of the program.
class OutputFiles {
 public:
  explicit OutputFiles(const std::vector<std::filesystem::path>& sources) { AddSources(sources); }

  // Files that must stay as they are.
  void AddSources(const std::vector<std::filesystem::path>& sources);

  bool IsSource(const std::filesystem::path& path) const;
  void RequireNoSource(const std::filesystem::path& target) const;  // throws a Failure for one

  // Moves all staged files into the folder, over older ones, or none of them and throws a Failure. No file may replace
  // a source or a different file that this run has written, nor lie outside the folder unless the user has
  // chosen such an image folder: a document may come from anybody.
  std::vector<WrittenFile> Accept(const StagingFolder& staging, const std::filesystem::path& folder,
                                  bool is_image_folder_chosen);

 private:
  using FileID = std::pair<uint64_t, uint64_t>;  // device and number on it

  void Check(const std::filesystem::path& staged, const std::filesystem::path& target) const;

  std::set<FileID> sources_;
  std::set<std::filesystem::path> written_;
  std::set<std::filesystem::path> tidied_folders_;
};
