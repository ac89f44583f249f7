/*
 * Supplies the display name, the comparison and the layer-based starting form of an image map.
 */
#include "webdoc/hot_spots/image_map.h"

#include <tuple>

#include "foundation/text/number_format.h"
#include "foundation/text/string_key.h"

NanoTrellis::UnicodeString CImageMap::GetName() const {
  if (id == kNoImageMap) return {};
  if (name.IsNotEmpty()) return name;
  // The number is padded to two digits: map 7 becomes ImageMap_07 where the key's default text is
  // used.
  return NanoTrellis::LocalizeStringKey({"$$$/ImageMap/GeneratedName=ImageMap_^0",
                                         NanoTrellis::UnicodeString(NumberFormatter("%02u").FormatInteger(number))});
}

bool operator==(const CImageMap& a, const CImageMap& b) {
  const auto fields = [](const CImageMap& map) {
    return std::tie(map.id, map.number, map.origin, map.associated_layer, map.url, map.name, map.target, map.alt_tag,
                    map.visible, map.shapes);
  };
  return fields(a) == fields(b) && (!a.IsLayerBased() || a.quality == b.quality);
}

CImageMap MakeLayerBasedImageMap(EImageMapShape shape, LayerID layer) {
  constexpr float kPolygonQuality = 2;
  CImageMap map;
  map.SetAssociatedLayer(layer);
  if (shape == EImageMapShape::kCircle) map.shapes = {CImageMapShapes::Ellipses()};
  if (shape == EImageMapShape::kPolygon) {
    map.shapes = {CImageMapShapes::Polygons()};
    map.quality = kPolygonQuality;
  }
  // GetShape reads the kind from which list `shapes` holds, even an empty one. A rectangle needs
  // no branch above because an empty list of rectangles is the default.
  NanoTrellis::Require(map.GetShape() == shape);
  return map;
}
