#include "document/tried_records.h"

#include <algorithm>

namespace {

bool HoldSameBytes(const MemBlockRef& a, const MemBlockRef& b) {
  return a && b ? std::ranges::equal(a->GetBytes(), b->GetBytes()) : !a && !b;
}

// False when the editor keeps what was tried.
bool PutBack(ImageSource& source, DocumentRecord record, const MemBlockRef& before) try {
  if (HoldSameBytes(source.ReadRecord(record), before)) return true;
  return before ? source.WriteRecord(record, *before) : source.DeleteRecord(record);
} catch (...) {
  return false;
}

}  // namespace

StTriedRecords::StTriedRecords(ImageSource& source) : source_(source), was_modified_(source.WasModified()) {
  using enum DocumentRecord;
  for (DocumentRecord record : {kSlices, kOptimization, kOutput, kInterpolation})
    before_[record] = source.ReadRecord(record);
}

StTriedRecords::~StTriedRecords() {
  if (before_.empty()) return;
  bool is_as_before = true;
  for (const auto& [record, before] : before_) is_as_before &= PutBack(source_, record, before);
  if (is_as_before) source_.SetModified(was_modified_);
}
