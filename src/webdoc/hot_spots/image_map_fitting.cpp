/*
 * Turns the pixels that a layer covers into the rectangles, circles or polygons of an image map.
 * MakeCoverageChannel combines masks, transparency and outer effects into one channel, whose
 * separate patches are then found one after another and each turned into a shape. FitToLayer
 * chooses the way by the map's kind of shape and overwrites its shapes. The functions after it
 * call it first, so they change the map that they are given.
 */
#include "webdoc/hot_spots/image_map_fitting.h"

#include <algorithm>
#include <map>

#include "foundation/null_check.h"
#include "foundation/rounding.h"
#include "imaging/core/image/cache_source.h"
#include "imaging/core/image/image.h"
#include "imaging/editing/image_editor.h"
#include "imaging/effects/drawing/effect_footprint.h"
#include "imaging/pixels/tiles/channel_buffer.h"
#include "webdoc/hot_spots/enclosing_circle.h"
#include "webdoc/hot_spots/outline_tracer.h"
#include "webdoc/hot_spots/shape_raster.h"

using namespace Tamarind;

namespace {

constexpr uint8_t kEffectLevel = 127;  // the faint half of a shadow or glow isn't there to be clicked
constexpr size_t kMaxPolygonPoints = 32768;

CoveragePlane GetCoverage(const CLayer& layer, const GRect& bounds) {
  return CoveragePlane(MakeCoverageChannel(layer, bounds, kEffectLevel));
}

// Keeps only the outermost of boxes that lie in each other. They come roughly from the top down, and a halftone has
// very many: so a new one is compared only with those that share a strip of columns with it and don't end above it.
class OutermostBoxes {
 public:
  void Add(const GRect& box) {
    // Right and bottom name the last pixel, so a patch of 2 by 2 pixels has an area of 1 and is
    // dropped here.
    if (box.Area() < 2 || IsInsideAnother(box)) return;
    // The box is entered in each strip that it touches: one from column 60 to 130 goes into strips
    // 0, 1 and 2.
    for (int32_t number = GetStripNumber(box.left); number <= GetStripNumber(box.right); ++number) {
      Strip& strip = strips_[number];
      // A box inside the new one must end below the new one's top, so the search can start there.
      for (auto old = strip.upper_bound(box.top); old != strip.end();) {
        GRect& other = boxes_[old->second];
        // Dropped boxes are emptied, not erased, because the strips hold places in `boxes_`. The
        // emptied box also tells the later strips of this loop to remove their entries for it.
        if (box.Contains(other)) other = {};
        old = other.IsEmpty() ? strip.erase(old) : std::next(old);
      }
      strip.emplace(box.bottom, boxes_.size());
    }
    boxes_.push_back(box);
  }

  template <class Shapes>
  Shapes Get() const {  // in the order in which they came
    Shapes shapes;
    for (const GRect& box : boxes_)
      if (!box.IsEmpty()) shapes.emplace_back(box);
    return shapes;
  }

 private:
  using Strip = std::multimap<int32_t, size_t>;  // places in `boxes_`, by the box's bottom

  static int32_t GetStripNumber(int32_t x) {
    constexpr int32_t kStripWidth = 64;
    // Division rounds toward zero, so strip 0 runs from -63 to 63. The numbers still never fall as
    // x grows, which is what the loop in Add needs.
    return x / kStripWidth;
  }

  bool IsInsideAnother(const GRect& box) {
    // One strip is enough: a box around this one also spans its left column, and so was entered in
    // that strip. It can't end above this one's bottom either, hence the lower bound.
    const Strip& strip = strips_[GetStripNumber(box.left)];
    return std::any_of(strip.lower_bound(box.bottom), strip.end(),
                       [&](const auto& old) { return boxes_[old.second].Contains(box); });
  }

