#pragma once

#include <string_view>

#include "foundation/values/value.h"
#include "framework/dialogs/pictures/kvx_image.h"

// The pictures of the dialogs, by their names in src/resources/PNGf, such as "TrashButton.png". A name that no picture
// has fails like any missing resource.

// Pictures are drawn at twice their size, so that they are sharp on every screen.
inline constexpr int32_t kInterfaceImageScale = 2;

KVXImage GetInterfaceImage(std::string_view name);
KVXIcon GetInterfaceIcon(std::string_view name, int32_t scale = kInterfaceImageScale);
KVXIcon GetDimmedInterfaceIcon(std::string_view name);
KVXIcon GetPictureIcon(int32_t id);  // picture_ids.h; no icon for a number that has no picture

// Several forms from one decoding; null asks for none.
void GetInterfaceIcons(std::string_view name, KVXIcon* icon, KVXIcon* dimmed);
void GetInterfaceIconSet(std::string_view name, KVXIcon* icon, KVXIcon* dimmed, KVXIcon* copy);

// The look of a disabled control: 60 % of the alpha.
void DimImage(KVXImage& image);
KVXImage CopyImage(const KVXImage& image);
KVXImage MakeDimmedCopy(const KVXImage& image);

// Decoded pictures by name, as ImageToBytes gives them. The cache is always asked, and filled while caching is on.
ValueDictionary& GetInterfaceImageCache();
void SetInterfaceImageCaching(bool caching);

// Width, height, row bytes and alpha flag as little-endian 32-bit numbers, then the rows. Bytes that are damaged, or
// whose rows aren't as long as the manager's, give no image.
ByteArray ImageToBytes(const KVXImage& image);
KVXImage ImageFromBytes(const ByteArray& bytes);
