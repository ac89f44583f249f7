// The steps in which a view is zoomed.
#pragma once

inline constexpr double kMinZoom = 0.01;
inline constexpr double kMaxZoom = 16;

// The next step above or below any zoom, also one between two steps; at an end of the ladder that end.
double GetNextZoomIn(double zoom);
double GetNextZoomOut(double zoom);
