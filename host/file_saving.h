// Files reach their place whole and in one go: until then they lie in a hidden folder beside it.
#pragma once

#include <cstdint>
#include <filesystem>
#include <span>
#include <string_view>
#include <vector>

#include "platform/descriptor.h"

// What our hidden folders' names begin with.
inline constexpr std::string_view kHiddenPrefix = ".trimwell-";

// Stands in for a folder as long as the object lives. It lies in a hidden folder of its own, so that files may go to
// its neighbours as well, and has a name that every disk takes and lists as it is, and no neighbour has.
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

  // Where the file that a staged one replaces can be kept: under its own name, out of the way of all staged files.
  std::filesystem::path GetPlaceForOld(const std::filesystem::path& staged) const;

  // Removes what killed or crashed runs have left beside it, a day later at the earliest.
  void RemoveAbandonedNeighbours() const;

  // What was put there outlives the object, and every later run. Answers the folder.
  std::filesystem::path KeepOldFiles();

 private:
  void Remove() const;

  platform::Descriptor folder_;   // the hidden one, open and locked; the system lets go of it however the program ends
  std::filesystem::path hidden_;  // leads there also when somebody exchanges it
  std::filesystem::path path_;
  bool keeps_old_files_ = false;
};

// Where a file goes that is written under this name: a link stays, and leads to the new one.
std::filesystem::path FollowLink(const std::filesystem::path& path);

struct FileMove {
  std::filesystem::path staged;
  std::filesystem::path target;
  bool is_result = false;  // which the disk is to know; see earlier_results.h
};

// Moves files out of a staging folder to their places: all of them, or none and throws a Failure that says why. Older
// files are replaced, and their owner and permissions stay as far as that is allowed. Should the disk fail so badly
// that an old file can't get back to its place, the Failure says where it is.
void MoveFiles(StagingFolder& staging, std::span<const FileMove> moves);

// Writes a whole new file, also behind a link, or leaves the old one as it was and throws a Failure.
void WriteFile(const std::filesystem::path& path, std::span<const uint8_t> bytes);
