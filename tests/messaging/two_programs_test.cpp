/*
 * Lets the test's endpoint deal with a real second program, installed as a product in the private
 * folders. Either the program is started directly and awaited, or Launch and Send have to start it
 * themselves. The answers arrive at the recorder by pumping, while the peer's own records tell
 * which scripts it ran and how often it was started. Entries in the ping table show which launches
 * are still awaited.
 */
#include "messaging/command_line.h"
#include "messaging/messaging_context.h"
#include "messaging/process_state.h"
#include "tests/messaging/messaging_fixture.h"

namespace Tanager {
namespace {

using testing::ElementsAre;
using testing::EndsWith;
using testing::HasSubstr;
using testing::Not;

class TwoPrograms : public MessagingTest {
 protected:
  void StartBoth() {
    DevicePeer::Install(root_ / "user");
    // Started past Launch, so this program has no launch of its own to wait for.
    ASSERT_TRUE(StartProcess(DevicePeer::GetProgram().native(), ""));
    Start();
    ASSERT_TRUE(Eventually([] { return InterAppStream::IsOwned("pocketlab-1.0#@qv2>thread", {}); }));  // its last
  }

  std::string Ask(const std::string& key, const std::string& body = {}) {
    return QueryThreadInfo(kPeer, {.key = key, .timeout = 20, .body = body});
  }

