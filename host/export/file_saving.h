// Files reach their place whole and in one go: until then they lie in a hidden folder beside it.
#pragma once

#include <cstdint>
#include <filesystem>
#include <span>
#include <vector>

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

// Moves files out of a staging folder, which must outlive it, to their places. Older ones are replaced, and their
// permissions stay. Unless Keep() is called in the end, every place is as it was before.
class FileMover {
 public:
  explicit FileMover(const StagingFolder& staging) : old_files_(staging.path()) {}
  ~FileMover();

  void Move(const std::filesystem::path& staged, const std::filesystem::path& target);  // a Failure says what is wrong
  void Keep() { steps_.clear(); }

 private:
  struct Step {
    std::filesystem::path place;  // of a file, or of a new folder for one
    std::filesystem::path old;    // what was there; empty when nothing was
  };

  void MakeFolder(const std::filesystem::path& folder);
  std::filesystem::path KeepOld(const std::filesystem::path& target) const;

  StagingFolder old_files_;
  std::vector<Step> steps_;
};

// Writes a whole new file, or leaves the old one as it was and throws a Failure.
void WriteFile(const std::filesystem::path& path, std::span<const uint8_t> bytes);
