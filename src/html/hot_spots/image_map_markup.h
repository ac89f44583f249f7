#pragma once

#include <optional>

#include "html/hot_spots/rollover_script_builder.h"
#include "webdoc/output/output_settings.h"

namespace Vireo {

// The areas of a document's image maps that touch one image of the page, in that image's own coordinates. Later maps
// lie over earlier ones, and so come first.
struct ImageMapMarkup {
  std::optional<UTreeElement> map;  // for the browser; it has no name yet
  std::u16string server_text;       // lines of the server's map file
};

// Which of the two are made is the settings' choice; neither, when no shape touches the cell.
ImageMapMarkup MakeImageMapMarkup(const CImageDocData& document, const Slice& cell, const HTMLSettings& settings,
                                  CRolloverScriptBuilder& scripts);

}  // namespace Vireo
