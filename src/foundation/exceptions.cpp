#include "foundation/exceptions.h"

#include <new>
#include <typeinfo>

namespace NanoTrellis {
namespace {

constexpr char kUnknownRuntimeError[] = "$$$/NanoTrellis/Error/UnknownError=an unknown error has occurred";
constexpr char kUnknownLogicError[] = "$$$/Err/NanoTrellis/UnknownLogicError=An unknown programming error occurred.";
constexpr char kUnknownError[] = "$$$/Err/NanoTrellis/Unknown=An unknown error has occurred.";
constexpr char kDefaultOperation[] = "$$$/Oper/NanoTrellis/Exception/Default=Could not complete this operation.";

}  // namespace

RuntimeStringException::RuntimeStringException() : StringException(kUnknownRuntimeError) {}
LogicStringException::LogicStringException() : StringException(kUnknownLogicError) {}
NullPointerException::NullPointerException()
    : LogicStringException("$$$/Err/NanoTrellis/NullPtr=A program error has occurred.") {}
AssertionFailedException::AssertionFailedException()
    : LogicStringException("$$$/Err/NanoTrellis/AssertionFailedMsg=an assertion has failed") {}

StringKey OperationFailedException::GetFullMessage() const {
  StringKey message = GetMessageKey();
  return ComposeMessage(operation_.IsEmpty() ? StringKey(kDefaultOperation) : operation_,
                        message.IsEmpty() ? StringKey(kUnknownError) : message);
}

StringKey OperationFailedException::ComposeMessage(const StringKey& operation, const StringKey& message) const {
  return StringKey("$$$/NanoTrellis/ErrorTemplate=^0 ^1", {operation, message});
}

void ThrowOperationFailedText(const char* key_literal) { throw OperationFailedException(StringKey(key_literal)); }
void ThrowOperationFailed(const StringKey& message) { throw OperationFailedException(message); }
void ThrowNullPointerException() { throw NullPointerException(); }
void ThrowAssertionFailed() { throw AssertionFailedException(); }
void ThrowBadAlloc() { throw std::bad_alloc(); }

void RethrowAsOperationFailed(const BaseException& failure, const StringKey& operation) {
  if (dynamic_cast<const CancelException*>(&failure)) throw CancelException();
  if (dynamic_cast<const SilentException*>(&failure)) throw SilentException();
  if (auto* lack = dynamic_cast<const MemoryFullException*>(&failure))
    throw MemoryFullException(lack->GetMessageKey(), operation);
  if (auto* with_message = dynamic_cast<const StringException*>(&failure)) {
    throw OperationFailedException(with_message->GetMessageKey(), operation);
  }
  ThrowUnknownAsOperationFailed(operation);
}

void RethrowStdAsOperationFailed(const std::exception& failure, const StringKey& operation) {
  if (dynamic_cast<const std::bad_alloc*>(&failure))
    throw MemoryFullException(MessageKeyForStdException(failure), operation);
  throw OperationFailedException(MessageKeyForStdException(failure), operation);
}

void ThrowUnknownAsOperationFailed(const StringKey& operation) {
  throw OperationFailedException(GetUnknownErrorKey(), operation);
}

StringKey MessageKeyForStdException(const std::exception& failure) {
  if (dynamic_cast<const std::bad_alloc*>(&failure)) {
    return "$$$/Err/NanoTrellis/MemFull=There was not enough memory available.";
  }
  if (dynamic_cast<const std::bad_cast*>(&failure)) {
    return "$$$/Err/NanoTrellis/BadCast=A programming error has occurred.";
  }
  return GetUnknownErrorKey();
}

StringKey GetUnknownErrorKey() { return kUnknownError; }

}  // namespace NanoTrellis

NanoTrellis::StringKey OutOfScratchMemoryException::GetMessageKey() const {
  return "$$$/Err/Powertrellis/General/NoScratch=There is not enough scratch memory available.";
}
