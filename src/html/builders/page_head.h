#pragma once

#include <string_view>

#include "html/page/generation_context.h"
#include "html/tree/document_tree.h"
#include "webdoc/output/output_settings.h"

namespace Vireo {

// The page's outermost element; in XHTML behind the document type.
UTreeElement& AddHtmlElement(UTreeElement& page, const HTMLSettings& settings);

// Title, copyright notice (unless comments are off) and encoding.
UTreeElement& AddPageHead(UTreeElement& html, const TargetGenerationContext& context, const HTMLSettings& settings);

// `name` is what the comments around it call the page.
void AddStyleSheet(UTreeElement& head, std::u16string_view rules, std::u16string_view name,
                   const HTMLSettings& settings);

}  // namespace Vireo
