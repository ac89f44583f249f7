// The one check for every dialog and page.
#pragma once

#include <string>
#include <vector>

class Driver;

// What is wrong with the topmost dialog as it is shown, a line a fault: a text that is cut, controls that overlap or
// stick out of the window, a shortcut that two share, a control without a name, or one that Tab doesn't reach.
std::vector<std::string> CheckDialog(Driver& driver);
