/*
 * Turns caught exceptions into localized texts and sends them through one repeat filter, either to
 * an alert or to a queue. Report() decides whether a text goes on, and the virtual ShowMessage()
 * decides where. Queued texts come back through UErrorDialog, in the manager's turns on the
 * repeater list or from ShowDeferredErrors(). The last message, the manager, the memory reserve
 * and the showing flag are shared by all reporters.
 */
#include "framework/core/error_reporter.h"

#include <new>
#include <utility>

#include "foundation/file_exceptions.h"
#include "foundation/tick_clock.h"
#include "framework/core/framework_host.h"

using NanoTrellis::OperationFailedException;
using NanoTrellis::StringKey;
using NanoTrellis::UnicodeString;

namespace {

constexpr uint64_t kRepeatTicks = 300;  // five seconds
constexpr size_t kAlertReserveSize = 32768;

// The last message of all reporters, and until when it counts as a repeat.
struct LastMessage {
  UnicodeString text;
  uint64_t until = 0;
};

LastMessage& GetLastMessage() {
  static LastMessage last;
  return last;
}

UnicodeString FullMessage(const StringKey& reason) {
  return LocalizeStringKey(OperationFailedException(reason).GetFullMessage());
}

// For these Report() is called without force, so that its repeat filter applies.
// ReportStdException() does the same for std::bad_alloc.
bool ComesInSwarms(const NanoTrellis::BaseException& failure) {
  return dynamic_cast<const DiskFullException*>(&failure) ||
         dynamic_cast<const NanoTrellis::NullPointerException*>(&failure);
}

std::unique_ptr<UDeferredErrorManager>& InstalledManager() {
  static std::unique_ptr<UDeferredErrorManager> manager;
  return manager;
}

std::unique_ptr<char[]>& AlertReserve() {
  static std::unique_ptr<char[]> reserve;
  return reserve;
}

bool alert_is_showing = false;

}  // namespace

void UErrorReporter::ReportException(const NanoTrellis::BaseException& failure) noexcept {
  if (dynamic_cast<const NanoTrellis::SilentException*>(&failure)) return;
  try {
    Report(ComposeExceptionMessage(failure), !ComesInSwarms(failure));
  } catch (...) {  // reporting must not make things worse
  }
}

void UErrorReporter::ReportStdException(const std::exception& failure) noexcept {
  try {
    Report(ComposeStdExceptionMessage(failure), !dynamic_cast<const std::bad_alloc*>(&failure));
  } catch (...) {
  }
}

void UErrorReporter::ReportUnknown() noexcept {
  try {
    Report(ComposeUnknownExceptionMessage(), false);
  } catch (...) {
  }
}

void UErrorReporter::ReportCurrentException() noexcept {
  try {
    // Throws the exception in flight again to learn its type. Outside a handler there is none, and
    // the program would terminate.
    throw;
  } catch (const NanoTrellis::BaseException& failure) {
    ReportException(failure);
  } catch (const std::exception& failure) {
    ReportStdException(failure);
  } catch (...) {
    ReportUnknown();
  }
}

// A text reported at tick 1000 is dropped through tick 1300 unless forced. A dropped repeat
// doesn't prolong that time, and a text whose ShowMessage() throws isn't remembered.
void UErrorReporter::Report(const UnicodeString& message, bool force) {
  const uint64_t now = GetTicks();
  const bool repeated = message == GetLastMessage().text && now <= GetLastMessage().until;
  if (message.IsEmpty() || (repeated && !force)) return;
  ShowMessage(message);
  GetLastMessage() = {message, now + kRepeatTicks};
}

void ForgetLastMessage() { GetLastMessage() = {}; }

bool UErrorDialog::IsShowing() { return alert_is_showing; }

void UErrorDialog::ShowMessage(const UnicodeString& message) {
  // A message that arrives while an alert is open is dropped here, not queued. The two calls below
  // are noexcept; an exception between them would leave the flag set and silence all later alerts.
  if (std::exchange(alert_is_showing, true)) return;
  AlertReserve().reset();
  ReportErrorThroughHost(message);
  ReserveMemoryForAlerts();
  alert_is_showing = false;
}

void UDeferredErrorReporter::ShowMessage(const UnicodeString& message) {
  UDeferredErrorManager::Get().AddMessage(message);
}

UDeferredErrorManager& UDeferredErrorManager::Get() {
  if (!InstalledManager()) InstalledManager() = std::make_unique<UDeferredErrorManager>();
  return *InstalledManager();
}

void UDeferredErrorManager::AddMessage(const UnicodeString& message) {
  if (message.IsEmpty()) return;
  // Joins the repeaters only once the message is stored, so a failed push leaves the list as it
  // was.
  messages_.push_back(message);
  StartRepeating();
}

// The empty result can mean "none" because AddMessage() lets no empty text in.
UnicodeString UDeferredErrorManager::PopMessage() {
  if (messages_.empty()) return {};
  UnicodeString message = messages_.front();
  messages_.pop_front();
  return message;
}

// While an alert is open the turn passes and the messages stay. The manager leaves the list one
// turn after its last message, which a running pump allows.
void UDeferredErrorManager::SpendTime() {
  if (UErrorDialog::IsShowing()) return;
  if (messages_.empty()) return StopRepeating();
  // Forced, because the text was already filtered when it was queued and would now count as a
  // repeat of itself.
  UErrorDialog().Report(PopMessage(), true);
}

void ShowDeferredErrors() {
  // The manager is looked up anew each round, since it may be replaced or deleted while an alert
  // is open. None is created here.
  while (InstalledManager() && !UErrorDialog::IsShowing()) {
    const UnicodeString message = InstalledManager()->PopMessage();
    if (message.IsEmpty()) return;
    UErrorDialog().Report(message, true);
  }
}

void SetDeferredErrorManager(std::unique_ptr<UDeferredErrorManager> manager) {
  InstalledManager() = std::move(manager);
}
void DeleteDeferredErrorManager() { InstalledManager().reset(); }

void ReserveMemoryForAlerts() noexcept {
  // Does nothing while the block is still held. If the allocation fails the pointer stays null,
  // and the next call tries again.
  if (!AlertReserve()) AlertReserve().reset(new (std::nothrow) char[kAlertReserveSize]);
}

UnicodeString ComposeExceptionMessage(const NanoTrellis::BaseException& failure) {
  if (const auto* operation = dynamic_cast<const OperationFailedException*>(&failure)) {
    return LocalizeStringKey(operation->GetFullMessage());
  }
  // A failure with neither an operation nor a text of its own gets the reason of an unknown
  // exception.
  const auto* with_text = dynamic_cast<const NanoTrellis::StringException*>(&failure);
  return FullMessage(with_text ? with_text->GetMessageKey() : NanoTrellis::UnknownException().GetMessageKey());
}

UnicodeString ComposeStdExceptionMessage(const std::exception& failure) {
  return FullMessage(NanoTrellis::MessageKeyForStdException(failure));
}

UnicodeString ComposeUnknownExceptionMessage() { return FullMessage(NanoTrellis::GetUnknownErrorKey()); }
