#pragma once

#include <cstdint>
#include <string>
#include <string_view>
#include <vector>

#include "messaging/message_clock.h"

namespace Tanager {

class DiagnosticsNode;

inline constexpr uint32_t kUndefined = 0xFFFFFFFF;
inline constexpr uint32_t kAnySerial = kUndefined;
inline constexpr char kScriptType[] = "Corvid";  // the ordinary message: its body is a script
inline constexpr char kMessageVersion[] = "2.03";

enum class MessageKind { kOther, kRequest, kReceived, kResult, kError, kTimeout, kLog, kIdle };

enum class DigestState {
  kSound,  // composed here, or read with the right signature
  kMissing,
  kRejected,
};

struct Header {
  std::string name;
  std::string value;
};

struct MessageFields {
  std::string target;
  std::string sender;
  std::string type = kScriptType;  // chooses the handler
  std::string response_request;    // the answers that the sender wants: "Received Result Error Timeout Processed"
  std::string body;
  std::string version = kMessageVersion;
  int64_t created = NowSeconds();
  int64_t timeout = 0;         // the seconds that it may wait; 0 is not set, and less is for ever
  uint32_t serial_number = 0;  // an answer has that of its question
  // How older programs mark an answer: with the serial number of the question.
  uint32_t received = kUndefined;
  uint32_t result = kUndefined;
  uint32_t error = kUndefined;
  DigestState digest_state = DigestState::kSound;
};

// What one program tells another. As a text it is a line with its signature, header lines, an empty line and the
// body. A message belongs to one thread at a time.
class Message : public MessageFields {
 public:
  Message();
  Message(const Message& other);  // has the custom headers in reverse order, and never an empty type
  Message(Message&&) = default;
  Message& operator=(Message&&) = default;

  // A value ends before its first line feed. A name that is empty or holds a line feed or colon is refused.
  void SetHeader(std::string_view name, std::string_view value);
  void SetHeaderNumber(std::string_view name, int64_t number) { SetHeader(name, std::to_string(number)); }
  void RemoveHeader(std::string_view name);
  std::string GetHeader(std::string_view name) const;                 // empty when there is none
  const std::vector<Header>& GetHeaders() const { return headers_; }  // newest first

  MessageKind GetKind() const;
  bool IsAnswer() const { return received != kUndefined || result != kUndefined || error != kUndefined; }
  bool IsBlankScript() const { return type == kScriptType && body.empty(); }
  bool Requests(std::string_view answer) const { return response_request.find(answer) != std::string::npos; }
  int64_t GetDeadline() const;

  // Both fail without a target or a sender.
  bool WriteMessage(std::string& out) const;         // appends, so that a text can hold several
  bool WriteMessageHeaders(std::string& out) const;  // replaces; without the signature

  // Reads the first message of a text and answers the rest. Any text is some message: IsTrusted tells whether to
  // believe it.
  std::string_view ParseMessage(std::string_view text);
  bool IsTrusted() const;
  std::string GetDigest() const;  // "NODIGEST", "REJECTED", or the signature that it would be sent with

  std::string Dump(std::string_view title, bool with_body) const;
  void AppendDiagnostics(const DiagnosticsNode& parent) const;
  void AppendDiagnosticsTitle(const DiagnosticsNode& parent, std::string_view value) const;

 private:
  std::vector<Header> headers_;
};

std::vector<Message> ParseMessages(std::string_view text);  // up to its end, or a zero byte between two of them

bool IsCustomType(std::string_view type);
bool IsReservedHeaderName(std::string_view name);
std::string MakeAnswerType(std::string_view answer, std::string_view question_type);

// The two switches of this process.
struct MessageGlobals {
  bool authentication = true;  // believe only what is signed
  bool digest = true;          // sign what is sent
};
void SetMessageGlobals(MessageGlobals globals);
bool IsAuthenticationOn();
bool IsDigestOn();

}  // namespace Tanager
