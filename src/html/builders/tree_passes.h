#pragma once

#include <set>

#include "html/tree/document_tree.h"

namespace Vireo {

// Last passes over a page.

// Images keep only the names that scripts use.
void RemoveUnusedImageNames(UTreeElement& root, const std::set<std::u16string>& names);

// No link may stand in another: the outer one keeps its handlers, and takes the address and content of the inner one.
void FoldNestedAnchors(UTreeElement& root);

}  // namespace Vireo
