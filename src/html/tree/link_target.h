#pragma once

#include "html/tree/document_tree.h"

namespace Vireo {

// The address and the window of a link or an area. Without an address it leads nowhere.
void SetLinkTarget(UTreeElement& link, const NanoTrellis::UnicodeString& url, const NanoTrellis::UnicodeString& target);

}  // namespace Vireo
