#pragma once

#include <deque>
#include <exception>
#include <memory>

#include "foundation/exceptions.h"
#include "framework/core/periodical.h"

// Turns failures that were caught at the edge of a user's action into messages. Silent ones, such as a cancel, are
// never shown; some that come in swarms (a full disk, no memory) only once in five seconds. Nothing is thrown from
// here.
class UErrorReporter {
 public:
  virtual ~UErrorReporter() = default;

  void ReportException(const NanoTrellis::BaseException& failure) noexcept;
  void ReportStdException(const std::exception& failure) noexcept;
  void ReportUnknown() noexcept;
  void ReportCurrentException() noexcept;  // whichever of the three it is; for `catch (...)`

  // An empty message isn't shown, nor the last one again within five seconds unless `force` is set.
  void Report(const NanoTrellis::UnicodeString& message, bool force);

 protected:
  virtual void ShowMessage(const NanoTrellis::UnicodeString& message) = 0;
};

// A new task tells of its failures even if the last one ended alike a moment ago.
void ForgetLastMessage();

// Shows messages at once, unless one is still on the screen.
class UErrorDialog : public UErrorReporter {
 public:
  static bool IsShowing();

 protected:
  void ShowMessage(const NanoTrellis::UnicodeString& message) override;
};

// For places where no window may open: keeps messages until the dialog pumps its repeaters, then shows one a turn.
class UDeferredErrorReporter : public UErrorReporter {
 protected:
  void ShowMessage(const NanoTrellis::UnicodeString& message) override;
};

// Holds the deferred messages, and repeats while there are some.
class UDeferredErrorManager : public LPeriodical {
 public:
  static UDeferredErrorManager& Get();  // made on first use

  void AddMessage(const NanoTrellis::UnicodeString& message);  // an empty one is dropped
  NanoTrellis::UnicodeString PopMessage();                     // the oldest; empty when there is none
  void SpendTime() override;

 private:
  std::deque<NanoTrellis::UnicodeString> messages_;
};

// For when no pump will come: shows all that waits now, unless an alert is on the screen.
void ShowDeferredErrors();

// Both destroy the present manager, with the messages that it holds.
void SetDeferredErrorManager(std::unique_ptr<UDeferredErrorManager> manager);
void DeleteDeferredErrorManager();

// Sets memory aside that is freed while an alert shows, so that running out of memory can still be told.
void ReserveMemoryForAlerts() noexcept;

// What the user reads: the operation that failed, then the reason.
NanoTrellis::UnicodeString ComposeExceptionMessage(const NanoTrellis::BaseException& failure);
NanoTrellis::UnicodeString ComposeStdExceptionMessage(const std::exception& failure);
NanoTrellis::UnicodeString ComposeUnknownExceptionMessage();
