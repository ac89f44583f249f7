/* Drawing into a user item or an image. kvx_types.h has the rules that hold for all suites of the dialog manager.
   Plain C. */
#ifndef TRIMWELL_API_KVX_DRAWER_H
#define TRIMWELL_API_KVX_DRAWER_H

#include "api/kvx_types.h"

#define kKVXDrawerSuiteName "KVX Drawer Suite"
#define kKVXDrawerSuiteVersion 5

/* Standard colours. All but black, white and red follow the light or dark theme. */
enum {
  kKVXColorBlack = 0,
  kKVXColorWhite = 1,
  kKVXColorAccent = 2,
  kKVXColorAccentText = 3, /* text on the accent colour */
  kKVXColorField = 4,
  kKVXColorWindow = 5,
  kKVXColorLine = 6,
  kKVXColorDim = 7, /* disabled and secondary text */
  kKVXColorButtonFace = 8,
  kKVXColorButtonText = 14,
  kKVXColorText = 15,
  kKVXColorRed = 16
};

/* What DrawThemed draws. */
enum {
  kKVXThemedEditFrame = 0, /* a field's face and frame */
  kKVXThemedTab = 1,       /* a flat tab with its title; it needs the width of the title in bold and 24 more */
  kKVXThemedPage = 2       /* the ground of a tab's page, without a frame */
};
enum { kKVXStateNormal = 0, kKVXStateChosen = 1, kKVXStateDisabled = 2, kKVXStateHovered = 4, kKVXStateFocused = 8 };

/* A drawer starts with the text colour and the item's font. Coordinates are counted from its origin. */
typedef struct KVXDrawerSuite {
  uint32_t size;
  uint32_t version;

  KVXRect (*GetBounds)(KVXDrawerHandle drawer); /* of the whole item or image */
  void (*SetClip)(KVXDrawerHandle drawer, KVXRect clip);
  KVXRect (*GetClip)(KVXDrawerHandle drawer);
  void (*IntersectClip)(KVXDrawerHandle drawer, KVXRect clip);
  /* What was this point becomes 0, 0. The clip stays on the same pixels. */
  void (*MoveOrigin)(KVXDrawerHandle drawer, KVXPoint offset);

  void (*SetColor)(KVXDrawerHandle drawer, KVXColor color);
  KVXColor (*GetColor)(KVXDrawerHandle drawer);
  KVXColor (*GetStandardColor)(int32_t number); /* kKVXColor… */
  void (*SetFont)(KVXDrawerHandle drawer, int32_t font);
  int32_t (*GetFont)(KVXDrawerHandle drawer);

  void (*DrawLine)(KVXDrawerHandle drawer, KVXPoint from, KVXPoint to); /* one unit wide, with both ends */
  void (*FrameRect)(KVXDrawerHandle drawer, KVXRect rect);              /* the outermost pixels inside it */
  void (*FillRect)(KVXDrawerHandle drawer, KVXRect rect);
  void (*ClearRect)(KVXDrawerHandle drawer, KVXRect rect); /* to the window's ground */
  void (*FillPolygon)(KVXDrawerHandle drawer, const KVXPoint* points, int32_t count);
  void (*DrawSunkenFrame)(KVXDrawerHandle drawer, KVXRect rect);

  void (*DrawText)(KVXDrawerHandle drawer, const char* text, KVXPoint baseline_start);
  /* One line, centred from top to bottom and elided when it is too long. */
  void (*DrawTextInRect)(KVXDrawerHandle drawer, const char* text, KVXRect rect, int32_t justify);

  /* An icon that is all black, on a clear ground, is painted in the text colour. */
  void (*DrawIcon)(KVXDrawerHandle drawer, KVXIconHandle icon, KVXPoint top_left);
  /* Rows of blue, green, red and alpha, not premultiplied, laid over what is there: one pixel a unit, as many as the
     rectangle has, never smoothed. */
  void (*DrawPixels)(KVXDrawerHandle drawer, const uint8_t* pixels, int32_t row_bytes, KVXRect rect);
  /* `part` is kKVXThemed…, `state` a sum of kKVXState…; only tabs have a title. May be null: the plug-in then draws
     tabs and frames out of lines. */
  void (*DrawThemed)(KVXDrawerHandle drawer, int32_t part, KVXRect rect, uint32_t state, const char* title);
} KVXDrawerSuite;

#endif
