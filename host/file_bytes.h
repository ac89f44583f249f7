#pragma once

#include <filesystem>
#include <span>
#include <system_error>

#include "host/big_endian.h"

// The whole file. Throws a Failure that names it.
Bytes ReadFile(const std::filesystem::path& path);

// Writes a whole new file, or leaves the old one as it was and throws a Failure.
void WriteFile(const std::filesystem::path& path, std::span<const uint8_t> bytes);

// Why a call of the system failed, for the end of a sentence.
std::string SystemReason(const std::error_code& error);
