/*
 * Walks the pointer-sized slots behind the table's two leading 32-bit fields and answers the
 * position of the first null one outside the optional range.
 */
#include "framework/core/editor/procedure_table.h"

#include <cstdint>
#include <cstring>

int FindNullProcedure(const void* table, const ProcedureTable& shape) {
  constexpr size_t kFirst = 2 * sizeof(uint32_t), kStep = sizeof(void (*)());
  for (size_t offset = kFirst; offset < shape.end; offset += kStep) {
    uintptr_t procedure = 0;
    if (offset >= shape.optional_begin && offset < shape.optional_end) continue;
    std::memcpy(&procedure, static_cast<const char*>(table) + offset, sizeof procedure);
    // Skipped optional slots still count: with 8-byte pointers, offset 24 gives (24 - 8) / 8 + 1 =
    // 3.
    if (procedure == 0) return int((offset - kFirst) / kStep) + 1;
  }
  return 0;
}
