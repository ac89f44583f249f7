#include "foundation/files/folder_scanner.h"

#include <filesystem>
#include <set>

#include "foundation/files/file_system.h"

namespace {

class FolderScanner {
 public:
  explicit FolderScanner(const std::function<void(const FilePath&)>& found) : found_(found) {}

  void Scan(const DirectoryPath& folder) {
    std::error_code failure;
    const std::filesystem::path place = std::filesystem::canonical(folder.GetText(), failure);
    if (failure || !visited_.insert(place).second) return;
    for (const FilePath& entry : ListEntries(folder)) {
      if (entry.IsFolder()) {
        Scan(DirectoryPath(folder, entry.GetName()));
      } else {
        found_(entry);
      }
    }
  }

 private:
  static std::vector<FilePath> ListEntries(const DirectoryPath& folder) {
    std::vector<FilePath> entries;
    try {
      for (const std::string& name : ListFolder(folder))
        if (ContainsEntry(folder, name)) entries.push_back(FindEntry(folder, name));
    } catch (const FileException&) {  // no longer there, or not for us
    }
    return entries;
  }

  const std::function<void(const FilePath&)>& found_;
  std::set<std::filesystem::path> visited_;
};

}  // namespace

void ScanFolder(const DirectoryPath& folder, const std::function<void(const FilePath&)>& found) {
  if (!folder.IsEmpty()) FolderScanner(found).Scan(folder);
}
