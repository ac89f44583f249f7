#include "host/export/file_saving.h"

#include <unistd.h>

#include <algorithm>
#include <cerrno>
#include <cstdlib>
#include <future>

#include "host/file_bytes.h"
#include "platform/file_tree.h"
#include "platform/files.h"

namespace fs = std::filesystem;
using platform::File;

StagingFolder::StagingFolder(const fs::path& folder) {
  std::string name = folder / ".trimwell-XXXXXX";
  std::error_code error;
  if (mkdtemp(name.data()) == nullptr) {
    error = {errno, std::generic_category()};
  } else {
    hidden_ = name;
    path_ = hidden_ / (folder / "").lexically_normal().parent_path().filename();
    fs::create_directories(path_, error);
    if (error) fs::remove(hidden_);
  }
  if (error) throw Failure(folder.string() + ": nothing can be saved there: " + SystemReason(error));
}

namespace {

// Some disks take long to forget a file, but many at once as quickly as one.
void RemoveSideBySide(const std::vector<fs::path>& files) {
  constexpr size_t kAtOnce = 16;
  std::vector<std::future<void>> removals;
  for (size_t first = 0; first < std::min(kAtOnce, files.size()); ++first) {
    removals.push_back(std::async(std::launch::async, [&files, first] {
      std::error_code ignored;
      for (size_t i = first; i < files.size(); i += kAtOnce) fs::remove(files[i], ignored);
    }));
  }
}

// A move would succeed also where writing doesn't, and put a file in the place of a device.
void RequireReplaceable(const fs::path& target) {
  if (fs::is_directory(target)) throw std::system_error(std::make_error_code(std::errc::is_a_directory));
  if (!fs::is_regular_file(target)) throw Failure(target.string() + ": can't be written: it isn't an ordinary file");
  if (!platform::GetEntryInfo(target).writable) throw Failure(target.string() + ": the file is write-protected");
}

}  // namespace

StagingFolder::~StagingFolder() {
  std::error_code ignored;
  try {
    std::vector<fs::path> files = ListFiles();
    for (fs::path& file : files) file = path_ / file;
    if (files.size() > 1) RemoveSideBySide(files);
  } catch (const std::exception&) {  // then all of them go one by one
  }
  fs::remove_all(hidden_, ignored);
}

std::vector<fs::path> StagingFolder::ListFiles() const {
  std::vector<fs::path> files;
  for (const fs::directory_entry& entry : fs::recursive_directory_iterator(hidden_))
    if (entry.is_regular_file()) files.push_back(entry.path().lexically_relative(path_));
  std::sort(files.begin(), files.end());
  return files;
}

FileMover::~FileMover() {
  std::error_code ignored;
  for (auto step = steps_.rbegin(); step != steps_.rend(); ++step)
    step->old.empty() ? void(fs::remove(step->place, ignored)) : fs::rename(step->old, step->place, ignored);
}

void FileMover::Move(const fs::path& staged, const fs::path& target) {
  try {
    MakeFolder(target.parent_path());
    if (fs::exists(target)) {
      RequireReplaceable(target);
      fs::permissions(staged, fs::status(target).permissions());
    }
    const fs::path old = KeepOld(target);
    fs::rename(staged, target);
    steps_.push_back({target, old});
  } catch (const std::system_error& error) {
    throw Failure(target.string() + ": can't be written: " + SystemReason(error.code()));
  }
}

void FileMover::MakeFolder(const fs::path& folder) {
  if (folder.empty() || fs::exists(folder)) return;
  MakeFolder(folder.parent_path());
  if (fs::create_directory(folder)) steps_.push_back({folder, {}});
}

// Gives the file a second name, under which it outlives the one that takes its place.
fs::path FileMover::KeepOld(const fs::path& target) const {
  if (!fs::exists(fs::symlink_status(target))) return {};
  const fs::path old = old_files_.path() / std::to_string(steps_.size());
  std::error_code error;
  fs::create_hard_link(target, old, error);
  if (error) fs::copy_file(target, old);  // some file systems know no second names
  return old;
}

void WriteFile(const fs::path& path, std::span<const uint8_t> bytes) {
  const StagingFolder staging(fs::absolute(path).parent_path());
  const fs::path staged = staging.path() / path.filename();
  try {
    File file = File::Create(staged);
    file.WriteAt(0, bytes);
    file.Sync();
  } catch (const std::system_error& error) {
    throw Failure(path.string() + ": can't be written: " + SystemReason(error.code()));
  }
  FileMover mover(staging);
  mover.Move(staged, path);
  mover.Keep();
}
