#pragma once

#include <cstdint>
#include <string>
#include <vector>

#include "api/kvx_basic.h"
#include "foundation/files/file_path.h"
#include "foundation/regions/gregion.h"
#include "foundation/values/rgb_color.h"

// The user's desktop, as the dialog manager sees it.

struct MonitorRecord {
  GRect work_area;  // without panels and docks
  bool is_color = true;
  int32_t bits_per_pixel = 0;
  int32_t dots_per_inch_x = 0;
  int32_t dots_per_inch_y = 0;
  bool is_primary = false;
};

std::vector<MonitorRecord> GetMonitorList();  // the primary one first
GRect GetMainScreenWorkArea();
GRegion GetDesktopRegion();  // the work areas of all monitors

// `kind` is one of kKVXSystem…, or another role up to 23. Any other number is a colour itself: 0xRRGGBBFF when it ends
// in FF, else 0x00BBGGRR.
RGBColor GetSystemColour(uint32_t kind);

// 2 to 5 are the sides of a check box's glyph, 6 to 9 those of a radio button's, 12 the height of a menu bar.
int32_t GetPlatformMetric(uint32_t index);

void PlayAlertBeep();

// Starts the browser, or the desktop's own when there is no such file, and doesn't wait for it. When it can't be
// started the user is told, and the answer is false.
bool OpenURLInBrowser(const std::string& url, const FilePath& browser = {});
bool OpenFileInBrowser(const FilePath& page, const FilePath& browser = {});
