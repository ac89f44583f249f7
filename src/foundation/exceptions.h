#pragma once

#include <exception>

#include "foundation/text/string_key.h"

// Failures carry a message key, never a finished text. They are thrown by value and caught by reference.
namespace NanoTrellis {

// Root of all failures of the plug-in. No standard exception, so that a handler for those doesn't swallow a cancel.
class BaseException {
 public:
  BaseException() = default;
  BaseException(const BaseException&) = default;
  BaseException& operator=(const BaseException&) = default;
  virtual ~BaseException() = default;
};

// Ends an operation without a message to the user.
class SilentException : public BaseException {};

class StringException : public BaseException {
 public:
  explicit StringException(StringKey message) : message_(std::move(message)) {}
  virtual StringKey GetMessageKey() const { return message_; }
  void SetMessageKey(const StringKey& message) { message_ = message; }

 private:
  StringKey message_;
};

// What can go wrong in a sound program.
class RuntimeStringException : public StringException {
 public:
  RuntimeStringException();
  explicit RuntimeStringException(StringKey message) : StringException(std::move(message)) {}
};

// Mistakes of the program itself.
class LogicStringException : public StringException {
 public:
  LogicStringException();
  explicit LogicStringException(StringKey message) : StringException(std::move(message)) {}
};

class NullPointerException : public LogicStringException {
 public:
  NullPointerException();
};

class AssertionFailedException : public LogicStringException {
 public:
  AssertionFailedException();
};

class UnknownException : public LogicStringException {
 public:
  UnknownException() = default;
};

// A failed operation: its full message names the operation, then the reason.
class OperationFailedException : public RuntimeStringException {
 public:
  OperationFailedException() = default;
  explicit OperationFailedException(StringKey message) : RuntimeStringException(std::move(message)) {}
  OperationFailedException(StringKey message, StringKey operation)
      : RuntimeStringException(std::move(message)), operation_(std::move(operation)) {}

  const StringKey& GetOperationKey() const { return operation_; }
  virtual StringKey GetFullMessage() const;
  virtual StringKey ComposeMessage(const StringKey& operation, const StringKey& message) const;

 private:
  StringKey operation_;
};

// An operation that failed for want of memory: it may succeed when there is more.
class MemoryFullException : public OperationFailedException {
 public:
  using OperationFailedException::OperationFailedException;
};

[[noreturn]] void ThrowOperationFailedText(const char* key_literal);
[[noreturn]] void ThrowOperationFailed(const StringKey& message);
[[noreturn]] void ThrowNullPointerException();
[[noreturn]] void ThrowAssertionFailed();  // a broken precondition
[[noreturn]] void ThrowBadAlloc();

inline void Require(bool precondition) {
  if (!precondition) ThrowAssertionFailed();
}

// For the three handlers of an operation that names its failures, in this order:
//   catch (const BaseException& failure) { RethrowAsOperationFailed(failure, operation); }
//   catch (const std::exception& failure) { RethrowStdAsOperationFailed(failure, operation); }
//   catch (...) { ThrowUnknownAsOperationFailed(operation); }
// Silent failures stay silent, and a cancel stays one.
[[noreturn]] void RethrowAsOperationFailed(const BaseException& failure, const StringKey& operation);
[[noreturn]] void RethrowStdAsOperationFailed(const std::exception& failure, const StringKey& operation);
[[noreturn]] void ThrowUnknownAsOperationFailed(const StringKey& operation);

StringKey MessageKeyForStdException(const std::exception& failure);
StringKey GetUnknownErrorKey();

}  // namespace NanoTrellis

// The user gave up.
class CancelException : public NanoTrellis::SilentException {};

// The user wants something else first: the work is to begin again afterwards.
class GiveWayException : public CancelException {};

// Keeps its own message, whatever key it was given.
class OutOfScratchMemoryException : public NanoTrellis::MemoryFullException {
 public:
  OutOfScratchMemoryException() = default;
  NanoTrellis::StringKey GetMessageKey() const override;
};
