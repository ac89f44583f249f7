/*
 * Tests suite handles against a fake editor whose acquire and release functions keep a count per
 * suite name. The fixture clears the counts and installs the fake table; its tests then go through
 * scopes or explicit calls and read back how often a suite is held or asked for. The last test
 * stands apart and checks how error codes turn into exceptions and back.
 */
#include "framework/core/editor/host_suite.h"

#include <gtest/gtest.h>

#include <map>
#include <string>

#include "foundation/text/four_char_code.h"
#include "framework/core/editor/host_errors.h"
#include "framework/core/editor/host_references.h"
#include "framework/core/editor/plugin_framework_host.h"

namespace {

// An editor that counts who holds its suites; it has none that begins with "No".
struct Table {
  int answer;
};
const Table kTable{42};
std::map<std::string, int> held;
int questions = 0;

VDError AcquireSuite(const char* name, int32_t, const void** suite) {
  ++questions;
  if (std::string_view(name).starts_with("No")) return kVDErrorSuiteNotFound;
  ++held[name];
  *suite = &kTable;
  return kVDNoError;
}

VDError ReleaseSuite(const char* name, int32_t) {
  --held[name];
  return kVDErrorBadParameter;  // must not keep other suites from being released
}

class HostSuiteTest : public testing::Test {
 protected:
  HostSuiteTest() {
    held.clear();
    questions = 0;
    SetPluginGlobals(nullptr, &basic_suite);
  }
  ~HostSuiteTest() override { SetPluginGlobals(nullptr, nullptr); }

  VDBasicSuite basic_suite{sizeof(VDBasicSuite), 1, AcquireSuite, ReleaseSuite};
  TSuite<Table> pixels{"Pixels", 1}, actions{"Actions", 2}, missing{"No such suite", 1};
};

TEST_F(HostSuiteTest, SuitesAreHeldUntilTheOutermostScopeEnds) {
  {
    StSuiteScope call;
    {
      StSuiteScope nested;
      EXPECT_EQ(pixels->answer, 42);
      EXPECT_EQ(actions->answer, 42);
      EXPECT_FALSE(missing.TryAutoAcquire());
      EXPECT_THROW(missing->answer, QZErrException);
    }
    EXPECT_EQ(pixels->answer, 42);
    // Four questions: one each for Pixels and Actions, and one for each of the two tries at the
    // missing suite, since a refusal isn't remembered. The later use of Pixels asks nothing, as
    // the outer scope still holds it.
    EXPECT_EQ(questions, 4);
    EXPECT_EQ(held["Pixels"], 1);
  }
  EXPECT_EQ(held["Pixels"], 0);
  EXPECT_EQ(held["Actions"], 0);
  EXPECT_FALSE(pixels.IsAcquired());
}

TEST_F(HostSuiteTest, EachCallAsksItsOwnEditor) {
  // The handle outlives both rounds, so one question per round shows that it doesn't keep a table
  // from an earlier host.
  for (int call = 0; call < 2; ++call) {
    const VDBasicSuite of_this_call = basic_suite;
    TMWTrellisHost host(nullptr, &of_this_call);
    EXPECT_EQ(&GetBasicSuite(), &of_this_call);
    EXPECT_EQ(pixels->answer, 42);
    EXPECT_EQ(questions, call + 1);
  }
  EXPECT_EQ(held["Pixels"], 0);
  EXPECT_THROW(GetBasicSuite(), NanoTrellis::NullPointerException);
}

TEST_F(HostSuiteTest, ExplicitUsesAreCounted) {
  pixels.Acquire();
  pixels.Acquire();
  pixels.Release();
  EXPECT_EQ(held["Pixels"], 1);
  pixels.Release();
  // One release too many has no effect: the count stays at 0, and the next Acquire asks the editor
  // again.
  pixels.Release();
  EXPECT_EQ(held["Pixels"], 0);
  pixels.Acquire();
  EXPECT_EQ(held["Pixels"], 1);
  pixels.Release();
}

TEST_F(HostSuiteTest, ASuiteReleasedEarlyIsGivenBackOnce) {
  pixels.Acquire();
  {
    StSuiteScope call;
    pixels.AutoAcquire();
    pixels.ReleaseAutoAcquired();
    // The second call finds nothing to give back, nor does the end of the scope; the explicit use
    // keeps the suite held.
    pixels.ReleaseAutoAcquired();
  }
  EXPECT_EQ(held["Pixels"], 1);
  pixels.Release();
  EXPECT_EQ(held["Pixels"], 0);
}

TEST_F(HostSuiteTest, WhatAnEditorLacksIsNamed) {
  struct Procedures {
    uint32_t size, version;
    void (*first)(), (*optional)(), (*last)();
  };
  static Procedures table;
  basic_suite.AcquireSuite = [](const char* name, int32_t, const void** suite) -> VDError {
    ++held[name];
    *suite = std::string_view(name) == "Missing" ? nullptr : &table;
    return kVDNoError;
  };
  const auto get_complaint = [](const char* name) -> std::string {
    // The two offsets enclose the entry that may be null: a table without optional is accepted,
    // one without last is refused.
    TSuite<Procedures> suite(name, 3, {sizeof(Procedures), offsetof(Procedures, optional), offsetof(Procedures, last)});
    try {
      suite.Acquire();
      suite.Release();
    } catch (const NanoTrellis::OperationFailedException& failure) {
      return LocalizeStringKey(failure.GetMessageKey()).UTF8();
    }
    return "";
  };
  const auto procedure = [] {};
  table = {sizeof table, 3, procedure, nullptr, procedure};
  EXPECT_EQ(get_complaint("Pixels"), "");
  table.last = nullptr;
  // The null optional still counts as the second procedure, hence number 3. The count is back at
  // 0, so a refused table is released too.
  EXPECT_EQ(get_complaint("Pixels"), "The editor's \"Pixels\" lacks procedure 3.");
  EXPECT_EQ(held["Pixels"], 0);
  EXPECT_EQ(get_complaint("Missing"), "The editor lacks \"Missing\" in version 3.");
}

TEST(HostErrorsTest, CodesBecomeFailuresAndBack) {
  for (VDError cancel : {kVDErrorUserCanceled, kVDErrorStop, kVDErrorFrameStop}) {
    EXPECT_THROW(ThrowQZErr(cancel), CancelException);
  }
  const QZErrException disk_full(FourCC("sdfl")), other(kVDErrorBadParameter);
  // The number is the code's four letters as bytes, the first one highest: 0x7364666C is
  // 1935959660.
  EXPECT_EQ(LocalizeStringKey(disk_full.GetFullMessage()).UTF8(),
            "Could not complete this operation. There is not enough space on the scratch disk. (error #1935959660)");
  EXPECT_EQ(LocalizeStringKey(other.GetMessageKey()).UTF8(), "A plug-in system error has occurred. (error #-50)");
  EXPECT_EQ(ErrorCodeFromException(other), kVDErrorBadParameter);
  // Three codes mean a cancel, but a cancel goes back as kVDErrorStop, so the other two don't
  // survive the round trip.
  EXPECT_EQ(ErrorCodeFromException(CancelException()), kVDErrorStop);
  EXPECT_EQ(ErrorCodeFromException(NanoTrellis::NullPointerException()), -1);
  EXPECT_EQ(ErrorCodeFromStdException(std::bad_alloc()), kVDErrorOutOfMemory);
}

}  // namespace
