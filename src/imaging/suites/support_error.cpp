#include "imaging/suites/support_error.h"

#include <new>

#include "foundation/exceptions.h"

using NanoTrellis::ThrowOperationFailedText;

void ThrowVDSupportError(int16_t code) {
  switch (code) {
    case -108:
    case -25060:
      throw std::bad_alloc();
    case -25960:
      ThrowOperationFailedText("$$$/VDSupport/ErrorStrings/ShapeTooBig=The resulting shape is too big.");
    case -25970:
      ThrowOperationFailedText(
          "$$$/VDSupport/ErrorStrings/TransformationNotSupported=The required transformation isn^}t supported.");
    case -25670:
      ThrowOperationFailedText("$$$/VDSupport/ErrorStrings/SourceEmpty=The source rectangle is empty.");
    case -25580:
      ThrowOperationFailedText("$$$/VDSupport/ErrorStrings/ResultTooBig=The result would be too big.");
    case -25620:
      ThrowOperationFailedText("$$$/VDSupport/ErrorStrings/InvalidSettings=The settings in the file are invalid.");
    case -25470:
      ThrowOperationFailedText("$$$/VDSupport/ErrorStrings/InvalidExtension=An invalid extension module is installed.");
    case -25110:
      ThrowOperationFailedText(
          "$$$/VDSupport/Err/Transform/BitmapModeNotSupported=It does not work with Bitmap images.");
    case -25050:
      ThrowOperationFailedText(
          "$$$/VDSupport/ErrorStrings/FileNotCompatible=The file is not compatible with this version of Vandel.");
    default:
      NanoTrellis::ThrowOperationFailed({"$$$/VDSupport/Err/Failure/ErrorWithCode=An error of type ^0 occurred.",
                                         NanoTrellis::StringKeyParam(int64_t{code})});
  }
}
