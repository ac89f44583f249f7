// Files reach their place whole and in one go: until then they lie in a hidden folder beside it.
#pragma once

#include <cstdint>
#include <filesystem>
#include <map>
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
  int lock_ = -1;  // on the hidden folder; the system lets go of it however the program ends
};

// Removes from `folder` what killed or crashed runs have left there.
void RemoveAbandonedStagingFolders(const std::filesystem::path& folder);

// Moves files out of a staging folder, which must outlive it, to their places. Older ones are replaced, and their
// owner and permissions stay. Unless Keep() is called in the end, every place is as it was before.
class FileMover {
 public:
  explicit FileMover(const StagingFolder& staging) : old_files_(staging.path()) {}
  ~FileMover();

  void Move(const std::filesystem::path& staged, const std::filesystem::path& target);  // a Failure says what is wrong
  void Keep();

 private:
  struct Step {
    std::filesystem::path place;
    std::filesystem::path old;  // what was there; empty when nothing was
  };

  void MakeFolder(const std::filesystem::path& folder);
  bool Rename(const std::filesystem::path& staged, const std::filesystem::path& target, const StagingFolder& old_files);
  void MoveToOtherDisk(const std::filesystem::path& staged, const std::filesystem::path& target);

  StagingFolder old_files_;
  std::map<std::filesystem::path, StagingFolder> on_other_disks_;  // by the folder that they serve
  std::vector<Step> steps_;
  std::vector<std::filesystem::path> new_folders_;
};

// Writes a whole new file, or leaves the old one as it was and throws a Failure. A link stays, and leads to the new
// one.
void WriteFile(const std::filesystem::path& path, std::span<const uint8_t> bytes);
