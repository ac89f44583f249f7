#pragma once

#include <cstddef>

// The editor's tables are their size and version, and behind them nothing but procedures.
struct ProcedureTable {
  size_t end = 0;  // sizeof the table; 0 when nobody here calls its procedures
  // The procedures from one offset to the other may be null, or the table may end before them.
  size_t optional_begin = 0;
  size_t optional_end = 0;
};

// Which procedure of the table an editor has forgotten, counted from 1; 0 when all are there.
int FindNullProcedure(const void* table, const ProcedureTable& shape);

template <class Table>
bool HasAllProcedures(const Table* table) {
  return table && FindNullProcedure(table, {sizeof(Table)}) == 0;
}
