/*
 * Answers questions about the user's desktop through the dialog manager's basic suite: monitors,
 * system colours, glyph measures, a beep and the browser. The monitor functions build on
 * GetMonitorList, which asks the suite anew on each call. GetSystemColour maps role numbers to the
 * suite's roles or mixes them, and takes other numbers as colours. Opening a file goes through
 * opening its URL, so both report a failure in the same way.
 */
#include "framework/dialogs/desktop.h"

#include "foundation/files/file_system.h"
#include "foundation/files/file_url.h"
#include "foundation/text/native_text.h"
#include "framework/core/framework_host.h"
#include "framework/dialogs/kvx_suites.h"
#include "framework/dialogs/kvx_values.h"
#include "platform/programs/installed_browsers.h"

namespace {

constexpr RGBColor kBlack;
constexpr RGBColor kWhite(0xFFFF, 0xFFFF, 0xFFFF);

RGBColor ColourOfRole(int32_t role) { return FromKVX(KVXBasic().GetSystemColor(role)); }

RGBColor PartOfTheWay(RGBColor from, RGBColor to, double share) {
  // The channels arrive as int, so the difference may be negative: a fifth of the way from 0x8000
  // to 0 is 32768 - 6553.6, cut to 26214.
  const auto mix = [share](int a, int b) { return uint16_t(a + (b - a) * share); };
  return {mix(from.red, to.red), mix(from.green, to.green), mix(from.blue, to.blue)};
}

// Without a browser the desktop had the choice.
NanoTrellis::StringKey DescribeFailedStart(const FilePath& browser) {
  // The reasons are tried from the most specific on, and the last message is left for a program
  // that looks startable but did not start.
  if (browser.IsEmpty()) return "$$$/Err/Trellis/OpenURL/None=The desktop knows no browser that could open the page.";
  const NanoTrellis::UnicodeString name = UnicodeStringFromNative(browser.GetName());
  if (!platform::IsRunnableFile(browser.GetText()))
    return {"$$$/Err/Trellis/OpenURL/NoProgram='^0' can't open the page: it is not a program that can be started.",
            name};
  return {"$$$/Err/Trellis/OpenURL/Broken='^0' can't open the page: the system could not start it.", name};
}

}  // namespace

std::vector<MonitorRecord> GetMonitorList() {
  // The first call passes no room and serves only to learn the count; the second fills the
  // records.
  std::vector<KVXScreen> screens(KVXBasic().GetScreens(nullptr, 0));
  KVXBasic().GetScreens(screens.data(), int32_t(screens.size()));
  std::vector<MonitorRecord> monitors;
  for (const KVXScreen& screen : screens) {
    monitors.push_back({.work_area = FromKVX(screen.work_area),
                        .is_color = screen.bits_per_pixel > 1,
                        .bits_per_pixel = screen.bits_per_pixel,
                        .dots_per_inch_x = screen.dots_per_inch_x,
                        .dots_per_inch_y = screen.dots_per_inch_y,
                        .is_primary = monitors.empty()});
  }
  return monitors;
}

// An empty rectangle when no monitor is reported.
GRect GetMainScreenWorkArea() {
  const std::vector<MonitorRecord> monitors = GetMonitorList();
  return monitors.empty() ? GRect{} : monitors.front().work_area;
}

GRegion GetDesktopRegion() {
  GRegion desktop;
  for (const MonitorRecord& monitor : GetMonitorList()) desktop |= monitor.work_area;
  return desktop;
}

RGBColor GetSystemColour(uint32_t kind) {
  if ((kind & 0xFF) == 0xFF) {
    // Each byte goes into the high half of a 16-bit channel: 0x336699FF gives 0x3300, 0x6600 and
    // 0x9900. This test comes before the roles, whose numbers are too small to end in FF.
    return {uint16_t(kind >> 16 & 0xFF00), uint16_t(kind >> 8 & 0xFF00), uint16_t(kind & 0xFF00)};
  }
  // clang-format off
  switch (kind) {
    case 0: case 23: return kBlack;
    case 1: return kWhite;
    case 9: return ColourOfRole(kKVXSystemLight);
    case 8: case 16: case 17: case 18: return ColourOfRole(kKVXSystemFace);
    case 10: case 22: return ColourOfRole(kKVXSystemShadow);
    case 19: return PartOfTheWay(ColourOfRole(kKVXSystemFace), ColourOfRole(kKVXSystemShadow), 0.5);
    case 20: return PartOfTheWay(ColourOfRole(kKVXSystemShadow), kBlack, 0.2);
  }
  // clang-format on
  if (kind <= kKVXSystemActiveCaption) return ColourOfRole(int32_t(kind));
  // Here the lowest byte is red: 0x00996633 gives red 0x33, green 0x66 and blue 0x99.
  return FromKVX(KVXColor{uint8_t(kind), uint8_t(kind >> 8), uint8_t(kind >> 16)});
}

int32_t GetPlatformMetric(uint32_t index) {
  // clang-format off
  switch (index) {
    case 0: case 10: case 11: return 12;
    case 1: return 16;
    case 2: case 3: case 4: case 5: return KVXBasic().GetMetric(kKVXMetricCheckBoxGlyph);
    case 6: case 7: case 8: case 9: return KVXBasic().GetMetric(kKVXMetricRadioGlyph);
    case 12: return KVXBasic().GetMetric(kKVXMetricMenuBarHeight);
    default: return 0;
  }
  // clang-format on
}

void PlayAlertBeep() { KVXBasic().Beep(); }

bool OpenURLInBrowser(const std::string& url, const FilePath& browser) {
  // A browser that doesn't exist is dropped in favour of the desktop's choice. The message below
  // describes `chosen` too, so in that case it speaks of the desktop and not of the missing file.
  const FilePath chosen = Exists(browser) ? browser : FilePath();
  if (KVXBasic().OpenURL(url.c_str(), chosen.IsEmpty() ? nullptr : chosen.GetText().c_str())) return true;
  ReportErrorThroughHost(NanoTrellis::LocalizeStringKey(DescribeFailedStart(chosen)));
  return false;
}

bool OpenFileInBrowser(const FilePath& page, const FilePath& browser) {
  return OpenURLInBrowser(PathToFileURL(page), browser);
}
