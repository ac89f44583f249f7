/*
 * Checks the text a user gets when an operation fails. MessageOf runs a function that fails,
 * passes the failure to one of three helpers according to its type, and localizes the message of
 * the OperationFailedException that comes out. Cancelled and silent failures have to keep their
 * own types on the way.
 */
#include "foundation/exceptions.h"

#include <gtest/gtest.h>

#include <functional>

using namespace NanoTrellis;

namespace {

constexpr char kOperation[] = "$$$/Oper/Open=Could not open.";

// What the user reads when the operation above fails with `fail`.
std::string MessageOf(const std::function<void()>& fail) {
  // The helpers throw from inside the handlers of the inner block, and handlers of the same block
  // would not catch that, so a second block is needed around it.
  try {
    try {
      fail();
    } catch (const BaseException& failure) {
      RethrowAsOperationFailed(failure, kOperation);
    } catch (const std::exception& failure) {
      RethrowStdAsOperationFailed(failure, kOperation);
    } catch (...) {
      ThrowUnknownAsOperationFailed(kOperation);
    }
  } catch (const OperationFailedException& failure) {
    // The message is read from a copy, so the keys have to survive copying too.
    return LocalizeStringKey(OperationFailedException(failure).GetFullMessage()).UTF8();
  } catch (const CancelException&) {
    return "cancelled";
  } catch (const SilentException&) {
    return "silent";
  }
  // Reached when `fail` returns, and also if a helper returned instead of throwing.
  return "no failure";
}

}  // namespace

TEST(Exceptions, NamesTheOperationAndTheReason) {
  // A failure that already names an operation keeps its reason but gets the outer operation:
  // "Other." gives way to "Could not open."
  struct {
    std::function<void()> fail;
    const char* message;
  } cases[] = {
      {[] { throw CancelException(); }, "cancelled"},
      {[] { throw SilentException(); }, "silent"},
      {[] { ThrowAssertionFailed(); }, "Could not open. an assertion has failed"},
      {[] { ThrowNullPointerException(); }, "Could not open. A program error has occurred."},
      {[] { throw OperationFailedException("$$$/A=Reason.", "$$$/B=Other."); }, "Could not open. Reason."},
      {[] { throw OutOfScratchMemoryException(); }, "Could not open. There is not enough scratch memory available."},
      {[] { throw BaseException(); }, "Could not open. An unknown error has occurred."},
      {[] { ThrowBadAlloc(); }, "Could not open. There was not enough memory available."},
      {[] { throw std::bad_cast(); }, "Could not open. A programming error has occurred."},
      {[] { throw 5; }, "Could not open. An unknown error has occurred."},
  };
  for (const auto& c : cases) EXPECT_EQ(MessageOf(c.fail), c.message);
  // The type survives as well as the text, so a caller can tell a lack of memory from other
  // failures.
  EXPECT_THROW(RethrowAsOperationFailed(OutOfScratchMemoryException(), kOperation), MemoryFullException)
      << "it may succeed when there is more";
}

TEST(Exceptions, HasDefaultsForMissingKeys) {
  auto message = [](const OperationFailedException& failure) {
    return LocalizeStringKey(failure.GetFullMessage()).UTF8();
  };
  // An empty key and no key at all lead to different default reasons.
  EXPECT_EQ(message(OperationFailedException(StringKey())),
            "Could not complete this operation. An unknown error has occurred.");
  EXPECT_EQ(OperationFailedException("$$$/A=Reason.", kOperation).GetOperationKey(), StringKey(kOperation));
  EXPECT_EQ(message(OperationFailedException()), "Could not complete this operation. an unknown error has occurred");
}
