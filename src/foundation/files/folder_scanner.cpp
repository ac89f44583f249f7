#include "foundation/files/folder_scanner.h"

#include <filesystem>
#include <vector>

#include "foundation/files/file_system.h"

namespace {

std::vector<FilePath> ListEntries(const DirectoryPath& folder) {
  std::vector<FilePath> entries;
  try {
    for (const std::string& name : ListFolder(folder))
      if (ContainsEntry(folder, name)) entries.push_back(FindEntry(folder, name));
  } catch (const FileException&) {  // no longer there, or not for us
  }
  return entries;
}

class CallingScanner : public SFolderScanner {
 public:
  explicit CallingScanner(const std::function<void(const FilePath&)>& found) : found_(found) {}

 private:
  void HandleFile(const FilePath& file) override { found_(file); }

  const std::function<void(const FilePath&)>& found_;
};

}  // namespace

void SFolderScanner::Scan(const DirectoryPath& folder) {
  if (!folder.IsEmpty()) Enter(folder, offer_top_folder_);
}

void SFolderScanner::Enter(const DirectoryPath& folder, bool ask) {
  std::error_code failure;
  const std::filesystem::path place = std::filesystem::canonical(folder.GetText(), failure);
  if (failure || !visited_.insert(place.string()).second) return;
  if (ask && !ShouldEnterFolder(folder)) return;
  for (const FilePath& entry : ListEntries(folder)) {
    if (IsShortcutFile(entry) && !ShouldFollowShortcut(FilePath(folder, entry.GetName()))) continue;
    if (entry.IsFolder()) {
      Enter(DirectoryPath(folder, entry.GetName()), true);
    } else {
      HandleFile(entry);
    }
  }
}

void ScanFolder(const DirectoryPath& folder, const std::function<void(const FilePath&)>& found) {
  CallingScanner(found).Scan(folder);
}
