#include "framework/dialogs/cursors.h"

#include <string>

#include "framework/dialogs/kvx_suites.h"
#include "framework/dialogs/pictures/interface_images.h"

KVXCursorHandle GetCursorForID(int32_t id) {
  // Each is the interface image of its number, and is made when it is first asked for.
  static struct {
    int32_t id;
    KVXPoint hot_spot;
    KVXCursorHandle made = nullptr;
  } drawn[] = {{CursorID::kZoomIn, {9, 9}},
               {CursorID::kZoomOut, {9, 9}},
               {CursorID::kZoomLimit, {9, 9}},
               {CursorID::kEyedropper, {2, 21}},
               {CursorID::kSliceSelect, {3, 3}}};
  for (auto& cursor : drawn) {
    if (cursor.id != id) continue;
    if (!cursor.made)
      cursor.made = KVXImages().MakeCursor(GetInterfaceIcon(std::to_string(id) + ".png").GetHandle(), cursor.hot_spot);
    return cursor.made;
  }
  return KVXImages().GetStockCursor(id);
}
