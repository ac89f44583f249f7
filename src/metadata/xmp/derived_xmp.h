#pragma once

#include <initializer_list>
#include <string>
#include <string_view>
#include <vector>

#include "metadata/xmp/xmp_object.h"

// The XMP of a file that is made of a document.

// Makes it that of a new document, which names the one that it came from.
void AssignDerivedIdentifiers(XmpObject& xmp);
XmpObject DeriveXMP(XmpObject source);

void SetSourceReference(XmpObject& xmp, std::string_view url);  // where the document is stored, unless that is empty

// A choice of schemas.
class XmpNamespaceMask {
 public:
  XmpNamespaceMask(std::initializer_list<std::string_view> schemas = {}) : schemas_(schemas.begin(), schemas.end()) {}

  void Add(std::string_view schema) { schemas_.emplace_back(schema); }
  bool Contains(std::string_view schema) const;
  XmpObject FilterCopy(XmpObject xmp, bool keep_listed) const;  // only their properties, or all others

 private:
  std::vector<std::string> schemas_;
};
