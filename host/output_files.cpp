#include "host/output_files.h"

#include <sys/stat.h>
#include <unistd.h>

#include <algorithm>
#include <cerrno>
#include <cstdio>
#include <cstdlib>

#include "host/file_bytes.h"
#include "platform/file_tree.h"

namespace fs = std::filesystem;

namespace {

// A move replaces a write-protected file all the same, and the new one brings its own permissions.
void MoveOver(const fs::path& staged, const fs::path& target, std::error_code& error) {
  if (target.has_parent_path()) fs::create_directories(target.parent_path(), error);
  if (error) return;
  const fs::file_status old = fs::status(target, error);
  if (fs::is_regular_file(old)) fs::permissions(staged, old.permissions(), error);
  fs::rename(staged, target, error);
}

bool IsWriteProtected(const fs::path& path) {
  return fs::is_regular_file(path) && !platform::GetEntryInfo(path).writable;
}

}  // namespace

StagingFolder::StagingFolder(const fs::path& folder) {
  std::string name = folder / ".trimwell-XXXXXX";
  if (mkdtemp(name.data()) == nullptr)
    throw Failure(folder.string() + ": nothing can be saved there: " + SystemReason({errno, std::generic_category()}));
  hidden_ = name;
  path_ = hidden_ / (folder / "").lexically_normal().parent_path().filename();
  fs::create_directories(path_);
}

StagingFolder::~StagingFolder() {
  std::error_code ignored;
  fs::remove_all(hidden_, ignored);
}

std::vector<fs::path> StagingFolder::ListFiles() const {
  std::vector<fs::path> files;
  for (const fs::directory_entry& entry : fs::recursive_directory_iterator(hidden_))
    if (entry.is_regular_file()) files.push_back(entry.path().lexically_relative(path_));
  std::sort(files.begin(), files.end());
  return files;
}

void OutputFiles::AddSources(const std::vector<fs::path>& sources) {
  struct stat status;
  for (const fs::path& source : sources)
    if (stat(source.c_str(), &status) == 0) sources_.insert({status.st_dev, status.st_ino});
}

bool OutputFiles::IsSource(const fs::path& path) const {
  struct stat status;
  return stat(path.c_str(), &status) == 0 && sources_.contains({status.st_dev, status.st_ino});
}

void OutputFiles::Check(const fs::path& staged, const fs::path& target) const {
  if (IsSource(target))
    throw Failure(target.string() + " would replace its own source: choose another folder with --out");
  if (IsWriteProtected(target)) throw Failure(target.string() + ": the file is write-protected");
  if (written_.contains(target) && ReadFile(staged) != ReadFile(target))
    throw Failure(target.string() + " was already written for another document: choose another folder with --out");
}

std::vector<WrittenFile> OutputFiles::Accept(const StagingFolder& staging, const fs::path& folder) {
  const std::vector<fs::path> files = staging.ListFiles();
  const auto get_target = [&](const fs::path& file) { return (folder / file).lexically_normal(); };
  for (const fs::path& file : files) Check(staging.path() / file, get_target(file));
  std::vector<WrittenFile> written;
  for (const fs::path& file : files) {
    const fs::path target = get_target(file);
    std::error_code error;
    const uintmax_t size = fs::file_size(staging.path() / file, error);
    if (!error) MoveOver(staging.path() / file, target, error);
    if (error) throw Failure(target.string() + ": can't be written: " + SystemReason(error));
    written_.insert(target);
    written.push_back({target, size});
  }
  return written;
}
