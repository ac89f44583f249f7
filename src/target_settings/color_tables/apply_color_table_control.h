#pragma once

#include <cstdint>
#include <vector>

#include "target_settings/color_tables/color_table.h"
#include "target_settings/color_tables/color_table_control.h"

// A palette as it was generated, and the final one that the user's edits made of it. Pixels are matched with the
// generated colours and stored as final ones.
struct EditedColorTable {
  ColorTable generated;
  ColorTable final_table;
  std::vector<uint8_t> index_map;  // which final entry each generated one became
};

// Brings colours near a web colour to it (`web_shift_percent` says how near), moves shifted colours and puts in locked
// ones, which may also change the generated table.
EditedColorTable ApplyColorTableControl(const ColorTable& generated, const ColorTableControl& control,
                                        int web_shift_percent);
