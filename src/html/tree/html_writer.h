#pragma once

#include "foundation/streams/write_stream.h"
#include "html/tree/document_tree.h"
#include "webdoc/output/output_settings.h"

namespace Vireo {

// Writes a page in the encoding, letter case and layout of the settings. Line breaks come only where browsers show
// none, so that images of neighbouring cells meet. Finishing the stream is the caller's part.
void WriteHtml(SWriteStream& stream, const UTreeElement& page, const HTMLSettings& settings);

}  // namespace Vireo
