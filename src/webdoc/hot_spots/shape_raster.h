// Draws the shapes of image maps into a channel, with 255 inside. Coordinates name the corners of pixels here.
#pragma once

#include "webdoc/hot_spots/image_map_shapes.h"

namespace Tamarind {
class Channel;
}

enum class ShapeEdges { kHard, kSmooth };
enum class WindingRule { kNonZero, kEvenOdd };

void DrawShape(Tamarind::Channel& channel, const GRect& rect);
void DrawShape(Tamarind::Channel& channel, const GEllipse& ellipse, ShapeEdges edges = ShapeEdges::kHard);
// With hard edges a pixel is inside when its centre is.
void DrawShape(Tamarind::Channel& channel, const GPolygon& polygon, ShapeEdges edges = ShapeEdges::kHard,
               WindingRule rule = WindingRule::kNonZero);
