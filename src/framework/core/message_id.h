#pragma once

#include <compare>
#include <cstdint>
#include <string_view>

// Names a message between objects. Messages are small numbers, four-character codes or texts; equal texts give
// equal identifiers, and a text never equals a number.
class MessageId {
 public:
  constexpr MessageId() = default;
  constexpr explicit MessageId(uint32_t code) : value_(code) {}

  constexpr int32_t GetCode() const { return int32_t(value_); }  // the number that it was made from

  friend constexpr auto operator<=>(MessageId, MessageId) = default;

 private:
  friend MessageId MessageFromString(std::string_view name);

  uint64_t value_ = 0;
};

// The message of that name, such as "Change Message". Keep the result: each call looks the text up.
MessageId MessageFromString(std::string_view name);

// Sent by a broadcaster that is being destroyed, with itself (an SBroadcaster*) as parameter.
inline constexpr MessageId kBroadcasterDeletedMessage{202};
