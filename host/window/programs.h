// Showing a page in another program.
#pragma once

#include <QString>
#include <functional>

namespace window {

// A procedure of the basic suite.
bool OpenURL(const char* url, const char* program);

// What OpenURL does. An empty program is the desktop's choice. When it starts but soon fails, an alert says so.
bool StartProgram(const QString& url, const QString& program);
// Has OpenURL call something else.
void SetURLOpener(std::function<bool(const QString& url, const QString& program)> replacement);

}  // namespace window
