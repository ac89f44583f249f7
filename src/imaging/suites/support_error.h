#pragma once

#include <cstdint>

// Codes that have a message of their own.
namespace SupportError {
inline constexpr int16_t kShapeTooBig = -25960;
inline constexpr int16_t kTransformationNotSupported = -25970;
inline constexpr int16_t kSourceEmpty = -25670;
inline constexpr int16_t kResultTooBig = -25580;
inline constexpr int16_t kInvalidSettings = -25620;
inline constexpr int16_t kInvalidExtension = -25470;
inline constexpr int16_t kBitmapModeNotSupported = -25110;
inline constexpr int16_t kFileNotCompatible = -25050;
inline constexpr int16_t kBufferTooBig = -25060;
inline constexpr int16_t kOutOfMemory = -108;
inline constexpr int16_t kCancelled = -128;  // for `CheckOSError` only
}  // namespace SupportError

// Failures that the editor's pixel procedures name by number, raised with their message.
[[noreturn]] void ThrowVDSupportError(int16_t code);

// What a procedure answered: 0 is success. A failure other than lack of memory and a cancel is a fault of ours.
void CheckOSError(int16_t code);
