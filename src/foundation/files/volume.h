#pragma once

#include "foundation/files/file_path.h"
#include "platform/file_tree.h"

// A volume is a mounted file system, and its root the folder at which it is mounted.

// The root of the volume that holds the path, or would hold it.
DirectoryPath GetVolumeRoot(const FilePath& path);

struct VolumeInfo : platform::VolumeState {
  bool has_no_root = false;  // there is no such folder; all else is zero then
};
VolumeInfo GetVolumeInfo(const DirectoryPath& root);
