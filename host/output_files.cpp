#include "host/output_files.h"

#include <sys/stat.h>

#include "host/file_bytes.h"

namespace fs = std::filesystem;

void OutputFiles::AddSources(const std::vector<fs::path>& sources) {
  struct stat status;
  for (const fs::path& source : sources)
    if (stat(source.c_str(), &status) == 0) sources_.insert({status.st_dev, status.st_ino});
}

bool OutputFiles::IsSource(const fs::path& path) const {
  struct stat status;
  return stat(path.c_str(), &status) == 0 && sources_.contains({status.st_dev, status.st_ino});
}

void OutputFiles::RequireNoSource(const fs::path& target) const {
  if (IsSource(target))
    throw Failure(target.string() + " would replace its own source: choose another name or folder with --out");
}

void OutputFiles::Check(const fs::path& staged, const fs::path& target) const {
  RequireNoSource(target);
  if (written_.contains(target) && ReadFile(staged) != ReadFile(target))
    throw Failure(target.string() + " was already written for another document: choose another folder with --out");
}

std::vector<WrittenFile> OutputFiles::Accept(const StagingFolder& staging, const fs::path& folder,
                                             bool is_image_folder_chosen) {
  const std::vector<fs::path> files = staging.ListFiles();
  const auto get_target = [&](const fs::path& file) { return (folder / file).lexically_normal(); };
  for (const fs::path& file : files) {
    if (*file.begin() == ".." && !is_image_folder_chosen)
      throw Failure(get_target(file).string() + " lies outside " + folder.string() +
                    ": the image folder of the output settings leads there; choose another one with --image-folder");
    Check(staging.path() / file, get_target(file));
  }
  if (tidied_folders_.insert(folder).second) RemoveAbandonedStagingFolders(folder);
  std::vector<WrittenFile> written;
  FileMover mover(staging);
  for (const fs::path& file : files) {
    written.push_back({get_target(file), fs::file_size(staging.path() / file)});
    mover.Move(staging.path() / file, get_target(file));
  }
  mover.Keep();
  for (const WrittenFile& file : written) written_.insert(file.path);
  return written;
}
