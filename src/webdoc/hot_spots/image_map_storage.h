#pragma once

#include <optional>

#include "foundation/values/value.h"
#include "webdoc/hot_spots/image_map_list.h"

class ImageResources;
class SReadStream;
class SWriteStream;

// The stored forms of image maps: named values, records in a stream, and the resources of a document. The shapes of
// layer-based maps aren't stored; they are fitted again. What is damaged fails.

ValueDictionary ImageMapToDescriptor(const CImageMap& map);
CImageMap ImageMapFromDescriptor(const ValueDictionary& descriptor);
void WriteImageMap(SWriteStream& stream, const CImageMap& map);
CImageMap ReadImageMap(SReadStream& stream);

ValueDictionary ImageMapsToDescriptor(const CImageMapList& maps);
CImageMapList ImageMapsFromDescriptor(const ValueDictionary& descriptor);
// The records for older readers, then the named values, which hold when the stream goes on.
void WriteImageMaps(SWriteStream& stream, const CImageMapList& maps);
CImageMapList ReadImageMaps(SReadStream& stream);
std::optional<CImageMapList> ReadVersionedImageMaps(SReadStream& stream);  // of a resource; nothing for another version

// The resource of older documents, which had layer-based maps only, without IDs.
CImageMapList ReadOldImageMaps(SReadStream& stream);

void WriteImageMapsResource(ImageResources& resources, const CImageMapList& maps);  // in place of the older one too
CImageMapList ReadImageMapsResource(const ImageResources& resources);  // the older one when today's has no maps
