/*
 * Turns image maps into named values and into plain stream records, and reads both back. A whole
 * list is written as the records of its maps followed by a descriptor of the same maps, and on
 * reading the descriptor wins where the stream holds one. Both forms split on the origin:
 * user-based maps carry their coordinates, layer-based ones only a layer and a quality, and their
 * shapes are made anew. The record functions have no keys to go by, so reader and writer must keep
 * the same order field by field. The resource functions at the end add a version and fall back to
 * an older layout.
 */
#include "webdoc/hot_spots/image_map_storage.h"

#include "foundation/streams/read_stream.h"
#include "foundation/streams/write_stream.h"
#include "foundation/values/descriptor.h"
#include "foundation/values/descriptor_stream.h"
#include "imaging/persistence/image_resource_reader.h"
#include "imaging/persistence/image_resource_writers.h"

namespace {

constexpr uint32_t kResource = FourCC("miml"), kOldResource = FourCC("mimm");
// Today's resource starts with this number, and in the older one each record carries it after its
// layer.
constexpr int32_t kVersion = 3;

// The codes are the numeric values of the enums, which are cast both ways, and the stream records
// hold the same numbers. Renumbering an enum would change the meaning of stored maps.
constexpr EnumCode kOriginNames[] = {{0, "layerBased"}, {1, "userBased"}};
constexpr EnumCode kShapeNames[] = {{0, "rectangle"}, {1, "circle"}, {2, "polygon"}};
constexpr EnumCodeTable kOrigins{"EImageMapOrigin", kOriginNames};
constexpr EnumCodeTable kShapes{"EImageMapShape", kShapeNames};

// In the order of the record.
constexpr std::pair<const char*, NanoTrellis::UnicodeString CImageMap::*> kTexts[] = {{"url", &CImageMap::url},
                                                                                      {"name", &CImageMap::name},
                                                                                      {"altTag", &CImageMap::alt_tag},
                                                                                      {"target", &CImageMap::target}};

// x and y of each corner of the map's polygon.
std::vector<int32_t> GetCoordinates(const CImageMap& map) {
  std::vector<int32_t> coordinates;
  // The map must hold polygons, or std::get throws. An empty list gives no coordinates. Corners
  // (1, 2) and (3, 4) give 1, 2, 3, 4.
  if (const auto& polygons = std::get<CImageMapShapes::Polygons>(map.shapes.Get()); !polygons.empty())
    for (GPoint point : polygons[0].GetPoints()) coordinates.insert(coordinates.end(), {point.x, point.y});
  return coordinates;
}

template <class NextCoordinate>
CImageMap MakePolygonMap(size_t corners, const NextCoordinate& next) {
  GPolygon polygon;
  // Braces evaluate their elements from left to right, so x is taken before y. As arguments in
  // parentheses the two calls could come in either order.
  for (; corners > 0; --corners) polygon.AddPoint({next(), next()});
  return CImageMap::FromShape(polygon);
}

CImageMap MakeBoxedMap(EImageMapShape shape, const GRect& box) {
  // A shape number from damaged data ends up here, as the callers branch off for polygons only.
  NanoTrellis::Require(shape == EImageMapShape::kRectangle || shape == EImageMapShape::kCircle);
  return shape == EImageMapShape::kCircle ? CImageMap::FromShape(GEllipse(box)) : CImageMap::FromShape(box);
}

CImageMap ReadUserBasedKeys(const ValueDictionary& descriptor) {
  // A descriptor without a shape counts as a rectangle, which has code 0.
  const auto shape =
      EImageMapShape(DescriptorHasKey(descriptor, "shape") ? GetDescriptorEnumCode(descriptor, "shape", kShapes) : 0);
  if (shape != EImageMapShape::kPolygon) return MakeBoxedMap(shape, GetDescriptorRect(descriptor, "bounds"));
  const ValueList& coordinates = GetDescriptorList(descriptor, "polygonVertices");
  NanoTrellis::Require(coordinates.GetCount() % 2 == 0);
  // The index lives outside the lambda so that it moves on from call to call: six values make
  // three corners.
  size_t index = 0;
  return MakePolygonMap(coordinates.GetCount() / 2, [&] { return coordinates.Get(index++).GetLong(); });
}

CImageMap ReadLayerBasedKeys(const ValueDictionary& descriptor) {
  LayerID layer = kNoLayer;  // which isn't written
  ReadDescriptorKey(descriptor, "associatedLayer", layer.value);
  CImageMap map = MakeLayerBasedImageMap(EImageMapShape(GetDescriptorEnumCode(descriptor, "shape", kShapes)), layer);
  // Without a stored quality the map keeps the one it was made with.
  if (double quality; ReadDescriptorKey(descriptor, "quality", quality)) map.quality = float(quality);
  return map;
}

CImageMap ReadUserBasedShape(SReadStream& stream, EImageMapShape shape) {
  const auto next = [&] { return stream.ReadLong(); };
  // The stored count is of numbers, not of corners, hence the half: a count of 8 stands for four
  // corners.
  if (shape == EImageMapShape::kPolygon) return MakePolygonMap(stream.ReadCount(sizeof(int32_t)) / 2, next);
  // The order of the four reads is fixed by the braces and matches the left, top, right, bottom of
  // WriteImageMap.
  return MakeBoxedMap(shape, {next(), next(), next(), next()});
}

// What follows the layer and the version. Nothing for a shape that we don't know.
std::optional<CImageMap> ReadOldLayerImageMap(SReadStream& stream, LayerID layer) {
  constexpr float kOldPolygonQuality = 20;
  constexpr int32_t kExtensionVersion = 1;
  const auto shape = EImageMapShape(stream.ReadLong());
  // A record of an unknown shape is still read to its end, into a map that is then dropped,
  // because the next record starts right behind it.
  const bool is_known = shape >= EImageMapShape::kRectangle && shape <= EImageMapShape::kPolygon;
  CImageMap map = is_known ? MakeLayerBasedImageMap(shape, layer) : CImageMap();
  // This holds only for records without an extension; one that follows brings its own quality and
  // overwrites it.
  if (shape == EImageMapShape::kPolygon) map.quality = kOldPolygonQuality;
  map.url = stream.ReadUnicodeString();
  if (const int32_t length = stream.ReadLong(); length > 0) {
    // The length counts from behind itself, so the end is taken before the version is read. With a
    // length of 12, the version and the quality use 8 bytes and the jump to the end passes over
    // the other 4.
    const uint64_t end = stream.GetPosition() + uint64_t(length);
    if (stream.ReadLong() != kExtensionVersion)
      NanoTrellis::ThrowOperationFailedText(
          "$$$/Err/Coppice/ImageMap/BadInternalVersion=The image maps are in an obsolete format.");
    map.quality = stream.ReadFloat();
    stream.SetPosition(end);
  }
  return is_known ? std::optional(map) : std::nullopt;
}

CImageMapList MakeList(std::vector<CImageMap> maps) {
  CImageMapList list;
  list.AppendStoredImageMaps(std::move(maps));
  return list;
}

}  // namespace

