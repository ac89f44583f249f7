// A little memory that is put aside at start-up, so that an image can still be saved when there is no other. One block
// serves all threads; it is freed at exit.
#pragma once

void TakeWriteReserve();  // unless it is held already; without memory it stays empty
bool HasWriteReserve();

// Frees the reserve, and takes it again however the writing ends.
class StSpendWriteReserve {
 public:
  StSpendWriteReserve();
  StSpendWriteReserve(const StSpendWriteReserve&) = delete;
  ~StSpendWriteReserve() { TakeWriteReserve(); }
};
