#pragma once

#include <string>

// A shell command that leaves in shot.png what a browser shows in the top left corner of a page, both in the current
// folder.
//
// The browser loads the page into what its bars leave of the window, widens the view to the whole window, and takes its
// picture at once: on a busy machine the strip that has just come into view is still blank. So the window is higher
// than the picture by more than those bars.
inline std::string ScreenshotCommand(const std::string& page, int width, int height) {
  constexpr int kRoomForBars = 250;
  const std::string across = std::to_string(width);
  return "timeout 60 chromium --headless --no-sandbox --disable-gpu --hide-scrollbars --no-first-run "
         "--disable-background-networking --disable-sync --user-data-dir=profile --screenshot=window.png "
         "--window-size=" +
         across + ',' + std::to_string(height + kRoomForBars) + " \"file://$PWD/" + page +
         "\" 2>chromium.log && convert window.png -crop " + across + 'x' + std::to_string(height) +
         "+0+0 +repage -strip PNG24:shot.png && rm window.png";
}
