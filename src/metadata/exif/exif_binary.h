// EXIF values that are runs of bytes, and the texts that stand for them in fields and in XMP.
#pragma once

#include <bit>
#include <cstdint>
#include <optional>
#include <span>
#include <string>
#include <string_view>
#include <vector>

// A digit for each byte, "02020112", where all are that small; else "base64,QUJD".
std::string MakeBinaryText(std::span<const uint8_t> bytes);

// The bytes of the second form; none when the text is another one.
std::optional<std::vector<uint8_t>> DecodeBase64Text(std::string_view text);

// The numbers within a record (ExifForm::kRecord) have the byte order of their block. This gives them the other one
// than `order`. A record whose sizes don't add up stays as it is: some cameras write them in the wrong order.
void SwapRecordOrder(uint16_t tag, std::span<uint8_t> record, std::endian order);
