#pragma once

#include "html/tree/document_tree.h"
#include "webdoc/output/output_settings.h"

namespace Vireo {

// The address and the window of a link or an area. Without an address a click leaves the page as it is.
void SetLinkTarget(UTreeElement& link, const NanoTrellis::UnicodeString& url, const NanoTrellis::UnicodeString& target,
                   const HTMLSettings& settings);

}  // namespace Vireo
