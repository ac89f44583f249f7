#pragma once

#include <cstdint>

// A place in a table, counted from 1. (0, 0) is no cell.
struct TableCell {
  uint32_t row = 0;
  uint32_t col = 0;

  constexpr bool IsNull() const { return row == 0 && col == 0; }
  friend constexpr bool operator==(const TableCell&, const TableCell&) = default;
};
