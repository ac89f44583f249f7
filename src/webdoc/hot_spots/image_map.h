#pragma once

#include <cstdint>

#include "foundation/text/unicode_string.h"
#include "imaging/core/image_ids.h"
#include "webdoc/hot_spots/hot_spot_id.h"
#include "webdoc/hot_spots/image_map_shapes.h"

enum class EImageMapShape : int32_t { kRectangle = 0, kCircle = 1, kPolygon = 2 };
enum class EImageMapOrigin : int32_t { kLayer = 0, kUser = 1 };

// A clickable area of the page that isn't a slice, with its link and texts.
struct CImageMap {
  static constexpr float kUsualQuality = 80;

  // A user's map of one shape.
  template <class Shape>
  static CImageMap FromShape(const Shape& shape) {
    CImageMap map;
    map.shapes = CImageMapShapes(std::vector<Shape>{shape});
    return map;
  }

  ImageMapID id = kNoImageMap;
  uint32_t number = UINT32_MAX;  // from 1: its place in the list that holds it
  EImageMapOrigin origin = EImageMapOrigin::kUser;
  LayerID associated_layer = kNoLayer;  // whose pixels the shapes follow
  float quality = kUsualQuality;        // how closely they follow them, up to 100
  CImageMapShapes shapes{CImageMapShapes::Rects{}};

  NanoTrellis::UnicodeString name;  // the user's; see GetName
  NanoTrellis::UnicodeString url;
  NanoTrellis::UnicodeString target;
  NanoTrellis::UnicodeString alt_tag;
  bool visible = true;

  // The user's name, or else one made from the number; empty for a map without an ID.
  NanoTrellis::UnicodeString GetName() const;
  EImageMapShape GetShape() const { return EImageMapShape(shapes.Get().index()); }

  bool IsLayerBased() const { return origin == EImageMapOrigin::kLayer; }

  void SetAssociatedLayer(LayerID layer) {
    associated_layer = layer;
    origin = EImageMapOrigin::kLayer;
  }

  friend bool operator==(const CImageMap& a, const CImageMap& b);  // the quality of layer-based maps only
};

// A map that follows the pixels of a layer; it has no shapes until it is fitted to them. An unknown kind of shape fails
// an assertion.
CImageMap MakeLayerBasedImageMap(EImageMapShape shape, LayerID layer);
