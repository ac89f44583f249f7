#include "webdoc/hot_spots/image_map_fitting.h"

#include <algorithm>

#include "foundation/null_check.h"
#include "foundation/rounding.h"
#include "imaging/core/image/cache_source.h"
#include "imaging/core/image/image.h"
#include "imaging/core/pixels/channel_buffer.h"
#include "imaging/editing/image_editor.h"
#include "imaging/effects/drawing/effect_footprint.h"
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

// Of boxes that lie in each other only the outermost stays.
void AddBox(std::vector<GRect>& boxes, const GRect& box) {
  if (box.Area() < 2 || std::ranges::any_of(boxes, [&](const GRect& old) { return old.Contains(box); })) return;
  std::erase_if(boxes, [&](const GRect& old) { return box.Contains(old); });
  boxes.push_back(box);
}

CImageMapShapes::Rects FitRectangles(const CLayer& layer) {
  CoveragePlane plane = GetCoverage(layer, layer.GetBounds());
  CImageMapShapes::Rects rects;
  for (GPoint seed = plane.GetBounds().Origin(); plane.FindCovered(seed);) AddBox(rects, plane.ClearPatch(seed));
  return rects;
}

GRect GetSquareAround(const Circle& circle) {
  const int32_t left = RoundToLong(circle.x - circle.radius), top = RoundToLong(circle.y - circle.radius);
  const int32_t side = RoundToLong(2 * circle.radius);
  return {left, top, left + side, top + side};
}

CImageMapShapes::Ellipses FitCircles(const CLayer& layer) {
  CoveragePlane plane = GetCoverage(layer, layer.GetBounds());
  std::vector<GRect> squares;
  for (GPoint seed = plane.GetBounds().Origin(); plane.FindCovered(seed); plane.ClearPatch(seed))
    AddBox(squares, GetSquareAround(FindEnclosingCircle(TraceOutline(plane, seed))));
  return CImageMapShapes::Ellipses(squares.begin(), squares.end());
}

CImageMapShapes::Polygons FitPolygons(const CLayer& layer, float quality) {
  CoveragePlane plane = GetCoverage(layer, layer.GetBoundsWithEffects());
  CImageMapShapes::Polygons polygons;
  for (GPoint seed = plane.GetBounds().Origin(); plane.FindCovered(seed); plane.ClearPatch(seed))
    if (const std::vector<GPoint> outline = TraceOutline(plane, seed, kMaxPolygonPoints); outline.size() >= 2)
      polygons.emplace_back(quality < 100 ? SimplifyOutline(outline, (100 - double(quality)) / 10) : outline);
  return polygons;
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
  ForEachShape(map, [&](const auto& shape) { maps.AddImageMap(CImageMap::FromShape(shape)); });
  return maps;
}

void AddToSelection(CImageMap& map, const CLayer& layer) {
  CImage& image = *ThrowIfNull(layer.GetImage());
  ImageEditor& editor = *ThrowIfNull(FindImageEditor(image));
  FitToLayer(map, &image);
  ForEachShape(map, [&](const auto& shape) {
    Channel pixels(layer.GetBounds().Union(image.GetBounds()));
    DrawShape(pixels, shape);
    editor.SetSelection(std::move(pixels), ChannelCombineMode::kAdd, kSelectionReplacedMessage);
  });
}
