#include "optimise/dither/diffusion_shares.h"

FixedShares::FixedShares(int percent) {
  const double amount = float(percent / 100.0);
  for (int error = 0; error <= 255; ++error) {
    const int quarter = int(error * amount * 0.25);
    const auto set = [&](Table& table, int share) {
      table[At(error)] = int16_t(std::min(127, share));
      table[At(-error)] = int16_t(-table[At(error)]);
    };
    set(applied_, int(error * amount));
    set(quarter_, quarter);
    set(ahead_, int((error - quarter) * amount * 0.5));
  }
}
