// A message as it travels: "name:value" lines, an empty line, and as many bytes as "Content-Length" says.
#include <charconv>
#include <limits>
#include <utility>

#include "messaging/identity.h"
#include "messaging/message.h"
#include "messaging/plain_text.h"
#include "platform/text/text_cutting.h"

namespace Tanager {
namespace {

constexpr std::string_view kDigestName = "@HL>Digest";
constexpr std::string_view kCustomPrefix = "@HDR>";  // keeps a custom header apart from a standard one of its name

bool KnowsCustomPrefix(std::string_view version) { return !version.empty() && version != "1.0" && version != "2.0"; }

void WriteLine(std::string& out, std::string_view name, std::string_view value) {
  out.append(name).append(":").append(TakeUpTo(value, '\n')).append("\n");
}

// White space, a sign, digits, anything. No digits are 0, and too many are the largest number.
template <class Number>
Number ReadNumber(std::string_view text) {
  platform::SkipAny(text, " \t\v\f\r");
  const bool is_negative = text.starts_with('-');
  if (is_negative || text.starts_with('+')) text.remove_prefix(1);
  Number number = 0;
  if (text.starts_with('-')) return number;
  if (std::from_chars(text.data(), text.data() + text.size(), number).ec == std::errc::result_out_of_range)
    return std::numeric_limits<Number>::max();
  return is_negative ? Number(0) - number : number;
}

class HeaderReader {
 public:
  explicit HeaderReader(Message& message) : message_(message) {}

  // Leaves `text` at the body. A line without a colon runs on into the next.
  void Read(std::string_view& text) {
    for (bool is_first = true; !text.empty() && text[0] != '\0' && text[0] != '\n'; is_first = false) {
      const std::string_view name = TakeUpTo(text, ':');
      const std::string_view value = TakeUpTo(text, '\n');
      if (name == kDigestName) {
        digest = value;
        signed_start = text.data();
        has_unsigned_lines = !is_first;
      } else if (!ReadVersion(name, value) && !ReadText(name, value) && !ReadNumeric(name, value)) {
        const bool is_prefixed = has_prefixes_ && name.starts_with(kCustomPrefix);
        message_.SetHeader(name.substr(is_prefixed ? kCustomPrefix.size() : 0), value);
      }
    }
    if (text.starts_with('\n')) text.remove_prefix(1);
  }

  uint32_t content_length = 0;
  std::string_view digest;
  const char* signed_start = nullptr;
  bool has_unsigned_lines = false;  // anybody could have put them in front of a signed message

 private:
  // Both lines are sent. Whoever sends only the first is marked by the prefix that stays.
  bool ReadVersion(std::string_view name, std::string_view value) {
    if (name != "Version" && name != "@HL>Version") return false;
    message_.version = std::string(name == "Version" ? "@HL>" : "").append(value);
    has_prefixes_ = has_prefixes_ && KnowsCustomPrefix(message_.version);
    return true;
  }

  bool ReadText(std::string_view name, std::string_view value) {
    std::string* const field = name == "Sender"             ? &message_.sender
                               : name == "Target"           ? &message_.target
                               : name == "Type"             ? &message_.type
                               : name == "Response-Request" ? &message_.response_request
                                                            : nullptr;
    if (field) *field = value;
    return field;
  }

  bool ReadNumeric(std::string_view name, std::string_view value) {
    const auto read = [&]<class Number>(std::string_view field_name, Number& field) {
      if (name == field_name) field = ReadNumber<Number>(value);
      return name == field_name;
    };
    return read("Timeout", message_.timeout) || read("Timestamp", message_.created) ||
           read("Content-Length", content_length) || read("Serial-Number", message_.serial_number) ||
           read("Received", message_.received) || read("Result", message_.result) || read("Error", message_.error);
  }

  Message& message_;
  bool has_prefixes_ = true;
};

// An answer of the older kind becomes one of ours.
void MoveAnswerNumberToType(Message& message, uint32_t& number, const std::string& answer) {
  if (number == kUndefined) return;
  message.serial_number = std::exchange(number, kUndefined);
  message.type = IsCustomType(message.type) ? answer + message.type : answer;
}

}  // namespace

bool Message::WriteMessageHeaders(std::string& out) const {
  out.clear();
  if (target.empty() || sender.empty()) return false;
  WriteLine(out, "Version", version);
  WriteLine(out, "@HL>Version", version);
  WriteLine(out, "Target", target);
  WriteLine(out, "Sender", sender);
  WriteLine(out, "Sender-ID", GetLocalHostName());
  if (timeout != 0) WriteLine(out, "Timeout", std::to_string(timeout));
  if (!type.empty()) WriteLine(out, "Type", type);
  if (!response_request.empty()) WriteLine(out, "Response-Request", response_request);
  for (const Header& header : headers_) {
    if (KnowsCustomPrefix(version) && IsReservedHeaderName(header.name)) out += kCustomPrefix;
    WriteLine(out, header.name, header.value);
  }
  WriteLine(out, "Timestamp", ' ' + std::to_string(NowSeconds()));
  WriteLine(out, "Serial-Number", std::to_string(serial_number));
  if (received != kUndefined) WriteLine(out, "Received", std::to_string(received));
  if (result != kUndefined) WriteLine(out, "Result", std::to_string(result));
  if (error != kUndefined) WriteLine(out, "Error", std::to_string(error));
  WriteLine(out, "Content-Length", std::to_string(body.size()));
  out.append("\n").append(body);
  return true;
}

bool Message::WriteMessage(std::string& out) const {
  std::string text;
  if (!WriteMessageHeaders(text)) return false;
  if (IsDigestOn()) WriteLine(out, kDigestName, MessageDigest(text));
  out += text;
  return true;
}

std::string_view Message::ParseMessage(std::string_view text) {
  if (!target.empty()) {
    *this = Message();
    headers_.clear();
    type.clear();
  }
  version = "1.0";
  HeaderReader reader(*this);
  reader.Read(text);
  body = text.substr(0, reader.content_length);
  text.remove_prefix(body.size());

  digest_state = DigestState::kMissing;
  if (body.size() < reader.content_length) {
    digest_state = DigestState::kRejected;
  } else if (!reader.digest.empty() && IsAuthenticationOn()) {
    const bool is_equal = MessageDigest({reader.signed_start, text.data()}) == reader.digest;
    digest_state = is_equal && !reader.has_unsigned_lines ? DigestState::kSound : DigestState::kRejected;
  }

  if (timeout > 0 && created == 0) created = NowSeconds();
  if (type != "debug") {
    MoveAnswerNumberToType(*this, received, "Received");
    MoveAnswerNumberToType(*this, result, "Result");
    MoveAnswerNumberToType(*this, error, "Error");
  }
  platform::SkipAny(text, "\n");
  return text;
}

std::vector<Message> ParseMessages(std::string_view text) {
  std::vector<Message> messages;
  while (!text.empty() && text[0] != '\0') text = messages.emplace_back().ParseMessage(text);
  return messages;
}

}  // namespace Tanager
