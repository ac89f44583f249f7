#pragma once

#include "export/saver_hook.h"

class CImageDocument;

// Two warnings before a save writes anything, each of which the user can switch off for good. Cancel throws
// CancelException.

// Warns when names will be cut to what old Macintosh browsers take.
void ShowLongFilenameWarning(const OutputFilePlan& plan);
// Warns when a file, or a folder on its way from the one that the user chose, has a name beyond ASCII.
void ShowNonLatinFilenameWarning(const DirectoryPath& chosen_folder, const OutputFilePlan::Files& files);

// Shows them during the save to `target`, unless the document is to be saved without dialogs.
class ImageDocTargetSaverHook : public Vireo::TargetSaverUIHook {
 public:
  ImageDocTargetSaverHook(const CImageDocument& document, const FilePath& target)
      : document_(document), folder_(target.GetParentDirectory()) {}

  void DidPlanFiles(const OutputFilePlan& plan, const HTMLSettings& settings) override;
  void WillWriteImages(const OutputFilePlan::Files& files) override;

 private:
  const CImageDocument& document_;
  const DirectoryPath folder_;
};
