#include "foundation/files/native_file_port.h"

#include "foundation/files/file_system.h"
#include "foundation/text/native_text.h"

NativeFilePort::NativeFilePort(const FilePath& path, FileUse use)
    : path_(path), file_(WithFileErrors(use, path.GetText(), [&] {
        return platform::File(path.GetText(),
                              use == FileUse::kWriting ? platform::File::Use::kWriting : platform::File::Use::kReading);
      })) {}

uint64_t NativeFilePort::GetLength() const {
  return WithFileErrors(FileUse::kReading, path_.GetText(), [&] { return file_.GetLength(); });
}

void NativeFilePort::SetLength(uint64_t length) {
  WithFileErrors(FileUse::kWriting, path_.GetText(), [&] { file_.SetLength(length); });
}

void NativeFilePort::ReadAt(uint64_t offset, std::span<uint8_t> destination) {
  size_t count = WithFileErrors(FileUse::kReading, path_.GetText(), [&] { return file_.ReadAt(offset, destination); });
  if (count < destination.size()) throw ReadOffEndException(path_.GetUnicodePath());
}

void NativeFilePort::WriteAt(uint64_t offset, std::span<const uint8_t> source) {
  WithFileErrors(FileUse::kWriting, path_.GetText(), [&] { file_.WriteAt(offset, source); });
}

void NativeFilePort::Flush() {
  WithFileErrors(FileUse::kWriting, path_.GetText(), [&] { file_.Sync(); });
}

uint64_t NativeFilePort::GetFreeSpace() const { return ::GetFreeSpace(path_); }
