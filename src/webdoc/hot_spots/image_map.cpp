#include "webdoc/hot_spots/image_map.h"

#include "foundation/text/number_format.h"
#include "foundation/text/string_key.h"

NanoTrellis::UnicodeString CImageMap::GetName() const {
  if (id == kNoImageMap) return {};
  if (name.IsNotEmpty()) return name;
  return NanoTrellis::LocalizeStringKey({"$$$/ImageMap/GeneratedName=ImageMap_^0",
                                         NanoTrellis::UnicodeString(NumberFormatter("%02u").FormatInteger(number))});
}
