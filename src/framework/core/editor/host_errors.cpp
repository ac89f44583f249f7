/*
 * Translates failures in both directions between the editor's codes and exceptions. A code that
 * comes in is thrown by ThrowQZErr, and QZErrException carries it unchanged until
 * ErrorCodeFromException hands it back. Cancels travel apart from errors, as exceptions of their
 * own.
 */
#include "framework/core/editor/host_errors.h"

#include <new>

#include "foundation/text/four_char_code.h"

namespace {

constexpr VDError kUnknownFailure = -1;

bool IsCancel(VDError code) {
  return code == kVDErrorUserCanceled || code == kVDErrorStop || code == kVDErrorFrameStop;
}

const char* QZErrorText(VDError code) {
  // The code and the named constants are cast to one unsigned type, so that they can share a
  // switch with the four-letter codes.
  switch (uint32_t(code)) {
    case FourCC("TIni"):
      return "$$$/Err/Trellis/Plugwort/TroubleInitializing=The plug-in system could not be initialized.";
    case FourCC("sblk"):
    case FourCC("sdsk"):
      return "$$$/Err/Tolven/SpillSuite/DiskErr=A scratch disk error has occurred.";
    case FourCC("sdfl"):
      return "$$$/Err/Tolven/SpillSuite/DiskFull=There is not enough space on the scratch disk.";
    case FourCC("CPPL"):
      return "$$$/Err/Trellis/Plugwort/CorruptPropertyList=A corrupt plug-in property list was found.";
    case uint32_t(kVDErrorMemoryFull):
    case uint32_t(kVDErrorOutOfMemory):
      return "$$$/Err/Trellis/Plugwort/OutOfMemory=There was not enough memory available.";
    case uint32_t(kVDErrorUnimplemented):
      return "$$$/Err/Trellis/Plugwort/Unimplemented=An operation was not implemented.";
    case FourCC("P!Fd"):
      return "$$$/Err/Trellis/Plugwort/PluginNotFound=A plug-in could not be found.";
    default:
      return "$$$/Err/Trellis/Plugwort/Generic=A plug-in system error has occurred.";
  }
}

}  // namespace

NanoTrellis::StringKey QZErrException::GetMessageKey() const {
  // ^0 takes the translated sentence from QZErrorText and ^1 the number, so a code that only gets
  // the generic sentence can still be told apart.
  return {"$$$/Err/Trellis/Debug/MacOS/ErrorTemplate=^0 (error #^1)",
          {NanoTrellis::StringKey(QZErrorText(code_)), int64_t{code_}}};
}

void ThrowQZErr(VDError code) {
  if (IsCancel(code)) throw CancelException();
  throw QZErrException(code);
}

bool CheckOptional(VDError code) {
  // These two would be mistaken for "the editor hasn't got it" if they came back as false.
  if (IsCancel(code) || IsLackOfMemory(code)) ThrowQZErr(code);
  return code == kVDNoError;
}

VDError ErrorCodeFromException(const NanoTrellis::BaseException& failure) {
  // Tested first, so a silent failure is reported as a stop, a code that IsCancel counts as a
  // cancel.
  if (dynamic_cast<const NanoTrellis::SilentException*>(&failure)) return kVDErrorStop;
  const auto* from_host = dynamic_cast<const QZErrException*>(&failure);
  return from_host ? from_host->GetCode() : kUnknownFailure;
}

VDError ErrorCodeFromStdException(const std::exception& failure) {
  return dynamic_cast<const std::bad_alloc*>(&failure) ? VDError{kVDErrorOutOfMemory} : kUnknownFailure;
}
