// Endpoints, the context and the pump thread within one process.
#include <thread>

#include "messaging/diagnostics.h"
#include "messaging/diagnostics_tree.h"
#include "messaging/endpoints/thread_handlers.h"
#include "messaging/identity.h"
#include "messaging/message_log.h"
#include "messaging/messaging_context.h"
#include "messaging/process_state.h"
#include "tests/messaging/messaging_fixture.h"

namespace Tanager {
namespace {

using testing::ElementsAre;
using testing::HasSubstr;
using testing::IsEmpty;
using testing::Not;

constexpr int64_t kNoon = 1'800'014'400;

class Endpoints : public MessagingTest {
 protected:
  Endpoints() { StopClockAt(kNoon); }

  const Texts& Settle() {
    while (Pump()) continue;
    return recorder_->seen;
  }

  const std::shared_ptr<Recorder> other_ = std::make_shared<Recorder>();
};

TEST_F(Endpoints, AnswersComeInOrder) {
  const std::pair<std::string, Texts> cases[] = {
      {"run", {"received:run", "result:done", "Processed:"}},
      {"fail", {"received:fail", "error 7:done", "Processed:"}},
      {"throw", {"received:throw", "error -29:Exception", "Processed:"}},
      {"", {}},
  };
  Start();
  const StEndpoint other("trimwellvd-01#other", other_);
  for (const auto& [script, answers] : cases) {
    recorder_->seen.clear();
    EXPECT_EQ(Send(MakeScript("trimwellvd-01#Other", script, "Received Result Error")), !script.empty());
    EXPECT_EQ(Settle(), answers);
  }
  EXPECT_THAT(other_->seen, ElementsAre("request:run", "request:fail", "request:throw"));
}

TEST_F(Endpoints, AProgramThatWritesToItselfStillGetsBackToItsWork) {
  struct Echo : MsgHandler {
    int32_t Handle(MessageKind, Message& message, std::string&) override {
      Message next = MakeScript(kOwn, message.body);
      return GetMainEndpointOf()->Send(next) ? 0 : 1;
    }
  };
  ASSERT_TRUE(Initialize(kOwn));
  main_.emplace(kOwn, std::make_shared<Echo>(), Hubline::Role::kMain);
  Send(MakeScript(kOwn, "again"));
  EXPECT_TRUE(Pump());
  EXPECT_TRUE(Pump());
}

TEST_F(Endpoints, AHandlerForOneMessageServesItOnce) {
  Start();
  const auto unused = std::make_shared<Recorder>("Error", 12);
  const auto once = std::make_shared<Recorder>("Result", 12);
  (*main_)->InstallHandler(std::make_shared<Recorder>("Result", 12));
  (*main_)->InstallHandler(once);
  (*main_)->InstallHandler(unused);
  Message script = MakeScript(kOwn, "run", "Result");
  script.serial_number = 12;
  EXPECT_TRUE(Send(script, {.wait_seconds = 10}));
  EXPECT_TRUE(Send(script));
  EXPECT_THAT(Settle(), testing::Contains("result:done").Times(1));
  EXPECT_THAT(once->seen, ElementsAre("result:done"));
  EXPECT_EQ(unused.use_count(), 1);  // went with "Processed"
}

TEST_F(Endpoints, OneWhoWaitsNeedsNoHandlerOfItsOwn) {
  Start();
  const StEndpoint other("trimwellvd-01#other", other_);
  for (const auto& [type, answers, last] :
       {std::tuple(kScriptType, "Result", "result:done"), std::tuple("Debug", "Received Result", "result:done"),
        std::tuple("Debug", "Received", "received:run"),
        std::tuple("Debug", "Error", "received:run")}) {  // which doesn't come, nor does anything else
    Message question = MakeScript("trimwellvd-01#other", "run", answers);
    question.type = type;
    EXPECT_TRUE(Send(question, {.wait_seconds = 2}));
    ASSERT_FALSE(recorder_->seen.empty());
    EXPECT_EQ(recorder_->seen.back(), last);
  }
  const InterAppStream silent(kPeer);
  EXPECT_FALSE(Send(MakeScript(kPeer, "run", "Result"), {.wait_seconds = 1}));
}

TEST_F(Endpoints, AnswersAndTimeoutsBelongToTheEndpointThatTheSenderNames) {
  Start();
  const StEndpoint other("trimwellvd-01#other", other_);
  Message script = MakeScript(kOwn, "run", "Received Result Timeout");
  script.sender = "trimwellvd-01#Other";
  script.timeout = 30;
  EXPECT_TRUE(Send(script, {.wait_seconds = 10}));
  StopClockAt(kNoon + 60);
  EXPECT_THAT(Settle(), ElementsAre("request:run"));
  EXPECT_THAT(other_->seen, ElementsAre("received:run", "result:done"));
}

// Another program may use the same numbers.
TEST_F(Endpoints, AnAnswerDoesNotEndTheWaitForAnotherMessageWithItsNumber) {
  Start();
  (*main_)->InstallHandler(std::make_shared<Recorder>("Result", 2));
  InterAppStream other("other");
  Message question = MakeScript(kOwn, "run", "Result");
  question.sender = "other";
  question.serial_number = 2;
  std::string text;
  EXPECT_TRUE(question.WriteMessage(text) && other.Send(kOwn, text));
  AwaitMessages(1);
  ASSERT_TRUE(Eventually([&] { return other.Read(); }));
  const Message answer = ParseMessages(other.TakeBuffer()).at(0);
  EXPECT_EQ(answer.type + '|' + answer.response_request, "Result|");
}

TEST_F(Endpoints, WhatCanNotBeSentComesBackAsAnError) {
  Start();
  EXPECT_FALSE(Send(MakeScript(std::string(256, 'x'), "run", "Error")));
  EXPECT_FALSE(Send(MakeScript(kPeer, "run", "Error")));
  EXPECT_FALSE(Send(MakeScript(kPeer, "run", "Error"), {.may_launch = true}));
  EXPECT_FALSE(Send(MakeScript(kPeer, "unasked")));
  EXPECT_THAT(Settle(), ElementsAre("error 59:ERROR: INVALID SPECIFIER", "error 59:ERROR: LAUNCHING IS SUPPRESSED",
                                    "error 59:ERROR: TARGET COULD NOT BE LAUNCHED"));
}

// Somebody sets the clock ahead and back meanwhile.
TEST_F(Endpoints, ASilentTargetIsNoticedASecondAfterTheTimeout) {
  Start();
  const InterAppStream silent(kPeer);
  Message script = MakeScript(kPeer, "run", "Timeout");
  script.timeout = 30;
  EXPECT_TRUE(Send(script));
  SetMessageClock([] { return (kNoon + 3600) * 1'000'000'000; }, [] { return (kNoon + 30) * 1'000'000'000; });
  EXPECT_THAT(Settle(), IsEmpty());
  SetMessageClock([] { return (kNoon - 3600) * 1'000'000'000; }, [] { return (kNoon + 31) * 1'000'000'000; });
  EXPECT_THAT(AwaitMessages(1), ElementsAre("timeout:"));
}

TEST_F(Endpoints, AnAnsweredMessageNeverTimesOut) {
  Start();
  const StEndpoint other("trimwellvd-01#other", other_);
  Message script = MakeScript("trimwellvd-01#other", "run", "Result Timeout");
  script.timeout = 30;
  EXPECT_TRUE(Send(script));
  EXPECT_THAT(Settle(), ElementsAre("result:done", "Processed:"));
  StopClockAt(kNoon + 60);
  EXPECT_THAT(Settle(), ElementsAre("result:done", "Processed:"));
}

TEST_F(Endpoints, AnAnswerInTimeCountsHoweverLateTheProgramLooksAtIt) {
  Start();
  const InterAppStream other(kPeer);
  Message script = MakeScript(kPeer, "run", "Result Timeout");
  script.timeout = 30;
  EXPECT_TRUE((*main_)->Send(script));
  for (const char* type : {"Result", "Processed"}) {
    Message answer = script;
    std::swap(answer.target, answer.sender);
    answer.type = type;
    answer.timeout = 0;
    std::string text;
    EXPECT_TRUE(answer.WriteMessage(text) && other.Send(kOwn, text));
  }
  StopClockAt(kNoon + 3600);
  EXPECT_THAT(Settle(), ElementsAre("result:run", "Processed:run"));
}

TEST_F(Endpoints, WhatABusyTargetCanNotTakeYetWaitsInOrder) {
  Start();
  InterAppStream busy(kPeer);
  const InterAppStream companion("pocketlab-1.0#@qv2>main");
  int count = 0;
  while (Send(MakeScript(kPeer, std::to_string(count++), "Error"))) continue;
  Send(MakeScript(kPeer, std::to_string(count++), "Error"));
  for (int number = 0; number < count; ++number) {
    ASSERT_TRUE(busy.Read());
    EXPECT_EQ(ParseMessages(busy.TakeBuffer()).at(0).body, std::to_string(number));
    Pump();
  }
  EXPECT_THAT(recorder_->seen, IsEmpty());
  EXPECT_FALSE((*main_)->HasPendingOutput());
}

TEST_F(Endpoints, AQueuedMessageIsTriedForTenMinutesThoughItsTimeOutIsToldInTime) {
  Start();
  const InterAppStream starting("pocketlab-1.0#thread");  // runs, but takes nothing yet
  Message script = MakeScript(kPeer, "run", "Timeout");
  script.timeout = 30;
  EXPECT_FALSE(Send(script, {.may_launch = true}));
  StopClockAt(kNoon + 32);
  EXPECT_THAT(AwaitMessages(1), ElementsAre("timeout:"));
  for (const int64_t seconds : {300, 599}) {
    StopClockAt(kNoon + seconds);
    Pump();
    EXPECT_TRUE((*main_)->HasPendingOutput());
  }
  StopClockAt(kNoon + 600);
  EXPECT_TRUE(PumpUntil([&] { return !(*main_)->HasPendingOutput(); }));
  EXPECT_THAT(Settle(), ElementsAre("timeout:"));  // not twice
}

TEST_F(Endpoints, AMessageThatIsGivenUpBeforeItsTimeOutIsReportedAtOnce) {
  Start();
  const InterAppStream starting("pocketlab-1.0#thread");
  Message script = MakeScript(kPeer, "run", "Timeout");
  script.timeout = 3600;
  EXPECT_FALSE(Send(script, {.may_launch = true}));
  StopClockAt(kNoon + 600);
  EXPECT_THAT(AwaitMessages(1), ElementsAre("timeout:"));
  StopClockAt(kNoon + 3601);
  EXPECT_THAT(Settle(), ElementsAre("timeout:"));  // not twice
}

TEST_F(Endpoints, MessagesExpireWhileAnotherThreadSendsThem) {
  Start();
  MessageQueue queue("");
  std::atomic<bool> is_over = false;
  std::thread sender([&] {
    while (!is_over) queue.SendAll([](const Message&) { return false; });
  });
  for (int count = 0; count < 500; ++count) {
    Message script = MakeScript(kPeer, "run", "Timeout");
    script.sender = "remote";
    script.created = 1;  // long ago
    script.timeout = 1;
    queue.Add(script);
    std::this_thread::yield();
    queue.Next();
    queue.Close();
  }
  is_over = true;
  sender.join();
  EXPECT_TRUE(queue.IsEmpty());
}

TEST_F(Endpoints, WhatHasExpiredIsNotSentAnyMore) {
  MessageQueue queue;
  for (const char* target : {"a", "b"}) {
    Message script = MakeScript(target, "run");
    script.sender = "remote";
    queue.Add(script);
  }
  int tries = 0;
  queue.SendAll([&](const Message&) {
    queue.Close();
    ++tries;
    return false;
  });
  EXPECT_EQ(tries, 1);
}

TEST_F(Endpoints, AnEndpointThatEndsTellsThoseWhoWait) {
  Start();
  InterAppStream remote("remote");
  {
    const StEndpoint other("other", other_);
    Send(MakeScript("other", "run", "Timeout"));
    Message script = MakeScript("other", "run", "Timeout");
    script.sender = "remote";
    std::string text;
    EXPECT_TRUE(script.WriteMessage(text) && remote.Send("other", text));
  }
  EXPECT_THAT(Settle(), ElementsAre("timeout:"));
  ASSERT_TRUE(remote.Read());
  EXPECT_EQ(ParseMessages(remote.TakeBuffer()).at(0).type, "Timeout");
}

TEST_F(Endpoints, WhatWaitedForItsTargetLeavesAtTheEndIfItCan) {
  Start();
  const InterAppStream starting("pocketlab-1.0#thread");
  EXPECT_FALSE(Send(MakeScript(kPeer, "run"), {.may_launch = true}));
  InterAppStream started(kPeer);
  main_.reset();
  EXPECT_TRUE(started.Read());
}

TEST_F(Endpoints, CompanionsServeOlderPrograms) {
  Start();
  std::optional<StEndpoint> other(std::in_place, "trimwellvd-01#other", other_);
  EXPECT_EQ(GetGlobalContext()->GetEndpointCount(), 5u);
  InterAppStream older("older", InterAppStream::Prefix::kLegacy);
  const auto send = [&](Message message) {
    std::string text;
    message.sender = "older";
    return message.WriteMessage(text) && older.Send(message.target, text);
  };
  EXPECT_TRUE(send(MakeScript(kOwn, "main")) && send(MakeScript("trimwellvd-01#other", "other")));
  EXPECT_TRUE(send(MakePing("", "trimwellvd-01#thread", {})));
  EXPECT_THAT(Settle(), ElementsAre("request:main"));
  EXPECT_THAT(other_->seen, ElementsAre("request:other"));
  ASSERT_TRUE(older.Read());
  EXPECT_EQ(GetPingAnswer(ParseMessages(older.TakeBuffer()).at(0)), "ECHO_RESPONSE");

  other.reset();
  EXPECT_TRUE(send(MakeScript("trimwellvd-01#other", "too late")));
  Settle();
  EXPECT_EQ(other_->seen.size(), 1u);
}

TEST_F(Endpoints, NothingOutlivesTerminateAndEverythingStartsAgain) {
  const auto count = [](const char* what) { return ListFolder(Path("/proc/self") / what).size(); };
  std::thread([] {}).join();  // a sanitiser starts one of its own with the first
  std::this_thread::yield();
  const size_t files = count("fd");
  const size_t threads = count("task");
  for (int round = 0; round < 2; ++round) {
    Start();
    EXPECT_FALSE(Initialize("other"));
    EXPECT_TRUE(Send(MakeScript(kOwn, "waits", "Timeout")));
    const auto start = std::chrono::steady_clock::now();
    EXPECT_TRUE(Terminate());  // the endpoint is still there
    EXPECT_LT(std::chrono::steady_clock::now() - start, std::chrono::seconds(1));
    EXPECT_EQ(count("fd"), files);
    EXPECT_TRUE(Eventually([&] { return count("task") <= threads; }));
    EXPECT_FALSE(IsRunning(kOwn) || Terminate());
  }
  EXPECT_FALSE(Initialize("", Setup::kSynchronous));
  EXPECT_TRUE(Initialize(kOwn) && Terminate());
}

TEST_F(Endpoints, AMainEndpointInitialisesAndAnotherContextTakesOver) {
  main_.emplace(kOwn, recorder_, Hubline::Role::kMain);
  EXPECT_THAT(GetDiagnostics(), HasSubstr(";(main, init() hasn't been called);"));
  const auto newer = std::make_shared<HublineContext>(Specifier("newer"));
  const uint32_t serial = GetGlobalContext()->NextSerialNumber();
  SetGlobalContext(newer);
  EXPECT_GT(newer->NextSerialNumber(), serial);
  EXPECT_TRUE(newer->ContainsEndpoint(**main_) && Send(MakeScript(kOwn, "run")));
  EXPECT_THAT(Settle(), ElementsAre("request:run"));
}

TEST_F(Endpoints, AnEndpointIsServedByTheContextThatItMovesTo) {
  Start();
  const auto apart = std::make_shared<HublineContext>(Specifier("apart"));
  const StEndpoint guest("guest-1", recorder_);
  guest->SetContext(apart);
  EXPECT_TRUE(Send(MakeScript("guest-1", "run")));
  EXPECT_TRUE(Eventually([&] { return guest->HasPendingInput(); }));
  EXPECT_FALSE(Pump());
  EXPECT_TRUE(Pump(kPumpBoth, apart));
  EXPECT_THAT(recorder_->seen, ElementsAre("request:run"));
  apart->Close();
}

TEST_F(Endpoints, PingsAreAnsweredFromTheTable) {
  Put(products_ / "absent-1", "Path=/a");
  Put(products_ / "older-1", "Path=/o");
  Put(products_ / "silent-1", "Path=/s");
  Put(products_ / kOwn, "Path=/t");
  Start();
  const InterAppStream silent("silent-1#thread");
  const InterAppStream older("older-1#thread", InterAppStream::Prefix::kLegacy);
  const ContextRef context = GetGlobalContext();
  PingTable& table = context->GetThread().GetTable();
  table.SetValue("LAUNCHPARAMS:asker-1", "-a");
  table.SetHandler("OPEN", std::make_shared<ThreadMsgHandler>(*context, "OPEN"));
  InterAppStream replies("asker_2-1#ping");
  const struct {
    std::string target;
    PingRequest request;
    std::string answer;
  } cases[] = {
      {kOwn, {"", 10}, "ECHO_RESPONSE"},
      {kOwn, {"MAIN", 10}, "MAIN"},
      {kOwn, {"LAUNCHPARAMS:asker-1", 10}, "-a"},
      {kOwn, {"LAUNCHED", 10}, "LAUNCHED"},
      {kOwn, {"LAUNCHPARAMS:asker-1", 10}, "UNDEFINED"},
      {kOwn, {"OPEN", 10, false, "file"}, "OPEN"},
      {"absent-1", {"", 10}, "ISNOTRUNNING"},
      {"unknown-1", {"", 10}, "ISNOTINSTALLED"},
      {"", {"", 10}, "INVALIDSPEC"},
      {"silent-1", {"", 0}, "NOERROR"},
      {"older-1", {"", 0}, "NOERROR"},
      {"silent-1", {"", 1}, "Timeout"},
  };
  for (const auto& row : cases) EXPECT_EQ(Ping(replies, row.target, row.request).answer, row.answer);
  EXPECT_THAT(Settle(), ElementsAre("OPEN:file"));
  EXPECT_EQ(Ping(replies, "allRunningApps", {}).count, 3u);
  EXPECT_EQ(Specifier(kOwn).GetStatus(), "IDLE");
}

TEST_F(Endpoints, ThePumpThreadTellsWhenTheProgramIsIdle) {
  struct : MsgHandler {
    int32_t Handle(MessageKind kind, Message&, std::string&) override {
      turns += kind == MessageKind::kIdle;
      return 0;
    }
    std::atomic<int> turns = 0;
  } idle;
  Start();
  PingTable& table = GetGlobalContext()->GetThread().GetTable();
  table.SetHandler("Idle", HandlerRef(HandlerRef(), &idle));
  EXPECT_TRUE(Eventually([&] { return idle.turns > 1; }));
  Terminate();
}

TEST_F(Endpoints, TheTableKnowsWhenTheProgramIsBusyAndWhenEntriesEnd) {
  PingTable table;
  for (const int64_t seconds : {0, 1, 60}) {  // the long pause doesn't count
    StopClockAt(kNoon + seconds);
    table.SetValue(kStatusKey, "PUMPING");
    table.SetValue(kStatusKey, "IDLE");
  }
  table.SetValue("brief", "1");
  table.SetExpiry("brief", 11);
  for (const auto& [seconds, values] : {std::pair(70, "IDLE1"), std::pair(71, "BUSY")}) {
    StopClockAt(kNoon + seconds);
    table.PurgeExpired();
    EXPECT_EQ(table.GetValue(kStatusKey) + table.GetValue("brief"), values);
  }
}

TEST_F(Endpoints, TheLogGoesToTheMainEndpoint) {
  Start();
  GetGlobalContext()->SetLogging(true);
  LogLine("hello");
  Message script = MakeScript(kPeer, "secret");
  script.serial_number = 5;
  script.SetHeader("A", "b");
  Send(script);
  EXPECT_THAT(Settle(),
              ElementsAre("log:HL LOG ------------------\nhello",
                          "log:HL ERROR: LAUNCHING IS SUPPRESSED------------------\nTarget: pocketlab-1.0\n"
                          "Sender: trimwellvd-01\nType: Corvid\nNow: " +
                              std::to_string(kNoon) +
                              "\nSerial-Number:5\nVersion:2.03\nContent-Length: 6\nCustom Headers:\n   A: b\n\n"
                              "<<BODY OMITTED>>\n"));
}

TEST_F(Endpoints, DiagnosticsShowWhatWaits) {
  Put(products_ / kOwn, "Path=/t");
  Put(products_ / "groups", "Group000=/orvane/hubline/groups/qv/3/trimwellvd-01");
  Start();
  Message script = MakeScript(kOwn, "one\ntwo", "Result");
  script.serial_number = 5;
  Send(script);
  std::string tree;
  (*main_)->AppendEndpointDiagnostics(DiagnosticsNode(tree, ""));
  const std::string now = FormatTime(kNoon);
  std::string expected = "/trimwellvd-01;1;trimwellvd-01;(main);\n";
  for (const std::string& line :
       Texts{";1;msg[" + now + "];00000005;", "/version;0;@HL>Version;2.03;", "/target;0;Target;trimwellvd-01;",
             "/sender;0;Sender;trimwellvd-01;", "/senderid;0;Sender-ID;" + GetLocalHostName() + ';',
             "/timeout;0;Timeout;" + FormatTime(kNoon + 600) + ';', "/type;0;Type;Corvid;",
             "/request;0;Response-Request;Result Processed", "/headers;Headers;(no headers);",
             "/timestamp;0;Timestamp;" + now + ';', "/serialnumber;0;Serial-Number;5;",
             "/received;0;Received;undefined;", "/result;0;Result;undefined;", "/error;0;Error;undefined;",
             "/body;1;Body;7 bytes;", "/body/text;0;Text;one"})
    expected += "/trimwellvd-01/in/msg5" + line + '\n';
  EXPECT_EQ(tree,
            expected +
                "/trimwellvd-01/in;1;Incoming;1;\n/trimwellvd-01/out;1;Outgoing;0;\n"
                "/trimwellvd-01/handler;1;Handler;1;\n/trimwellvd-01/handler/Corvid;0;Corvid;for all messages;\n");

  const std::string report = GetDiagnostics(DiagnosticsForm::kReadable);
  for (const char* part : {"Hubline Diagnostics\n----------------------\n\n\tInfo: \n\t\tName = trimwellvd-01\n",
                           "\n\n\tInstances: 3\n", "\n\t\tRunning: 1\n", "\t\t\t\tStatus = IDLE\n", "\t\t\tqv3: \n"})
    EXPECT_THAT(report, HasSubstr(part));
  EXPECT_THAT(GetDiagnosticsSections(*GetGlobalContext(), "log"),
              testing::AllOf(testing::StartsWith("/log;1;Log;;\n"), Not(HasSubstr("msg5"))));
}

}  // namespace
}  // namespace Tanager
