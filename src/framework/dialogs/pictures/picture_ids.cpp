/*
 * Turns a picture number into a file name if kAll lists it.
 */
#include "framework/dialogs/pictures/picture_ids.h"

#include <algorithm>

std::string GetPictureName(int32_t id) {
  return std::ranges::count(PictureID::kAll, id) != 0 ? std::to_string(id) + ".png" : std::string();
}
