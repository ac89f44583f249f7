#include "foundation/files/volume.h"

#include "foundation/files/file_system.h"

DirectoryPath GetVolumeRoot(const FilePath& path) {
  if (path.IsEmpty()) return {};
  if (!Exists(path) && !path.IsRoot()) return GetVolumeRoot(path.GetParentDirectory());
  return WithFileErrors(FileUse::kReading, path.GetText(),
                        [&] { return MakeDirectoryPath(platform::GetMountPoint(path.GetText())); });
}

VolumeInfo GetVolumeInfo(const DirectoryPath& root) {
  if (!Exists(root)) return {{}, true};
  return {WithFileErrors(FileUse::kReading, root.GetText(), [&] { return platform::GetVolumeState(root.GetText()); })};
}