// The origin decides which keys follow, and ImageMapFromDescriptor looks at it first for the same
// reason. Texts are left out when empty, since a missing key reads back as the map's default.
ValueDictionary ImageMapToDescriptor(const CImageMap& map) {
  ValueDictionary out = NewDescriptor();
  SetDescriptorEnum(out, "origin", kOrigins, int32_t(map.origin));
  SetDescriptorEnum(out, "shape", kShapes, int32_t(map.GetShape()));
  if (map.IsLayerBased()) {
    if (map.associated_layer != kNoLayer) SetDescriptorInteger(out, "associatedLayer", map.associated_layer.value);
    SetDescriptorDouble(out, "quality", map.quality);
  } else if (map.GetShape() == EImageMapShape::kPolygon) {
    ValueList coordinates;
    for (int32_t coordinate : GetCoordinates(map)) coordinates.Append(coordinate);
    SetDescriptorList(out, "polygonVertices", coordinates);
  } else {
    // A map without any shape gets a box of zeros here.
    SetDescriptorRect(out, "bounds", map.shapes.GetBounds(0));
  }
  // The ID goes through a signed number and is cast back on reading, so one above 2147483647 is
  // stored as negative and still returns unchanged: 4294967295 is written as -1.
  SetDescriptorInteger(out, "imageMapID", int32_t(map.id.value));
  SetDescriptorBoolean(out, "visible", map.visible);
  for (const auto& [key, text] : kTexts)
    if ((map.*text).IsNotEmpty()) SetDescriptorString(out, key, map.*text);
  return out;
}

CImageMap ImageMapFromDescriptor(const ValueDictionary& descriptor) {
  // Without an origin a descriptor counts as user-based.
  const bool is_layer_based = DescriptorHasKey(descriptor, "origin") &&
                              GetDescriptorEnumCode(descriptor, "origin", kOrigins) == int32_t(EImageMapOrigin::kLayer);
  CImageMap map = is_layer_based ? ReadLayerBasedKeys(descriptor) : ReadUserBasedKeys(descriptor);
  // ID, visibility and texts come last because the two readers above create the map in the first
  // place.
  map.id = ImageMapID(uint32_t(GetDescriptorInteger(descriptor, "imageMapID")));
  ReadDescriptorKey(descriptor, "visible", map.visible);
  for (const auto& [key, text] : kTexts) ReadDescriptorKey(descriptor, key, map.*text);
  return map;
}

