#include "foundation/file_exceptions.h"

#include <cerrno>

#include "foundation/text/native_text.h"
#include "platform/lookup.h"

using NanoTrellis::StringKey;
using NanoTrellis::UnicodeString;

namespace {

const char* GetReason(FileFailure failure) {
  using enum FileFailure;
  constexpr std::pair<FileFailure, const char*> kReasons[] = {
      {kNotFound, "$$$/Err/Trellis/File/Exceptions/FileNotFound=The file was not found."},
      {kDiskFull, "$$$/Err/Trellis/File/Exceptions/DiskFull=There is not enough space on the disk."},
      {kLocked, "$$$/Err/Trellis/File/Exceptions/FileLocked=The file is locked."},
      {kDiskLocked, "$$$/Err/Trellis/File/Exceptions/DiskLocked=The disk is locked."},
      {kWriteProtected, "$$$/Err/Trellis/File/Exceptions/DiskWriteProtected=The disk is write-protected."},
      {kNoWritePermission,
       "$$$/Err/Trellis/File/Exceptions/NoWritePermissionException="
       "You do not have permission to write to this file."},
      {kOpen, "$$$/Err/Trellis/File/Exceptions/FileOpen=The file is currently open."},
      {kAlreadyOpen, "$$$/Err/Trellis/File/Exceptions/FileAlreadyOpen=The file is being used by someone else."},
      {kOpenForWrite, "$$$/Err/Trellis/File/Exceptions/FileOpenForWrite=The file is already open for writing."},
      {kIllegalName, "$$$/Err/Trellis/File/Exceptions/IllegalName=The file^}s name is not acceptable."},
      {kNameTooLong, "$$$/Err/Trellis/File/Exceptions/NameTooLong=The file^}s name is too long."},
      {kDuplicateName, "$$$/Err/Trellis/File/Exceptions/DuplicateName=A file by this name already exists."},
      {kReadOffEnd, "$$$/Err/Trellis/File/Exceptions/ReadOffEnd=The end of the file was reached unexpectedly."},
      {kTooManyFiles, "$$$/Err/Trellis/File/Exceptions/TooManyFiles=Too many files are open already."},
  };
  return platform::LookUp(kReasons, failure,
                          "$$$/Err/Trellis/File/Exceptions/MiscDisk=A file-system error has occurred.");
}

StringKey WithDetail(const StringKey& reason, const UnicodeString& detail) {
  if (detail.IsEmpty()) return reason;
  return StringKey("$$$/Trellis/File/Exceptions/ErrFileTemplate=^0 (^1)", {reason, StringKey(detail)});
}

}  // namespace

FileException::FileException(const StringKey& reason, const UnicodeString& detail)
    : OperationFailedException(WithDetail(reason, detail)) {}

FileException::FileException(FileFailure failure, const UnicodeString& detail)
    : FileException(StringKey(GetReason(failure)), detail) {}

SystemErrorException::SystemErrorException(std::error_code error)
    : OperationFailedException(UnicodeStringFromNative(error.message())), code_(error.value()) {}

void ThrowFileError(std::error_code error, FileUse use, std::string_view path) {
  UnicodeString detail = UnicodeStringFromNative(path);
  switch (error.value()) {
    case ENOENT:
    case ENOTDIR:
      throw FileNotFoundException(detail);
    case EMFILE:
    case ENFILE:
      throw TooManyFilesException(detail);
    case ENOMEM:
      NanoTrellis::ThrowBadAlloc();
    case ENXIO:
    case ENODEV:
      throw MiscDiskStringException("$$$/Err/Trellis/FileWin/InvalidDrive=the volume could not be found", detail);
    case EROFS:
      throw DiskWriteProtectedException(detail);
    case EBUSY:
    case ETXTBSY:
      throw FileAlreadyOpenException(detail);
    case EAGAIN:
      throw FileLockedException(detail);
    case EEXIST:
      throw DuplicateNameException(detail);
    case ENOSPC:
    case EDQUOT:
    case EFBIG:
      throw DiskFullException(detail);
    case EINVAL:
    case EILSEQ:
      throw IllegalNameException(detail);
    case ENAMETOOLONG:
      throw NameTooLongException(detail);
    case EACCES:
    case EPERM:
      if (use == FileUse::kWriting) throw NoWritePermissionException(detail);
      [[fallthrough]];
    default:
      throw MiscDiskException(detail);
  }
}
