#include "imaging/suites/support_error.h"

#include <new>

#include "foundation/exceptions.h"

using NanoTrellis::ThrowOperationFailedText;

void ThrowVDSupportError(int16_t code) {
  switch (code) {
    case SupportError::kOutOfMemory:
    case SupportError::kBufferTooBig:
      throw std::bad_alloc();
    case SupportError::kShapeTooBig:
      ThrowOperationFailedText("$$$/VDSupport/ErrorStrings/ShapeTooBig=The resulting shape is too big.");
    case SupportError::kTransformationNotSupported:
      ThrowOperationFailedText(
          "$$$/VDSupport/ErrorStrings/TransformationNotSupported=The required transformation isn^}t supported.");
    case SupportError::kSourceEmpty:
      ThrowOperationFailedText("$$$/VDSupport/ErrorStrings/SourceEmpty=The source rectangle is empty.");
    case SupportError::kResultTooBig:
      ThrowOperationFailedText("$$$/VDSupport/ErrorStrings/ResultTooBig=The result would be too big.");
    case SupportError::kInvalidSettings:
      ThrowOperationFailedText("$$$/VDSupport/ErrorStrings/InvalidSettings=The settings in the file are invalid.");
    case SupportError::kInvalidExtension:
      ThrowOperationFailedText("$$$/VDSupport/ErrorStrings/InvalidExtension=An invalid extension module is installed.");
    case SupportError::kBitmapModeNotSupported:
      ThrowOperationFailedText(
          "$$$/VDSupport/Err/Transform/BitmapModeNotSupported=It does not work with Bitmap images.");
    case SupportError::kFileNotCompatible:
      ThrowOperationFailedText(
          "$$$/VDSupport/ErrorStrings/FileNotCompatible=The file is not compatible with this version of Vandel.");
    default:
      NanoTrellis::ThrowOperationFailed({"$$$/VDSupport/Err/Failure/ErrorWithCode=An error of type ^0 occurred.",
                                         NanoTrellis::StringKeyParam(int64_t{code})});
  }
}

void CheckOSError(int16_t code) {
  if (code == SupportError::kOutOfMemory) throw std::bad_alloc();
  if (code == SupportError::kCancelled) throw CancelException();
  if (code != 0) NanoTrellis::ThrowAssertionFailed();
}
