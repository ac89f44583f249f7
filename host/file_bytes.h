#pragma once

#include <filesystem>
#include <system_error>

#include "host/big_endian.h"

// The whole file. Throws a Failure that names it.
Bytes ReadFile(const std::filesystem::path& path);

// Why a call of the system failed, for the end of a sentence.
std::string SystemReason(const std::error_code& error);
