#include "ui/output/preview/preview_folder.h"

#include "document/image_document.h"
#include "foundation/files/file_system.h"
#include "foundation/files/unique_file.h"
#include "framework/core/framework_host.h"

std::string GetPreviewStem(const CImageDocument& document) {
  const std::string name = document.GetDefaultOutputName();
  return name.substr(0, name.rfind('.'));
}

DirectoryPath MakePreviewFolder(const std::string& stem) {
  const DirectoryPath root = GetAppTempFolder(GetPluginDisplayName().UTF8());
  return CreateFolder(root, MakeUniqueFileName(root, stem, "", 3));
}