// Writes the four numbers, then what the shape needs, then the texts. Visibility has no place in
// the record; only the descriptor carries it.
void WriteImageMap(SWriteStream& stream, const CImageMap& map) {
  for (int32_t number :
       {int32_t(map.id.value), int32_t(map.origin), map.associated_layer.value, int32_t(map.GetShape())})
    stream.WriteLong(number);
  if (map.IsLayerBased()) {
    stream.WriteFloat(map.quality);
  } else if (map.GetShape() == EImageMapShape::kPolygon) {
    const std::vector<int32_t> coordinates = GetCoordinates(map);
    stream.WriteCount(coordinates.size());
    for (int32_t coordinate : coordinates) stream.WriteLong(coordinate);
  } else {
    const GRect box = map.shapes.GetBounds(0);
    for (int32_t side : {box.left, box.top, box.right, box.bottom}) stream.WriteLong(side);
  }
  // Empty texts are written too, as the reader expects four of them in this order.
  for (const auto& [key, text] : kTexts) stream.WriteUnicodeString(map.*text);
}

CImageMap ReadImageMap(SReadStream& stream) {
  const ImageMapID id(stream.ReadULong());
  // Any origin but the user's is read as layer-based.
  const bool is_users = stream.ReadLong() == int32_t(EImageMapOrigin::kUser);
  // The layer has its place in the records of user-based maps as well, so it is read there and
  // then not used.
  const LayerID layer(stream.ReadLong());
  const auto shape = EImageMapShape(stream.ReadLong());
  CImageMap map = is_users ? ReadUserBasedShape(stream, shape) : MakeLayerBasedImageMap(shape, layer);
  if (!is_users) map.quality = stream.ReadFloat();
  for (const auto& [key, text] : kTexts) map.*text = stream.ReadUnicodeString();
  map.id = id;
  return map;
}

ValueDictionary ImageMapsToDescriptor(const CImageMapList& maps) {
  ValueList list;
  for (const auto& map : maps) list.Append(ImageMapToDescriptor(*map));
  ValueDictionary out = NewDescriptor();
  SetDescriptorList(out, "imageMaps", list);
  return out;
}

CImageMapList ImageMapsFromDescriptor(const ValueDictionary& descriptor) {
  std::vector<CImageMap> maps;
  for (const Value& map : GetDescriptorList(descriptor, "imageMaps"))
    maps.push_back(ImageMapFromDescriptor(map.GetDictionary()));
  return MakeList(std::move(maps));
}

void WriteImageMaps(SWriteStream& stream, const CImageMapList& maps) {
  stream.WriteCount(maps.GetCount());
  for (const auto& map : maps) WriteImageMap(stream, *map);
  WriteActionDescriptor(stream, ImageMapsToDescriptor(maps));
}

CImageMapList ReadImageMaps(SReadStream& stream) {
  // The four leading numbers and a quality take 20 bytes, which leaves 4 for each of the four
  // texts.
  constexpr uint32_t kLeastRecordSize = 36;
  std::vector<CImageMap> maps;
  for (uint32_t count = stream.ReadCount(kLeastRecordSize); count > 0; --count) maps.push_back(ReadImageMap(stream));
  // The records must be read even when named values follow, because only their end tells where the
  // descriptor starts. Their maps are then dropped in favour of the descriptor's.
  return stream.GetRemaining() > 0 ? ImageMapsFromDescriptor(ReadActionDescriptor(stream)) : MakeList(std::move(maps));
}

std::optional<CImageMapList> ReadVersionedImageMaps(SReadStream& stream) {
  if (stream.ReadLong() != kVersion) return std::nullopt;
  return ReadImageMaps(stream);
}

CImageMapList ReadOldImageMaps(SReadStream& stream) {
  // A layer and a version, the two numbers that the loop reads before anything else.
  constexpr uint32_t kLeastRecordSize = 8;
  stream.Skip(sizeof(int32_t));
  std::vector<CImageMap> maps;
  for (uint32_t count = stream.ReadCount(kLeastRecordSize); count > 0; --count) {
    const LayerID layer(stream.ReadLong());
    // The maps read up to here are kept.
    if (stream.ReadLong() != kVersion) break;  // nothing tells where such a record ends
    if (std::optional<CImageMap> map = ReadOldLayerImageMap(stream, layer)) maps.push_back(std::move(*map));
  }
  return MakeList(std::move(maps));
}

void WriteImageMapsResource(ImageResources& resources, const CImageMapList& maps) {
  SetPluginResource(resources, kResource, [&](SWriteStream& stream) {
    stream.WriteLong(kVersion);
    WriteImageMaps(stream, maps);
  });
  // ReadImageMapsResource turns to the older resource when today's has no maps. If it stayed,
  // saving an empty list would bring the old maps back.
  resources.RemovePlugin(kOldResource, 0);
}

CImageMapList ReadImageMapsResource(const ImageResources& resources) {
  CImageMapList maps;
  // Another version leaves the list empty, so it leads to the older resource just as a missing one
  // does.
  ReadUnlessEmpty(resources.FindPlugin(kResource, 0),
                  [&](SReadStream& stream) { maps = ReadVersionedImageMaps(stream).value_or(maps); });
  if (maps.GetCount() == 0)
    ReadUnlessEmpty(resources.FindPlugin(kOldResource, 0),
                    [&](SReadStream& stream) { maps = ReadOldImageMaps(stream); });
  return maps;
}
