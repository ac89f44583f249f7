#pragma once

#include <cstdint>
#include <filesystem>
#include <system_error>

#include "host/big_endian.h"

// The whole file, or only its beginning. Throws a Failure that names it, and std::bad_alloc when it doesn't fit into
// the memory.
Bytes ReadFile(const std::filesystem::path& path, uint64_t most = UINT64_MAX);

// Why a call of the system failed, for the end of a sentence.
std::string SystemReason(const std::error_code& error);

// What went wrong, as people read it. The standard library's own failures name its functions.
std::string DescribeFailure(const std::exception& failure);
