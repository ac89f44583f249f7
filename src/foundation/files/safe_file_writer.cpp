#include "foundation/files/safe_file_writer.h"

#include <filesystem>

#include "foundation/files/file_system.h"
#include "platform/file_tree.h"

namespace fs = std::filesystem;

namespace {

FilePath FollowLinks(const FilePath& target) {
  std::error_code error;
  fs::path real = fs::canonical(target.GetText(), error);
  return error ? target : MakeAbsoluteFilePath(real.string());
}

// The permissions of a file that is to be replaced; none when there is no file yet.
std::optional<uint32_t> GetModeToKeep(const FilePath& target) {
  if (!Exists(target)) return {};
  platform::EntryInfo info =
      WithFileErrors(FileUse::kWriting, target.GetText(), [&] { return platform::GetEntryInfo(target.GetText()); });
  if (info.is_folder) throw DuplicateNameException(target.GetUnicodePath());
  // The replacement would succeed all the same: it needs the right to change the folder only.
  if (!info.writable) throw FileLockedException(target.GetUnicodePath());
  return info.mode;
}

}  // namespace

StSafeFileWriter::StSafeFileWriter(const FilePath& target, std::endian order)
    : target_(FollowLinks(target)),
      old_mode_(GetModeToKeep(target_)),
      sibling_(CreateUniqueFile(target_.GetParentDirectory(), target_.GetName(), "tmp")),
      port_(target_, std::move(sibling_.file)),  // whose failures name the file that the user knows
      stream_(port_, order) {}

void StSafeFileWriter::Commit() {
  stream_.Flush();
  WithFileErrors(FileUse::kWriting, target_.GetText(), [&] {
    if (old_mode_) fs::permissions(sibling_.path.GetText(), fs::perms(*old_mode_));
    fs::rename(sibling_.path.GetText(), target_.GetText());
  });
  committed_ = true;
}

StSafeFileWriter::~StSafeFileWriter() {
  if (committed_) return;
  stream_.Discard();
  std::error_code error;
  fs::remove(sibling_.path.GetText(), error);
}
