#pragma once

#include <cstdint>
#include <string>

// What the standard library's file system functions lack. Failures are std::system_error.
namespace platform {

struct EntryInfo {
  bool is_folder = false;
  bool writable = false;  // the user may write to it and it isn't marked read-only
  uint64_t size = 0;
  // Times since 1970-01-01 00:00 UTC. A file system that doesn't keep the creation time gives the modification time.
  int64_t created_nanoseconds = 0;
  int64_t modified_nanoseconds = 0;
};

EntryInfo GetEntryInfo(const std::string& path);  // of what a link leads to

void SetModificationTime(const std::string& path, int64_t nanoseconds);

// Gives each file the other's name, both or neither. EXDEV when they lie on different volumes. `spare` is a free name
// beside them, for file systems that can't do it in one step.
void ExchangeEntries(const std::string& a, const std::string& b, const std::string& spare);

// The folder at which the volume that holds an entry is mounted. For a link that is the volume of the link itself.
std::string GetMountPoint(const std::string& path);

struct VolumeState {
  uint64_t total_bytes = 0;
  uint64_t free_bytes = 0;  // for this user
  bool is_remote = false;
  bool is_ejectable = false;
  bool is_disc = false;
};
VolumeState GetVolumeState(const std::string& path);

uint32_t GetUserNumber();

// A folder in a place that others can write to. An existing one is accepted only when it is ours alone: EACCES.
void MakePrivateFolder(const std::string& path);

}  // namespace platform
