#include "metadata/xmp/derived_xmp.h"

#include <algorithm>

#include "metadata/xmp/xmp_identifiers.h"
#include "metadata/xmp/xmp_namespaces.h"

void AssignDerivedIdentifiers(XmpObject& xmp) {
  const std::string source = xmp.GetText(XmpSchema::kMedia, "DocumentID");
  XmpObject& parent = xmp.EditFields(XmpSchema::kMedia, "DerivedFrom");
  parent.SetText(XmpSchema::kResource, "documentID", source.empty() ? NewDocumentID() : source);
  parent.SetText(XmpSchema::kResource, "instanceID", NewInstanceID());
  xmp.SetText(XmpSchema::kMedia, "DocumentID", NewDocumentID());
}

XmpObject DeriveXMP(XmpObject source) {
  AssignDerivedIdentifiers(source);
  return source;
}

void SetSourceReference(XmpObject& xmp, std::string_view url) {
  xmp.SetArrayItemBySelector(XmpSchema::kWeb, "SourceReference", url, kXmpDefaultLanguage);
}

bool XmpNamespaceMask::Contains(std::string_view schema) const { return std::ranges::count(schemas_, schema) > 0; }

XmpObject XmpNamespaceMask::FilterCopy(XmpObject xmp, bool keep_listed) const {
  xmp.EraseSchemas([&](std::string_view schema) { return Contains(schema) != keep_listed; });
  return xmp;
}
