#pragma once

#include <string_view>
#include <system_error>
#include <utility>

#include "foundation/exceptions.h"

enum class FileFailure {
  kNotFound,
  kDiskFull,
  kLocked,
  kDiskLocked,
  kWriteProtected,
  kNoWritePermission,
  kOpen,
  kAlreadyOpen,
  kOpenForWrite,
  kIllegalName,
  kNameTooLong,
  kDuplicateName,
  kReadOffEnd,
  kTooManyFiles,
  kMiscDisk,
};

// Any failure of a file, a port or a stream. The message says what is wrong and, in brackets, the detail: as a rule the
// file's path.
class FileException : public NanoTrellis::OperationFailedException {
 public:
  FileException(const NanoTrellis::StringKey& reason, const NanoTrellis::UnicodeString& detail);
  FileException(FileFailure failure, const NanoTrellis::UnicodeString& detail);
};

template <FileFailure kFailure>
class FileExceptionOf : public FileException {
 public:
  explicit FileExceptionOf(const NanoTrellis::UnicodeString& detail = {}) : FileException(kFailure, detail) {}

 protected:
  using FileException::FileException;
};

using FileNotFoundException = FileExceptionOf<FileFailure::kNotFound>;
using DiskFullException = FileExceptionOf<FileFailure::kDiskFull>;
using FileLockedException = FileExceptionOf<FileFailure::kLocked>;
using DiskLockedException = FileExceptionOf<FileFailure::kDiskLocked>;
using DiskWriteProtectedException = FileExceptionOf<FileFailure::kWriteProtected>;
using NoWritePermissionException = FileExceptionOf<FileFailure::kNoWritePermission>;
using FileOpenException = FileExceptionOf<FileFailure::kOpen>;
using FileAlreadyOpenException = FileExceptionOf<FileFailure::kAlreadyOpen>;
using FileOpenForWriteException = FileExceptionOf<FileFailure::kOpenForWrite>;
using IllegalNameException = FileExceptionOf<FileFailure::kIllegalName>;
using NameTooLongException = FileExceptionOf<FileFailure::kNameTooLong>;
using DuplicateNameException = FileExceptionOf<FileFailure::kDuplicateName>;
using ReadOffEndException = FileExceptionOf<FileFailure::kReadOffEnd>;
using TooManyFilesException = FileExceptionOf<FileFailure::kTooManyFiles>;
using MiscDiskException = FileExceptionOf<FileFailure::kMiscDisk>;

// A file-system failure with a message of its own.
class MiscDiskStringException : public MiscDiskException {
 public:
  explicit MiscDiskStringException(const NanoTrellis::StringKey& reason, const NanoTrellis::UnicodeString& detail = {})
      : MiscDiskException(reason, detail) {}
};

// A failure of a service of the system, which has nothing to tell but its number (errno).
class SystemErrorException : public NanoTrellis::OperationFailedException {
 public:
  explicit SystemErrorException(std::error_code error);
  int GetErrorCode() const { return code_; }

 private:
  int code_;
};

enum class FileUse { kReading, kWriting };

// Raises the exception for a system error (errno). The same error can mean different things for reading and writing.
[[noreturn]] void ThrowFileError(std::error_code error, FileUse use, std::string_view path);

// Calls into `platform`, whose failures are standard system errors, and raises them as file exceptions for `path`.
template <class Call>
decltype(auto) WithFileErrors(FileUse use, std::string_view path, Call&& call) {
  try {
    return std::forward<Call>(call)();
  } catch (const std::system_error& failure) {
    ThrowFileError(failure.code(), use, path);
  }
}
