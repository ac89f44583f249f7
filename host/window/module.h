// The window module plays the editor's dialog manager with Qt. This is all that the rest of the host knows of it, and
// other editors that borrow it (docs/embedding.md).
#pragma once

#include <cstdint>

// The table of the module's suite with this name and version, or null.
using FindWindowSuite = const void* (*)(const char* name, int32_t version);

// Starts Qt on the calling thread, on which all suites must then be called. There must be a display: Qt ends the
// program without one. A program that is made with Qt keeps its QApplication as it is, and calls from its thread.
// `is_interrupted` tells whether the program was asked to end. A later call only replaces it. Null without it, and for
// a program whose application can't show widgets.
extern "C" FindWindowSuite OpenWindowModule(bool (*is_interrupted)());

inline constexpr char kOpenWindowModuleName[] = "OpenWindowModule";
