/* Images, icons and cursors. kvx_types.h has the rules that hold for all suites of the dialog manager. Plain C. */
#ifndef TRIMWELL_API_KVX_IMAGE_H
#define TRIMWELL_API_KVX_IMAGE_H

#include "api/kvx_types.h"

#define kKVXImageSuiteName "KVX Image Suite"
#define kKVXImageSuiteVersion 2

enum {
  kKVXCursorBusy = -3,
  kKVXCursorArrow = 1000,
  kKVXCursorDrop = 1003,
  kKVXCursorClosedHand = 1007,
  kKVXCursorOpenHand = 2005,
  kKVXCursorPointingHand = 2052,
  kKVXCursorGrab = 2066 /* a closed hand too */
};

typedef struct KVXImageSuite {
  uint32_t size;
  uint32_t version;

  /* All bytes are 0 at the start. Without alpha a pixel's fourth byte is ignored, and it is opaque. */
  KVXImageHandle (*Create)(int32_t width, int32_t height, bool has_alpha);
  void (*Destroy)(KVXImageHandle image);
  KVXPoint (*GetSize)(KVXImageHandle image); /* x is the width */
  /* The top row: blue, green, red, alpha, not premultiplied. The address lasts as long as the image. */
  uint8_t* (*GetPixels)(KVXImageHandle image, int32_t* row_bytes);
  /* One drawer at a time, until EndDraw. */
  KVXDrawerHandle (*BeginDraw)(KVXImageHandle image);
  void (*EndDraw)(KVXImageHandle image);

  /* A copy of the image's pixels, `scale` of them to a unit. */
  KVXIconHandle (*MakeIcon)(KVXImageHandle image, int32_t scale);
  /* The desktop's icon for the program at this path, `size` units wide and high; null when it has none. */
  KVXIconHandle (*MakeProgramIcon)(const char* path, int32_t size);
  KVXPoint (*GetIconSize)(KVXIconHandle icon); /* in units */
  void (*DestroyIcon)(KVXIconHandle icon);

  /* Cursors are the manager's and last as long as it does: make each once. The hot spot is in units. */
  KVXCursorHandle (*MakeCursor)(KVXIconHandle icon, KVXPoint hot_spot);
  KVXCursorHandle (*GetStockCursor)(int32_t number); /* kKVXCursor…; else null */
} KVXImageSuite;

#endif
