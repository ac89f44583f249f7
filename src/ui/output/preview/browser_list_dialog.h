#pragma once

#include "ui/output/preview/browser_list.h"

// Lets the user add, remove and find browsers, and choose the default. The list changes only when the answer is true.
bool RunBrowserListDialog(BrowserList& list);

// Asks for a program. Empty after Cancel, and after telling the user that the file can't be run.
FilePath ChooseBrowserFile();
