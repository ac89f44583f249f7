#include "ui/panes/annotations/download_time.h"

#include <algorithm>

#include "framework/core/properties/property_scope.h"
#include "framework/core/texts/number_texts.h"
#include "ui/panes/annotations/format_names.h"

namespace {

constexpr DownloadRate kRates[] = {
    {9600, 960, "$$$/ImageWindow/Download9K=^1 sec @ 9600 baud",
     "$$$/Trimwell/ViewOptionsMenu/9KDownloadRate=Size/Download Time (9600 bps Modem)"},
    {14400, 1440, "$$$/ImageWindow/Download14K=^1 sec @ 14.4 Kbps",
     "$$$/Trimwell/ViewOptionsMenu/14KDownloadRate=Size/Download Time (14.4 Kbps Modem)"},
    {28800, 2880, "$$$/ImageWindow/Download28K=^1 sec @ 28.8 Kbps",
     "$$$/Trimwell/ViewOptionsMenu/28KDownloadRate=Size/Download Time (28.8 Kbps Modem)"},
    {56600, 5660, "$$$/ImageWindow/Download56K=^1 sec @ 56.6 Kbps",
     "$$$/Trimwell/ViewOptionsMenu/56KDownloadRate=Size/Download Time (56.6 Kbps Modem/ISDN)"},
    {128000, 12800, "$$$/ImageWindow/Download128K=^1 sec @ 128 Kbps",
     "$$$/Trimwell/ViewOptionsMenu/128KDownloadRate=Size/Download Time (128 Kbps Dual ISDN)"},
    {256000, 25600, "$$$/ImageWindow/Download256K=^1 sec @ 256 Kbps",
     "$$$/Trimwell/ViewOptionsMenu/256KDownloadRate=Size/Download Time (256 Kbps Cable/DSL)"},
    {384000, 38400, "$$$/ImageWindow/Download384K=^1 sec @ 384 Kbps",
     "$$$/Trimwell/ViewOptionsMenu/384KDownloadRate=Size/Download Time (384 Kbps Cable/DSL)"},
    {512000, 51200, "$$$/ImageWindow/Download512K=^1 sec @ 512 Kbps",
     "$$$/Trimwell/ViewOptionsMenu/512KDownloadRate=Size/Download Time (512 Kbps Cable/DSL)"},
    {768000, 76800, "$$$/ImageWindow/Download768K=^1 sec @ 768 Kbps",
     "$$$/Trimwell/ViewOptionsMenu/768KDownloadRate=Size/Download Time (768 Kbps Cable/DSL)"},
    {1000000, 102400, "$$$/ImageWindow/Download1M=^1 sec @ 1 Mbps",
     "$$$/Trimwell/ViewOptionsMenu/1MDownloadRate=Size/Download Time (1 Mbps Cable)"},
    {1500000, 153600, "$$$/ImageWindow/Download15M=^1 sec @ 1.5 Mbps",
     "$$$/Trimwell/ViewOptionsMenu/15MDownloadRate=Size/Download Time (1.5 Mbps Cable/T1)"},
    {2000000, 204800, "$$$/ImageWindow/Download2M=^1 sec @ 2 Mbps",
     "$$$/Trimwell/ViewOptionsMenu/2MDownloadRate=Size/Download Time (2 Mbps)"},
};
constexpr const DownloadRate& kDefaultRate = kRates[2];

}  // namespace

std::span<const DownloadRate> GetDownloadRates() { return kRates; }

const DownloadRate& FindDownloadRate(int32_t bits_per_second) {
  const auto found = std::ranges::find(kRates, bits_per_second, &DownloadRate::bits_per_second);
  return found != std::end(kRates) ? *found : kDefaultRate;
}

const DownloadRate& GetPreferredDownloadRate() {
  return FindDownloadRate(GetGlobalProperties().GetInteger(kDownloadSpeedKey, 0));
}

ZString DownloadTimeText(int64_t bytes, const DownloadRate& rate) {
  constexpr double kSecondsToConnect = 0.9;
  const double seconds = double(bytes) / rate.bytes_per_second + kSecondsToConnect;
  return ZString::FromKey(rate.time_key, {bytes < 0 ? GetUnknownText() : FormatDouble(seconds, "%.0f")});
}
