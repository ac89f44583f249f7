#pragma once

#include <string_view>

#include "html/hot_spots/rollover_library.h"
#include "html/tree/document_tree.h"
#include "webdoc/output/output_settings.h"

class CImageDocData;

namespace Vireo {

// The page's outermost element; in XHTML behind the document type.
UTreeElement& AddHtmlElement(UTreeElement& page, const HTMLSettings& settings);

// Title, copyright notice (unless comments are off) and encoding.
UTreeElement& AddPageHead(UTreeElement& html, const CImageDocData& document, std::u16string_view file_name,
                          const HTMLSettings& settings);

// The caller says which language it is in.
UTreeElement& AddScript(UTreeElement& head, const RolloverLibrary& script);

// Puts comments around the head's first script, by which other programs find it.
void AddPreloadScriptComments(UTreeElement& head, std::u16string_view name, const HTMLSettings& settings);

// `name` is what the comments around it call the page.
void AddStyleSheet(UTreeElement& head, std::u16string_view rules, std::u16string_view name,
                   const HTMLSettings& settings);

// The images of layers lie side by side, and must show no line between them where a browser scales the page. Pages with
// a style sheet have rules for the class.
inline constexpr char16_t kSeamlessClass[] = u"slice";
inline constexpr char16_t kSeamlessStyle[] =
    u"display:block; margin:0; padding:0; border:0; width:calc(100% + .03px); height:calc(100% + .03px);";

}  // namespace Vireo