  std::vector<GRect> boxes_;  // empty where one was dropped
  std::map<int32_t, Strip> strips_;
};

// What `add` makes of the outlines of all patches. The dots of a large dithered area count as one patch.
template <class Found, class Add>
Found GatherOutlines(const CoveragePlane& plane, size_t max_points, const Add& add) {
  Found found;
  const auto take = [&](std::vector<GPoint> outline) { add(found, std::move(outline)); };
  if (TracePatches(plane, max_points, take)) return found;
  // A trace that gave up may already have added outlines, which must go before the clusters are
  // gathered.
  found = {};
  TraceClusters(plane, max_points, take);
  return found;
}

CImageMapShapes::Rects FitRectangles(const CLayer& layer) {
  CoveragePlane plane = GetCoverage(layer, layer.GetBounds());
  OutermostBoxes rects;
  // Clearing each patch once its box is known is what lets the search move on to the next one and
  // end when nothing is covered.
  for (GPoint seed = plane.GetBounds().Origin(); plane.FindCovered(seed);) rects.Add(plane.ClearPatch(seed));
  return rects.Get<CImageMapShapes::Rects>();
}

GRect GetSquareAround(const Circle& circle) {
  const int32_t left = RoundToLong(circle.x - circle.radius), top = RoundToLong(circle.y - circle.radius);
  // The side is rounded once for both directions to keep the box square. With center 10, 10.5 and
  // radius 2.3, rounding each edge would give 4 by 5; this gives 8, 8 to 13, 13.
  const int32_t side = RoundToLong(2 * circle.radius);
  return {left, top, left + side, top + side};
}

CImageMapShapes::Ellipses FitCircles(const CLayer& layer) {
  const auto add = [](OutermostBoxes& squares, std::vector<GPoint> outline) {
    squares.Add(GetSquareAround(FindEnclosingCircle(std::move(outline))));
  };
  const CoveragePlane plane = GetCoverage(layer, layer.GetBounds());
  return GatherOutlines<OutermostBoxes>(plane, SIZE_MAX, add).Get<CImageMapShapes::Ellipses>();
}

CImageMapShapes::Polygons FitPolygons(const CLayer& layer, float quality) {
  const auto add = [quality](CImageMapShapes::Polygons& polygons, const std::vector<GPoint>& outline) {
    // Quality 100 keeps the outline as traced. Below that the tolerance grows by 1 for every 10
    // points: 80 gives 2, and 2 gives 9.8.
    if (outline.size() >= 2)
      polygons.emplace_back(quality < 100 ? SimplifyOutline(outline, (100 - double(quality)) / 10) : outline);
  };
  // Only polygons look beyond the layer's own bounds, to take in what its effects cover there.
  const CoveragePlane plane = GetCoverage(layer, layer.GetBoundsWithEffects());
  return GatherOutlines<CImageMapShapes::Polygons>(plane, kMaxPolygonPoints, add);
}

template <class Visit>
void ForEachShape(const CImageMap& map, const Visit& visit) {
  std::visit([&](const auto& shapes) { std::ranges::for_each(shapes, visit); }, map.shapes.Get());
}

}  // namespace

Channel MakeCoverageChannel(const CLayer& layer, const GRect& bounds, uint8_t level) {
  const CImage* image = layer.GetImage();
  if (!image || bounds.IsEmpty()) return {};
  Channel coverage = MakeChannel(bounds, [&](ChannelBuffer& piece) {
    piece.SetConstant(255);
    image->ApplyLayerMasks(piece, layer, true);
    // This return ends only the current piece, leaving it at what the masks let through. The
    // effects are still blended in afterwards.
    if (!layer.HasPixels()) return;
    StScratchChannelBuffer transparency(piece.GetBounds());
    image->ReadLayerChannel(transparency, layer, kAlphaChannel);
    piece.Multiply(transparency);
  });
  BlendOuterEffects(layer, coverage, level);
  return coverage;
}

void FitToLayer(CImageMap& map, const CImage* image) {
  if (!image || !map.IsLayerBased()) return;
  const CLayer* layer = image->FindLayerByID(map.associated_layer);
  switch (map.GetShape()) {
    case EImageMapShape::kRectangle:
      // A missing layer throws before the assignment, so the map keeps its old shapes.
      map.shapes = {FitRectangles(*ThrowIfNull(layer))};
      break;
    case EImageMapShape::kCircle:
      map.shapes = {layer ? FitCircles(*layer) : CImageMapShapes::Ellipses()};
      break;
    case EImageMapShape::kPolygon:
      map.shapes = {FitPolygons(*ThrowIfNull(layer), map.quality)};
      break;
  }
}

CImageMapShapes GetFittedShapes(CImageMap& map, const CImage* image) {
  FitToLayer(map, image);
  return map.shapes;
}

CImageMapList MakeImageMaps(CImageMap& map, const CImage* image) {
  FitToLayer(map, image);
  CImageMapList maps;
  // Only the shape is carried over: link, texts and layer stay behind, and the list hands out new
  // IDs and numbers.
  ForEachShape(map, [&](const auto& shape) { maps.AddImageMap(CImageMap::FromShape(shape)); });
  return maps;
}

void AddToSelection(CImageMap& map, const CLayer& layer) {
  CImage& image = *ThrowIfNull(layer.GetImage());
  ImageEditor& editor = *ThrowIfNull(FindImageEditor(image));
  FitToLayer(map, &image);
  ForEachShape(map, [&](const auto& shape) {
    // The channel spans layer and image together, as a layer's shapes may lie outside the image.
    // Each shape is added by a call of its own, so a map without shapes leaves the selection
    // alone.
    Channel pixels(layer.GetBounds().Union(image.GetBounds()));
    DrawShape(pixels, shape);
    editor.SetSelection(std::move(pixels), ChannelCombineMode::kAdd, kSelectionReplacedMessage);
  });
}
