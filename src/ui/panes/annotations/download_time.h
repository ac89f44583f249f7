// The speeds of connections that sizes are told for, and how long a download takes.
#pragma once

#include <cstdint>
#include <span>

#include "framework/core/texts/zstring.h"

inline constexpr char kDownloadSpeedKey[] = "DownloadSpeed";  // the preference, in bits a second

struct DownloadRate {
  int32_t bits_per_second;
  int32_t bytes_per_second;  // that arrive
  const char* time_key;
  const char* menu_key;
};

std::span<const DownloadRate> GetDownloadRates();
const DownloadRate& FindDownloadRate(int32_t bits_per_second);  // 28.8 Kbps for one that isn't listed
const DownloadRate& GetPreferredDownloadRate();

// "2 sec @ 28.8 Kbps"; "--" stands for the time of a negative size.
ZString DownloadTimeText(int64_t bytes, const DownloadRate& rate);
