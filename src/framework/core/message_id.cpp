#include "framework/core/message_id.h"

#include "foundation/text/atom.h"

MessageId MessageFromString(std::string_view name) {
  constexpr uint64_t kNamed = uint64_t{1} << 32;  // above every code, so that an atom can't be taken for one
  MessageId message;
  message.value_ = kNamed | Atom(name).GetId();
  return message;
}
