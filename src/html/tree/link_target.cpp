#include "html/tree/link_target.h"

#include "html/text/escaping.h"
#include "html/tree/element_names.h"

namespace Vireo {

void SetLinkTarget(UTreeElement& link, const NanoTrellis::UnicodeString& url,
                   const NanoTrellis::UnicodeString& target) {
  link.SetAttribute(Attribute::kHref, url.IsEmpty() ? u"#" : EscapeTypedURL(url.UTF16()));
  if (target.IsNotEmpty()) link.SetAttribute(Attribute::kTarget, EscapeHTMLText(target.UTF16()));
}

}  // namespace Vireo
