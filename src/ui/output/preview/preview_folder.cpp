/*
 * Gives each preview a new folder below one that belongs to the user, and clears out old previews
 * each time. MakePreviewFolder sweeps before it picks a name, so names of removed folders are free
 * again.
 */
#include "ui/output/preview/preview_folder.h"

#include <chrono>
#include <filesystem>

#include "document/image_document.h"
#include "foundation/files/file_system.h"
#include "foundation/files/unique_file.h"
#include "framework/core/framework_host.h"
#include "platform/file_tree.h"

namespace {

// In the folder that all users share; somebody else may have taken the name first.
DirectoryPath GetPreviewsFolder() {
  const std::string name = GetPluginDisplayName().UTF8() + '-' + std::to_string(platform::GetUserNumber());
  try {
    return GetAppTempFolder(name);
  } catch (const NanoTrellis::BaseException&) {
    // If no entry has the name, the failure had another cause and is passed on. Otherwise random
    // letters lead to a different name.
    if (!ContainsEntry(GetTemporaryFolder(), name)) throw;
    return GetAppTempFolder(name + '-' + MakeRandomLetters());
  }
}

void RemoveOldPreviews(const DirectoryPath& previews) {
  namespace fs = std::filesystem;
  const fs::file_time_type yesterday = fs::file_time_type::clock::now() - std::chrono::days(1);
  for (const std::string& name : ListFolder(previews)) {
    const fs::path preview = FilePath(previews, name).GetText();
    std::error_code error;  // another program may remove it meanwhile, and one that stays harms nobody
    // On an error last_write_time gives the smallest time, which would count as old, so the error
    // has to be tested as well.
    if (fs::last_write_time(preview, error) < yesterday && !error) fs::remove_all(preview, error);
  }
}

}  // namespace

std::string GetPreviewStem(const CImageDocument& document) {
  const std::string name = document.GetDefaultOutputName();
  // "photo.gif" gives "photo"; a name without a dot stays whole.
  return name.substr(0, name.rfind('.'));
}

DirectoryPath MakePreviewFolder(const std::string& stem) {
  const DirectoryPath root = GetPreviewsFolder();
  RemoveOldPreviews(root);
  return CreateFolder(root, MakeUniqueFileName(root, stem, "", 3));
}
