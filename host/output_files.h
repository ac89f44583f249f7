// Files reach their place in one go, when an export is finished: until then they lie in a hidden folder beside it, so
// that a failure or a cancel leaves nothing behind, and no export can replace what it was made of.
#pragma once

#include <filesystem>
#include <set>
#include <string>
#include <utility>
#include <vector>

struct WrittenFile {
  std::filesystem::path path;
  uintmax_t size;
};

// Stands in for a folder as long as the object lives. It has the same name and lies in a hidden folder of its own, so
// that files may go to its neighbours as well.
class StagingFolder {
 public:
  // Throws a Failure when `folder` can't be written to.
  explicit StagingFolder(const std::filesystem::path& folder);
  ~StagingFolder();
  StagingFolder(const StagingFolder&) = delete;
  StagingFolder& operator=(const StagingFolder&) = delete;

  const std::filesystem::path& path() const { return path_; }

  // All files in it, below and beside it, as paths relative to it, in order.
  std::vector<std::filesystem::path> ListFiles() const;

 private:
  std::filesystem::path hidden_;
  std::filesystem::path path_;
};

// The files of one run of the program.
class OutputFiles {
 public:
  explicit OutputFiles(const std::vector<std::filesystem::path>& sources) { AddSources(sources); }

  // Files that must stay as they are.
  void AddSources(const std::vector<std::filesystem::path>& sources);

  bool IsSource(const std::filesystem::path& path) const;

  // Moves all staged files into the folder, over older ones, whose permissions stay. Throws a Failure before the first
  // when one of them would replace a source, a write-protected file or a different file that this run has written.
  std::vector<WrittenFile> Accept(const StagingFolder& staging, const std::filesystem::path& folder);

 private:
  using FileID = std::pair<uint64_t, uint64_t>;  // device and number on it

  void Check(const std::filesystem::path& staged, const std::filesystem::path& target) const;

  std::set<FileID> sources_;
  std::set<std::filesystem::path> written_;
};
