#pragma once

#include <cstdint>
#include <string>

// What the standard library's file system functions lack. Failures are std::system_error.
namespace platform {

struct EntryInfo {
  bool is_folder = false;
  bool writable = false;  // the user may write to it and it isn't marked read-only
  uint32_t mode = 0;      // permission bits
  uint64_t size = 0;
  // Since 1970-01-01 00:00 UTC. A file system that doesn't keep the creation time gives the modification time.
  int64_t created_nanoseconds = 0;
  int64_t modified_nanoseconds = 0;
};

EntryInfo GetEntryInfo(const std::string& path);  // of what a link leads to

// A folder in a place that others can write to. An existing one is accepted only when it is ours alone: EACCES.
void MakePrivateFolder(const std::string& path);

}  // namespace platform
