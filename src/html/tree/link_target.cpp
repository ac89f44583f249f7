#include "html/tree/link_target.h"

#include "html/text/escaping.h"
#include "html/text/output_paths.h"
#include "html/tree/element_names.h"

namespace Vireo {

void SetLinkTarget(UTreeElement& link, const NanoTrellis::UnicodeString& url, const NanoTrellis::UnicodeString& target,
                   const HTMLSettings& settings) {
  // "#" would scroll to the top.
  if (url.IsEmpty()) return link.SetAttribute(Attribute::kHref, u"javascript:;");
  link.SetAttribute(Attribute::kHref, EscapeTypedURL(MakeLinkURL(url.UTF16(), settings)));
  if (target.IsNotEmpty()) link.SetAttribute(Attribute::kTarget, EscapeHTMLText(target.UTF16()));
}

}  // namespace Vireo
