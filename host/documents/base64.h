#pragma once

#include <string_view>
#include <utility>

#include "host/big_endian.h"
#include "platform/text/base64.h"

inline Bytes FromBase64(std::string_view text) {
  std::optional<Bytes> bytes = platform::DecodeBase64(text);
  if (!bytes) throw Failure("it isn't Base64");
  return std::move(*bytes);
}
