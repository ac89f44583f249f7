#ifndef TRIMWELL_HOST_FILE_BYTES_H
#define TRIMWELL_HOST_FILE_BYTES_H

#include <filesystem>
#include <span>

#include "host/big_endian.h"

// The whole file. Throws a Failure that names it.
Bytes ReadFile(const std::filesystem::path& path);

// Writes a whole new file, or leaves the old one as it was and throws a Failure.
void WriteFile(const std::filesystem::path& path, std::span<const uint8_t> bytes);

// What the system says about the last call that failed, for the end of a sentence.
std::string SystemReason(int error);

#endif
