#pragma once

#include <memory>

#include "foundation/file_exceptions.h"
#include "foundation/files/file_path.h"
#include "foundation/streams/file_port.h"
#include "platform/files.h"

// Port on a file of the disk. Failures name the file.
class NativeFilePort : public FilePort {
 public:
  // The file must exist. While it is written through one port, no other may open it for writing.
  NativeFilePort(const FilePath& path, FileUse use);
  // Takes over a file that was just made or opened for writing.
  NativeFilePort(const FilePath& path, platform::File file) : path_(path), file_(std::move(file)) {}

  uint64_t GetLength() const override;
  void SetLength(uint64_t length) override;
  void ReadAt(uint64_t offset, std::span<uint8_t> destination) override;
  void WriteAt(uint64_t offset, std::span<const uint8_t> source) override;
  void Flush() override;
  uint64_t GetFreeSpace() const override;

 private:
  FilePath path_;
  platform::File file_;
};
