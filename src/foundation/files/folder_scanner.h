#pragma once

#include <functional>
#include <set>
#include <string>

#include "foundation/files/file_path.h"

// Hands every file of a folder and of the folders in it to HandleFile, sorted by name. Links are followed, but each
// folder is entered once in the scanner's life, so that links which lead back up do no harm. What can't be read is
// passed over; a failure of a hook ends the scan.
class SFolderScanner {
 public:
  virtual ~SFolderScanner() = default;

  void Scan(const DirectoryPath& folder);
  void SetOfferTopFolder(bool offer) { offer_top_folder_ = offer; }  // to ShouldEnterFolder, like the others

 protected:
  virtual void HandleFile(const FilePath&) {}
  virtual bool ShouldFollowShortcut(const FilePath&) { return true; }
  virtual bool ShouldEnterFolder(const DirectoryPath&) { return true; }

 private:
  void Enter(const DirectoryPath& folder, bool ask);

  std::set<std::string> visited_;  // by their real places
  bool offer_top_folder_ = false;
};

// A scan that takes everything.
void ScanFolder(const DirectoryPath& folder, const std::function<void(const FilePath&)>& found);
