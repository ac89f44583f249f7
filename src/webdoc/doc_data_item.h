#pragma once

namespace Vireo {

// Data that another folder attaches to a document, under a key of its own. Copies of the document share it, so it never
// changes: attach a new one instead.
class DocDataItem {
 public:
  virtual ~DocDataItem() = default;
};

}  // namespace Vireo