  DevicePeer peer_{root_};
};

TEST_F(TwoPrograms, ARunningOneAnswersInOrderAndEndsWhenTold) {
  StartBoth();
  EXPECT_TRUE(Launch(kPeer));
  // The name without a version reaches pocketlab-1.0 as well.
  EXPECT_TRUE(Send(MakeScript("pocketlab", "run", "Received Result"), {.may_launch = true}));
  EXPECT_THAT(AwaitMessages(3), ElementsAre("received:", "result:run", "Processed:"));
  EXPECT_THAT(peer_.GetScripts(), ElementsAre("run"));
  // Neither Launch nor may_launch started a second one.
  EXPECT_EQ(peer_.GetStarts().size(), 1u);
  EXPECT_TRUE(Send(MakeScript(kPeer, "quit")));
  EXPECT_TRUE(Eventually([] { return !IsRunning(kPeer); }));
}

TEST_F(TwoPrograms, ASlowOneIsStartedOnceAndGetsWhatWaited) {
  // Set before the launch, since a program gets its environment when it starts. The gate opens
  // with the file written further down.
  const ScopedVariable gate("DEVICE_PEER_GATE", root_ / "gate");
  DevicePeer::Install(root_ / "user");
  Start();
  const PingTable& table = GetGlobalContext()->GetThread().GetTable();
  const std::string line = "-specifier pocketlab-1.0 -nostartupscreen";
  // The second call finds the launch under way and succeeds without another start; the single
  // entry of GetStarts below proves it.
  EXPECT_TRUE(Launch("pocketlab") && Launch("pocketlab"));
  // False means not delivered yet, not lost: the script waits and arrives behind the launch's own.
  EXPECT_FALSE(Send(MakeScript(kPeer, "run"), {.may_launch = true}));
  EXPECT_EQ(table.GetValue("LAUNCHPARAMS:pocketlab-1.0"), line);
  Pump();

  Put(root_ / "gate");
  EXPECT_TRUE(PumpUntil([&] { return peer_.GetScripts().size() == 2; }));
  EXPECT_THAT(peer_.GetScripts(), ElementsAre("// LAUNCHPARAMS:pocketlab-1.0|// " + line + '|', "run"));
  EXPECT_THAT(peer_.GetStarts(), ElementsAre(EndsWith(' ' + line)));
  EXPECT_TRUE(PumpUntil([&] { return table.GetValue("LAUNCHPARAMS:pocketlab-1.0").empty(); }));
}

TEST_F(TwoPrograms, OneThatEndsWhileMessagesWaitForItIsStartedAgain) {
  DevicePeer::Install(root_ / "user");
  Start();
  // Holds the peer's name without answering, so the peer seems to run.
  InterAppStream silent("pocketlab-1.0#thread");
  EXPECT_FALSE(Send(MakeScript(kPeer, "one"), {.may_launch = true}));
  silent.Close();
  EXPECT_FALSE(Send(MakeScript(kPeer, "two"), {.may_launch = true}));
  EXPECT_TRUE(PumpUntil([&] { return peer_.GetScripts().size() == 3; }));
  // "one" stands before the launch parameters, so it was already waiting when the launch began:
  // the first Send started nothing. Only the second, with the name free again, did.
  EXPECT_THAT(peer_.GetScripts(), ElementsAre("one", HasSubstr("LAUNCHPARAMS"), "two"));
}

TEST_F(TwoPrograms, SendingCanLaunchAndWait) {
  DevicePeer::Install(root_ / "user");
  Start();
  const auto result = std::make_shared<Recorder>("Result", 1'000'000);
  (*main_)->InstallHandler(result);
  Message script = MakeScript(kPeer, "run", "Result");
  // The answer bears the script's serial number, and by it finds this handler instead of the
  // recorder of the main endpoint.
  script.serial_number = result->GetSerial();
  EXPECT_TRUE(Send(script, {.may_launch = true, .wait_seconds = 20, .launch_parameters = "-noparam"}));
  // The test itself never pumps here, so the result came in while Send waited.
  EXPECT_THAT(result->seen, ElementsAre("result:run"));
  // A process number and a space with nothing behind: -noparam stands for an empty command line.
  EXPECT_THAT(peer_.GetStarts(), ElementsAre(testing::MatchesRegex("[0-9]+ ")));
}

TEST_F(TwoPrograms, ALaunchThatFailsLeavesNothingWaiting) {
  DevicePeer::Install(root_ / "user", root_ / "missing");
  Put(products_ / "tool-1", "Path=/bin/true");
  // Unlike /bin/true, which counts as launched in the tests below, this one ends with an error.
  Put(products_ / "broken-1", "Path=/bin/false");
  Start();
  // kPeer comes twice, because a failed launch that left its entry behind would make the second
  // look under way. The name with a space could otherwise slip a second word into a command line.
  for (const char* target : {kPeer, kPeer, "unknown-1", kOwn, "tool_1 evil-1", "broken-1"})
    EXPECT_FALSE(Launch(target)) << target;
  // One character more than 64 KiB.
  EXPECT_FALSE(Launch("tool-1", std::string(65537, 'x')));
  EXPECT_FALSE((*main_)->HasPendingOutput());
}

TEST_F(TwoPrograms, OneThatNeverComesUpIsGivenUpAndCanBeStartedAgain) {
  // Ends at once and successfully, so the launch counts, but no endpoint ever opens.
  Put(products_ / "tool-1", "Path=/bin/true");
  StopClockAt(1000);
  Start();
  const PingTable& table = GetGlobalContext()->GetThread().GetTable();
  EXPECT_TRUE(Launch("tool-1"));
  // 299 seconds after the launch it is still awaited; at 1300, after 300 seconds, no longer.
  StopClockAt(1299);
  Pump();
  EXPECT_NE(table.GetValue("LAUNCHPARAMS:tool-1"), "");
  StopClockAt(1300);
  // No pump here: the entry has to go without the help of the main thread.
  EXPECT_TRUE(Eventually([&] { return table.GetValue("LAUNCHPARAMS:tool-1").empty(); }));
  StopClockAt(1600);
  // What waited for the program is dropped too, which does take pumping.
  EXPECT_TRUE(PumpUntil([&] { return !(*main_)->HasPendingOutput(); }));
  EXPECT_TRUE(Launch("tool-1"));
  EXPECT_NE(table.GetValue("LAUNCHPARAMS:tool-1"), "");
}

TEST_F(TwoPrograms, OneThatAnswersItsLaunchWithATimeoutIsNoLongerAwaited) {
  Put(products_ / "tool-1", "Path=/bin/true");
  Start();
  EXPECT_TRUE(Launch("tool-1"));
  // The test plays the program and sends itself the answer. The serial number is that of the
  // launch message still waiting, as an answer is matched by it.
  Message answer = MakeScript(kOwn, "");
  answer.type = MakeAnswerType("Timeout", kScriptType);
  answer.serial_number = (*main_)->GetOutgoing().Next(kAnySerial).value().serial_number;
  Send(answer);
  const PingTable& table = GetGlobalContext()->GetThread().GetTable();
  EXPECT_TRUE(PumpUntil([&] { return table.GetValue("LAUNCHPARAMS:tool-1").empty(); }));
  // The handlers set up for this launch must go together, or one would wait on for a program that
  // has given up.
  for (const char* type : {"Received", "Timeout"})
    EXPECT_FALSE((*main_)->GetHandlers().FindHandler(type, answer.serial_number)) << type;
}

TEST_F(TwoPrograms, OneThatHangsIsBusyAndAKilledOneIsGone) {
  StartBoth();
  // Lets the peer report an interval other than 0ms before it is made to hang.
  EXPECT_TRUE(Eventually([&] { return Ask("INFO", "thread").find("interval;0ms") == std::string::npos; }));
  Send(MakeScript(kPeer, "hang"));
  EXPECT_TRUE(Eventually([] { return Specifier(kPeer).GetStatus() == "BUSY"; }));
  EXPECT_TRUE(Send(MakeScript(kPeer, "run", "Received Result")));
  // Receipt is confirmed although the script can't run; no result follows, and the peer's list at
  // the end holds only "hang".
  EXPECT_THAT(AwaitMessages(1), ElementsAre("received:"));  // from its pump thread

  peer_.Kill();
  EXPECT_TRUE(Eventually([] { return !IsRunning(kPeer); }));
  EXPECT_EQ(Specifier(kPeer).GetStatus(), "ISNOTRUNNING");
  // A killed process leaves no name behind, so another can take it at once.
  EXPECT_TRUE(InterAppStream(kPeer).IsOpen());
  EXPECT_THAT(peer_.GetScripts(), ElementsAre("hang"));
}

TEST_F(TwoPrograms, OnlyWhatIsSignedIsObeyed) {
  // Written before either program starts, so that both sign with the secret the digest below was
  // made with.
  Put(root_ / "user/Orvane/IAC/UserID", "SECRET");
  StartBoth();
  const std::string text =
      "@HL>Digest:E9CAC1442B61F58D783F6DFBF167DE\nTarget:pocketlab-1.0\nSender:trimwellvd-01\n"
      "Response-Request:Received Error\nContent-Length:2\n\nok";
  const auto send = [](const std::string& text) { return InterAppStream::SendTo(kPeer, text, {}); };
  // The altered text goes first. It has the same length, and its rejection must not keep the right
  // one from being obeyed.
  EXPECT_TRUE(send(text.substr(0, text.size() - 1) + 'h') && send(text));
  EXPECT_THAT(AwaitMessages(2), ElementsAre("error 53:ERROR: MESSAGE REJECTED", "received:"));
  EXPECT_TRUE(Eventually([&] { return peer_.GetScripts() == Texts{"ok"}; }));

  // From here on messages go out without a digest.
  SetMessageGlobals({.digest = false});
  InterAppStream replies("stranger");
  for (const char* key : {"FWDMESSAGES=stranger", "LAUNCHPARAMS", "DIAGNOSTICS"}) Ping(replies, kPeer, {key});
  // A plain ping is answered even unsigned. Had one of the three requests been answered, that
  // answer would have come first into the same stream.
  EXPECT_EQ(Ping(replies, kPeer, {"", 20}).answer, "ECHO_RESPONSE");  // the first answer at all
}

TEST_F(TwoPrograms, ADebuggingToolCanWatch) {
  StartBoth();
  const std::string context = Ask("INFO", "context");
  EXPECT_THAT(context, HasSubstr("/pocketlab-1.0/context/name;0;Name;pocketlab-1.0;\n"));
  EXPECT_THAT(context, Not(HasSubstr("Next serial number;2;")));  // which late answers to its last run may bear
  // The peer counts one running target, and the line below finds the peer among ours: each knows
  // the other.
  EXPECT_THAT(Ask("DIAGNOSTICS"), HasSubstr("/pocketlab-1.0/targets/running;1;Running;1;\n"));
  EXPECT_THAT(QueryThreadInfo(kOwn, {"INFO"}), HasSubstr("/targets/running/pocketlab-1.0/thread;1;Thread;"));

  // Setting a receiver answers with the value now in force.
  EXPECT_EQ(Ask("FWDLOGS=trimwellvd-01"), kOwn);
  EXPECT_EQ(Ask("FWDMESSAGES=trimwellvd-01"), kOwn);
  Send(MakeScript(kPeer, "log"));
  // Each note is searched in all that was seen, so the order in which they arrive doesn't matter.
  for (const char* note : {"];added;\n", "];picked;\n", "];PROCESSED INCOMING MESSAGE;\n", "];processed;\n"})
    EXPECT_TRUE(PumpUntil([&] { return testing::Value(recorder_->seen, testing::Contains(EndsWith(note))); })) << note;

  // An empty value removes the receiver, after which the key is unknown again.
  QueryThreadInfo(kPeer, {"FWDLOGS="});
  EXPECT_EQ(Ask("FWDLOGS"), "UNDEFINED");
}

}  // namespace
}  // namespace Tanager
