/*
 * Tests how exceptions become alerts, with the desktop's message handler replaced by one that
 * records the texts. ReportThrown throws and then reports inside the catch block, since a reporter
 * works on the exception being handled. A failure is shown at once or put off until PumpRepeaters
 * runs, and the same pump drives the periodical tasks. Some repeated failures are dropped through
 * a memory that outlives the reporter, so the fixture clears it before each test.
 */
#include "framework/core/error_reporter.h"

#include <gtest/gtest.h>

#include <functional>
#include <stdexcept>
#include <vector>

#include "foundation/file_exceptions.h"
#include "framework/core/editor/plugin_framework_host.h"
#include "framework/core/periodical.h"
#include "platform/desktop.h"

namespace {

class ErrorReporterTest : public testing::Test {
 protected:
  ErrorReporterTest() {
    before_ =
        platform::SetMessageHandler([this](platform::MessageKind, const std::string& title, const std::string& text) {
          EXPECT_EQ(title, "Orvane Trimwell Error");
          shown.push_back(text);
          if (while_showing) while_showing();
        });
    ForgetLastMessage();
  }
  // The handler captures this fixture, so it has to go before the fixture does.
  ~ErrorReporterTest() override { platform::SetMessageHandler(before_); }

  std::vector<std::string> shown;
  std::function<void()> while_showing;

 private:
  platform::MessageHandler before_;
};

void ReportThrown(UErrorReporter&& reporter, const std::function<void()>& failing) {
  try {
    failing();
  } catch (...) {
    reporter.ReportCurrentException();
  }
}

TEST_F(ErrorReporterTest, EveryKindOfFailureHasItsText) {
  // No text means silence, as for a cancel; one means that the second report in a row is dropped,
  // as for bad_alloc; two mean that both are shown.
  const struct {
    std::function<void()> failing;
    std::vector<std::string> texts;  // of two reports in a row
  } cases[] = {
      {[] { throw CancelException(); }, {}},
      {[] { throw std::bad_alloc(); }, {"There was not enough memory available."}},
      {[] { NanoTrellis::ThrowNullPointerException(); }, {"A program error has occurred."}},
      {[] { NanoTrellis::ThrowOperationFailedText("$$$/X=No."); }, {"No.", "No."}},
      {[] { throw std::runtime_error(""); }, {"An unknown error has occurred.", "An unknown error has occurred."}},
      {[] { throw NanoTrellis::BaseException(); },
       {"An unknown programming error occurred.", "An unknown programming error occurred."}},
      {[] { throw 5; }, {"An unknown error has occurred."}},
  };
  for (const auto& test : cases) {
    shown.clear();
    ReportThrown(UErrorDialog(), test.failing);
    ReportThrown(UErrorDialog(), test.failing);
    std::vector<std::string> expected;
    for (const std::string& text : test.texts) expected.push_back("Could not complete this operation. " + text);
    EXPECT_EQ(shown, expected);
  }
}

TEST_F(ErrorReporterTest, ANewTaskTellsOfTheSameFailure) {
  for (int task = 0; task < 2; ++task) {
    ForgetLastMessage();
    ReportThrown(UErrorDialog(), [] { throw std::bad_alloc(); });
  }
  EXPECT_EQ(shown.size(), 2u);
}

TEST_F(ErrorReporterTest, OneAlertAtATime) {
  // The handler reports a second failure while the first alert is up. Were that one shown, its own
  // handler call would report again without end.
  while_showing = [] { ReportThrown(UErrorDialog(), [] { NanoTrellis::ThrowOperationFailedText("$$$/X=Second."); }); };
  ReportThrown(UErrorDialog(), [] { NanoTrellis::ThrowOperationFailedText("$$$/X=First."); });
  EXPECT_EQ(shown, std::vector<std::string>{"Could not complete this operation. First."});
}

TEST_F(ErrorReporterTest, DeferredMessagesComeOneATurn) {
  for (const char* text : {"$$$/X=One.", "$$$/X=Two."}) {
    ReportThrown(UDeferredErrorReporter(), [&] { NanoTrellis::ThrowOperationFailedText(text); });
  }
  EXPECT_EQ(shown.size(), 0u);
  PumpRepeaters();
  EXPECT_EQ(shown, std::vector<std::string>{"Could not complete this operation. One."});
  PumpRepeaters();
  PumpRepeaters();
  EXPECT_EQ(shown.size(), 2u);
}

// Takes its turn with whatever the test gives it.
struct Task : LPeriodical {
  void SpendTime() override {
    // Counted before the work, so a turn that throws counts as well.
    ++turns;
    if (work) work();
  }
  std::function<void()> work;
  int turns = 0;
};

TEST_F(ErrorReporterTest, PeriodicalsComeAndGoDuringAPump) {
  Task failing, once, starter, late;
  failing.work = [] { throw std::runtime_error(""); };
  once.work = [&] { once.StopRepeating(); };
  starter.work = [&] { late.StartRepeating(); };
  // starter is listed twice, yet has 2 turns after two pumps: starting again adds no second entry.
  for (Task* task : {&failing, &once, &starter, &starter}) task->StartRepeating();
  PumpRepeaters();
  // A task that joins during a pump still gets its turn in that pump.
  EXPECT_EQ(late.turns, 1);
  PumpRepeaters();
  EXPECT_EQ(failing.turns, 2);
  EXPECT_EQ(once.turns, 1);
  EXPECT_EQ(starter.turns, 2);
  EXPECT_EQ(late.turns, 2);
  // Both turns of failing throw; the pump reports them, goes on with the other tasks and keeps
  // failing in its list.
  EXPECT_EQ(shown.size(), 2u);
}

TEST_F(ErrorReporterTest, DeferredMessagesEndWithTheCall) {
  {
    TMWTrellisHost call(nullptr, nullptr);
    // The message is put off while the host lives and dropped when the host ends, so the pump
    // below has nothing to show.
    UDeferredErrorReporter().ReportUnknown();
  }
  PumpRepeaters();
  EXPECT_TRUE(shown.empty());
}

}  // namespace
