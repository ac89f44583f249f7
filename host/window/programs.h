// Showing a page in another program.
#pragma once

#include <QString>
#include <functional>

namespace window {

// Of the basic suite.
bool OpenURL(const char* url, const char* program);

// Has OpenURL call this and start nothing; an empty function undoes it. The desktop's choice is an empty program.
void SetURLOpener(std::function<bool(const QString& url, const QString& program)> opener);

}  // namespace window
