#pragma once

#include <cstddef>
#include <cstdint>

// Turns rows into columns: the byte at (x, y) goes to (y, x). Both are rectangles in memory of their own.
void TransposeBytes(const uint8_t* source, ptrdiff_t source_row_bytes, int32_t rows, int32_t columns, uint8_t* result,
                    ptrdiff_t result_row_bytes);
