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

// Whether there is a file to be replaced. Throws when it must stay.
bool IsReplacement(const FilePath& target) {
  if (!Exists(target)) return false;
  platform::EntryInfo info =
      WithFileErrors(FileUse::kWriting, target.GetText(), [&] { return platform::GetEntryInfo(target.GetText()); });
  if (info.is_folder) throw DuplicateNameException(target.GetUnicodePath());
  // The replacement would succeed all the same: it needs the right to change the folder only.
  if (!info.writable) throw FileLockedException(target.GetUnicodePath());
  return true;
}

UniqueFile OpenInPlace(const FilePath& target, bool exists) {
  return WithFileErrors(FileUse::kWriting, target.GetText(), [&]() -> UniqueFile {
    if (!exists) return {target, platform::File::Create(target.GetText())};
    platform::File file(target.GetText(), platform::File::Use::kWriting);
    file.SetLength(0);
    return {target, std::move(file)};
  });
}

// The permissions are set before anything is written, so that a private file's new content is never open to others.
UniqueFile OpenFileForSafeWrite(const FilePath& target, StSafeFileWriter::Way way) {
  const bool exists = IsReplacement(target);
  if (way == StSafeFileWriter::Way::kInPlace) return OpenInPlace(target, exists);
  UniqueFile sibling = CreateUniqueFile(target.GetParentDirectory(), target.GetName(), "tmp");
  try {
    if (exists) sibling.file.TakeAttributes(target.GetText());
  } catch (const std::system_error& failure) {
    DeleteFile(sibling.path);
    ThrowFileError(failure.code(), FileUse::kWriting, target.GetText());
  }
  return sibling;
}

}  // namespace

StSafeFileWriter::StSafeFileWriter(const FilePath& target, std::endian order, Way way)
    : target_(FollowLinks(target)),
      written_(OpenFileForSafeWrite(target_, way)),
      port_(target_, std::move(written_.file)),  // whose failures name the file that the user knows
      stream_(port_, order) {}

void StSafeFileWriter::Commit() {
  stream_.Flush();
  if (written_.path != target_)
    WithFileErrors(FileUse::kWriting, target_.GetText(),
                   [&] { fs::rename(written_.path.GetText(), target_.GetText()); });
  committed_ = true;
}

StSafeFileWriter::~StSafeFileWriter() {
  if (committed_) return;
  stream_.Discard();
  std::error_code error;
  fs::remove(written_.path.GetText(), error);
}
