/*
 * Checks how specifiers and messages turn into text and back, without a second program. Messages
 * are written by one helper and parsed by another, so that a test can compare the text itself,
 * alter it, or follow a message through both directions. The digest line put before the text
 * decides whether a message that is read counts as trusted. The tests with the fixture have an
 * identifier of their own to sign with.
 */
#include "messaging/identity.h"
#include "messaging/process_state.h"
#include "messaging/specifier.h"
#include "tests/messaging/messaging_fixture.h"

namespace Tanager {
namespace {

using MessageText = MessagingTest;

Message MakeAddressed(std::string body) {
  // The sender has to be set, as WriteMessage refuses a message without one.
  Message message = MakeScript("b", std::move(body));
  message.sender = "a";
  return message;
}

std::string Write(const Message& message) {
  std::string text;
  EXPECT_TRUE(message.WriteMessage(text));
  return text;
}

// With no message in the text at() throws, which fails the test.
Message Read(std::string_view text) { return std::move(ParseMessages(text).at(0)); }

TEST(Specifiers, AreTakenApart) {
  // Text is lowered to small letters. After a dash, 10.0 is taken as a version but x1 as a locale.
  // 255 characters are still a name; with 256 every part stays empty.
  const std::pair<std::string, std::string> cases[] = {
      {"Vandel-10.0-EN_US#Main", "vandel||10.0|en_us|main"},
      {"vandel_2-10.0-en_us", "vandel|2|10.0|en_us|"},
      {"vandel-en_us", "vandel|||en_us|"},
      {"vandel-x1", "vandel|||x1|"},
      {"pocketlab#a-1_2", "pocketlab||||a-1_2"},
      {std::string(255, 'a'), std::string(255, 'a') + "||||"},
      {std::string(256, 'a'), "||||"},
  };
  for (const auto& [text, expected] : cases) {
    const SpecifierParts parts = Specifier(text).GetParts();
    EXPECT_EQ(parts.name + '|' + parts.instance + '|' + parts.version + '|' + parts.locale + '|' + parts.endpoint,
              expected);
  }
  EXPECT_EQ(Specifier("vandel_2-10.0").SetInstance("").GetText(), "vandel-10.0");
  EXPECT_EQ(Specifier("vandel_2-10.0").SetEndpoint("ping").GetText(), "vandel_2-10.0#ping");
  // The key drops the instance and replaces the endpoint, so a_2-1#x and a-1 would share one.
  EXPECT_EQ(GetLaunchParamsKey("vandel_2-10.0-en_us#a"), "vandel-10.0-en_us#launchparams");
}

TEST(Specifiers, TheFirstOptionOfTheCommandLineNamesTheProcess) {
  // The first usable option wins: -specifier replaces a-1 by b-2, and the later -instance 3 is
  // ignored. In the second line -specifier has no value, and the instance makes a_3-1.
  EXPECT_EQ(ApplyLaunchParameters(Specifier("a-1"), "-nostartupscreen -specifier='B-2' -instance 3").GetText(), "b-2");
  EXPECT_EQ(ApplyLaunchParameters(Specifier("a-1"), "-instance 3 -specifier").GetText(), "a_3-1");
}

TEST_F(MessageText, IsWrittenLineByLine) {
  // The stopped clock makes the timestamp known. Its seconds don't fit into 32 bits, which the
  // reading below checks too.
  StopClockAt(5'000'000'000);
  Message message = MakeAddressed("x\n");
  message.timeout = 30;
  message.response_request = "Result";
  message.serial_number = 7;
  message.result = 4;
  message.SetHeader("Old", "1");
  // This name is also a field of the message, so it is written with the prefix @HDR>, and its
  // value ends at the line break. Otherwise the rest would pass for a Target line.
  message.SetHeader("Type", "cut\nTarget:c");
  message.SetHeader("Old", "2");
  message.SetHeader("Target:c\nX", "refused");
  const std::string text = "Version:2.03\n@HL>Version:2.03\nTarget:b\nSender:a\nSender-ID:" + GetLocalHostName() +
                           "\nTimeout:30\nType:Corvid\nResponse-Request:Result\n@HDR>Type:cut\nOld:2\n"
                           "Timestamp: 5000000000\nSerial-Number:7\nResult:4\nContent-Length:2\n\nx\n";
  // The digest covers all that follows its own line.
  EXPECT_EQ(Write(message), "@HL>Digest:" + MessageDigest(text) + '\n' + text);
  EXPECT_EQ(Read(text).created, 5'000'000'000);

  std::string untouched;
  EXPECT_FALSE(MakeScript("b", "no sender").WriteMessage(untouched));
}

TEST_F(MessageText, IsReadBack) {
  // The length of 10 keeps the zero character. With an empty line inside the body and a second
  // message behind it, only Content-Length can tell where the body ends.
  Message first = MakeAddressed(std::string("one\n\n\0two\n", 10));
  first.SetHeader("Type", "Mine");
  Message second = first;
  second.version = "2.0";  // knows no prefix
  first.SetHeader("Version", "3");
  const std::vector<Message> read = ParseMessages(Write(first) + Write(second));
  ASSERT_EQ(read.size(), 2u);
  EXPECT_EQ(read[0].body, first.body);
  EXPECT_EQ(read[0].version + read[0].type + read[0].GetHeader("Type"), "2.03CorvidMine");
  EXPECT_EQ(read[0].GetHeader("Version"), "3");
  // Without prefixes the two types can't be kept apart: type and header together hold a single
  // "Mine".
  EXPECT_EQ(read[1].version + read[1].type + read[1].GetHeader("Type"), "2.0Mine");
  EXPECT_TRUE(read[0].IsTrusted() && read[1].IsTrusted());
  EXPECT_EQ(Read("Version:1.0\n").version, "@HL>1.0");
  // A number too large stops at the highest 32-bit value, and the x behind it is ignored.
  EXPECT_EQ(Read("Serial-Number:99999999999x\n").serial_number, 4294967295u);
}

TEST_F(MessageText, AnAnswerNumberBecomesTypeAndSerialNumber) {
  // The script type Corvid gives way to the bare "Received", another type is appended to it, and
  // debug keeps both its type and its serial number 1.
  const std::pair<std::string, std::string> cases[] = {
      {"Corvid", "Received 12"}, {"Mine", "ReceivedMine 12"}, {"debug", "debug 1"}};
  for (const auto& [type, expected] : cases) {
    const Message message = Read("Type:" + type + "\nSerial-Number:1\nReceived: 12\n");
    EXPECT_EQ(message.type + ' ' + std::to_string(message.serial_number), expected);
  }
}

TEST_F(MessageText, WhatWasTamperedWithIsNotTrusted) {
  const std::string text = Write(MakeAddressed("body"));
  // Only the last letter changes, so the length still fits and the digest alone gives it away.
  EXPECT_EQ(Read(text.substr(0, text.size() - 1) + 'Y').GetDigest(), "REJECTED");
  // A header before the digest line isn't covered by the digest, so it spoils the message.
  EXPECT_EQ(Read("Response-Request:Result\n" + text).GetDigest(), "REJECTED");
  const std::string unsigned_text = text.substr(text.find('\n') + 1);
  EXPECT_EQ(Read(unsigned_text).GetDigest(), "NODIGEST");
  EXPECT_FALSE(Read(unsigned_text).IsTrusted());

  SetMessageGlobals({.authentication = false});
  EXPECT_TRUE(Read(unsigned_text).IsTrusted());
  // The body holds what is there. Even with authentication off, a message shorter than it claims
  // isn't trusted.
  const Message cut = Read("Content-Length:4000000000\n\nshort");
  EXPECT_EQ(cut.body, "short");
  EXPECT_FALSE(cut.IsTrusted());
}

}  // namespace
}  // namespace Tanager
