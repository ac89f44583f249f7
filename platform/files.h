#pragma once

#include <cstdint>
#include <span>
#include <string>

#include "platform/descriptor.h"

namespace platform {

// An open file of the disk, closed with the object. Failures are std::system_error.
class File {
 public:
  enum class Use { kReading, kWriting };

  // Opens a file that exists. While one program writes to it, nobody else may open it for writing: EBUSY.
  File(const std::string& path, Use use);
  // Makes a new file and opens it for writing; EEXIST when the name is taken, also by a link that leads nowhere.
  static File Create(const std::string& path);

  uint64_t GetLength() const;
  void SetLength(uint64_t length);
  size_t ReadAt(uint64_t offset, std::span<uint8_t> destination) const;  // fewer bytes only at the end of the file
  void WriteAt(uint64_t offset, std::span<const uint8_t> source);        // all or failure
  void Sync();                                                           // until the medium holds everything
  void SetMode(uint32_t mode);                                           // permission bits

  // Gives a new file the owner and permissions of the one that it will replace, as far as that is allowed and hands
  // nobody a right that he hadn't, and the comments and tags that file managers keep.
  void TakeAttributes(const std::string& replaced);

 private:
  File(const std::string& path, int flags);

  Descriptor descriptor_;
};

}  // namespace platform
