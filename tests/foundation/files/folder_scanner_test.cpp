/*
 * Scans a small tree with links and checks which files are reported and in which order.
 */
#include "foundation/files/folder_scanner.h"

#include "tests/foundation/files/test_folder.h"

namespace {

using FolderScanner = TestFolder;

TEST_F(FolderScanner, EntersEachFolderOnce) {
  namespace fs = std::filesystem;
  const fs::path folder = folder_.GetText();
  fs::create_directories(folder / "b/inner");
  std::ofstream(folder / "c");
  std::ofstream(folder / "b/inner/a");
  // Leads back to the top, so a scan that did not remember its folders would go round in circles.
  fs::create_directory_symlink(folder, folder / "b/up");
  fs::create_symlink("nowhere", folder / "b/lost");
  fs::create_symlink("c", folder / "linked");
  std::string found;
  ScanFolder(folder_, [&](const FilePath& file) { found += file.GetText().substr(folder_.GetText().size()) + " "; });
  // The broken link is left out, and "linked" appears under its own name.
  EXPECT_EQ(found, "b/inner/a c linked ");
}

}  // namespace
