#pragma once

#include <map>

#include "document/image_source.h"

// What is stored in the editor's document from here on is put back at the end of the block, unless it is kept. The
// document then counts as changed only if it did before.
class StTriedRecords {
 public:
  explicit StTriedRecords(ImageSource& source);
  ~StTriedRecords();
  StTriedRecords(const StTriedRecords&) = delete;
  StTriedRecords& operator=(const StTriedRecords&) = delete;

  void Keep() { before_.clear(); }

 private:
  ImageSource& source_;
  std::map<DocumentRecord, MemBlockRef> before_;
  const bool was_modified_;
};
