#pragma once

#include <array>
#include <cstdint>

#include "api/kvx_item.h"
#include "framework/dialogs/pictures/kvx_image.h"

// The dialog manager knows icons alone. What else there is to know about the pictures of an item or an entry is kept
// here, by its handle.
struct PictureNotes {
  std::array<int32_t, kKVXIconStates> ids{};  // 0 where the picture wasn't set by its ID
  bool rollover = false;
  KVXIcon rollover_icon;  // the item has it only while `rollover` is on
};

PictureNotes& GetPictureNotes(const void* handle);

// For each new item and entry: its handle may be that of a dead one.
void ForgetPictureNotes(const void* handle);
void ForgetAllPictureNotes() noexcept;
