// The noise of `shared_tables.h` as a ring, for those who read it in order. They share one position, so they belong to
// one thread; a reader may run on past the end by the rest of the table before it wraps.
#pragma once

#include <cstdint>

const uint8_t* GetRandomTableStart();
const uint8_t* GetRandomTableEnd();
int32_t GetRandomTableSize();

const uint8_t* GetRandomTableCursor();
void SetRandomTableCursor(const uint8_t* position);  // one outside the ring stands for its start
const uint8_t** GetRandomTableCursorAddress();       // for clients of the suites, who move it themselves
