#pragma once

namespace Vireo {

// Data that another folder attaches to a document, under a key of its own. Copies of the document share it, so it never
// changes: attach a new one instead.
class DocDataItem {
 public:
  virtual ~DocDataItem() = default;

  virtual bool IsSame(const DocDataItem& other) const { return this == &other; }  // subclasses may compare content
};

// Either may be null.
inline bool DocDataItemsEqual(const DocDataItem* a, const DocDataItem* b) {
  return a == b || (a && b && a->IsSame(*b));
}

}  // namespace Vireo
