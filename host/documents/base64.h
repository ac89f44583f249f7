#pragma once

#include <string>
#include <string_view>

#include "host/big_endian.h"

std::string ToBase64(const Bytes& bytes);
Bytes FromBase64(std::string_view text);  // throws a Failure for what isn't Base64
