/* What the six suites of the editor's dialog manager (KVX) share. Plain C.

   Thread     Everything is called on the thread of ENTRYPOINT.
   Units      One unit is one logical pixel; a screen may show it as 2 x 2 device pixels.
   Texts      UTF-8 and plain, never markup; null counts as empty. A text that is handed in is copied. A text that is
              answered is the manager's and lasts until the next operation that answers one.
   Owners     A dialog owns its items, an item its list, a list its entries. Whoever makes a dialog, image, icon or
              menu destroys it, and never uses its handle again; items and entries copy icons. Drawers, trackers and
              notifiers last for their call.
   Failures   What makes something answers null when it can't. A null handle, or an operation that means nothing for
              the item's kind, does nothing and answers zero. No exception crosses the interface in either direction.
   Resources  The manager reads none: templates, pictures and cursors are the plug-in's. */
#ifndef TRIMWELL_API_KVX_TYPES_H
#define TRIMWELL_API_KVX_TYPES_H

#include <stdbool.h>

#include "api/host_types.h"

typedef struct KVXDialogBody* KVXDialogHandle;
typedef struct KVXItemBody* KVXItemHandle;
typedef struct KVXListBody* KVXListHandle;
typedef struct KVXEntryBody* KVXEntryHandle;
typedef struct KVXDrawerBody* KVXDrawerHandle;
typedef struct KVXImageBody* KVXImageHandle;
typedef struct KVXIconBody* KVXIconHandle;
typedef struct KVXCursorBody* KVXCursorHandle;

typedef struct KVXPoint {
  int32_t x;
  int32_t y;
} KVXPoint;

/* Right and bottom lie just outside. Unlike VDRect it begins with the left edge. */
typedef struct KVXRect {
  int32_t left;
  int32_t top;
  int32_t right;
  int32_t bottom;
} KVXRect;

typedef struct KVXColor {
  uint8_t red;
  uint8_t green;
  uint8_t blue;
} KVXColor;

/* Fonts. The dialog font is 13 pixels high, the palette font 12, the small one 11. An item's default is the dialog
   font for push buttons and the palette font for all else. */
enum {
  kKVXDefaultFont = 0,
  kKVXDialogFont = 1,
  kKVXPaletteFont = 2,
  kKVXItalicDialogFont = 3,
  kKVXItalicPaletteFont = 4,
  kKVXBoldDialogFont = 5,
  kKVXBoldPaletteFont = 6,
  kKVXBoldItalicDialogFont = 7,
  kKVXBoldItalicPaletteFont = 8,
  kKVXFixedWidthFont = 9,
  kKVXItalicFixedWidthFont = 10,
  kKVXBoldFixedWidthFont = 11,
  kKVXBoldItalicFixedWidthFont = 12,
  kKVXSmallFont = 13
};

enum { kKVXLeftJustify = 0, kKVXCenterJustify = 1, kKVXRightJustify = 2 };

/* ---- Tracking: the pointer and the keys ---- */

enum {
  kKVXActionDrag = 1, /* the pointer moved with the primary button held; this and the release go where the press went */
  kKVXActionPress = 2,
  kKVXActionRelease = -2,
  kKVXActionMove = 3, /* it moved without a button, or the modifiers changed while it lay on the item */
  kKVXActionRightPress = 4,
  kKVXActionWheel = 5,
  kKVXActionClose = 6, /* only dialogs: Escape, which nothing else has used, or the close box; used, they stay open */
  kKVXActionEnter = 11,
  kKVXActionLeave = -11,
  kKVXActionKey = -15
};

/* The actions that reach the track procedure of an enabled item. With an empty mask the pointer goes through the item
   to what lies below it, and always through frames and groups. */
enum {
  kKVXMaskPress = 0x01,
  kKVXMaskDrag = 0x02,
  kKVXMaskRelease = 0x04,
  kKVXMaskRightPress = 0x08,
  kKVXMaskMove = 0x10,
  kKVXMaskEnter = 0x20,
  kKVXMaskLeave = 0x40,
  kKVXMaskKey = 0x80,
  kKVXMaskWheel = 0x100,
  kKVXMaskDefault = kKVXMaskPress | kKVXMaskDrag | kKVXMaskRelease /* at the start */
};

enum {
  kKVXModifierShift = 0x20,
  kKVXModifierControl = 0x40,
  kKVXModifierAlt = 0x80,
  kKVXModifierSpace = 0x200,
  kKVXModifierDoubleClick = 0x800, /* on the second press and on its release */
  kKVXModifierCapsLock = 0x1000    /* only in KVXInput */
};

/* The characters of keys that write none. */
enum {
  kKVXKeyHome = 0x01,
  kKVXKeyEnd = 0x04,
  kKVXKeyBackspace = 0x08,
  kKVXKeyTab = 0x09,
  kKVXKeyPageUp = 0x0B,
  kKVXKeyPageDown = 0x0C,
  kKVXKeyReturn = 0x0D, /* Enter too */
  kKVXKeyEscape = 0x1B,
  kKVXKeyLeft = 0x1C,
  kKVXKeyRight = 0x1D,
  kKVXKeyUp = 0x1E,
  kKVXKeyDown = 0x1F,
  kKVXKeyDelete = 0x7F
};

/* One action of the user. Opening a menu or a dialog ends a drag: no release follows. */
typedef struct KVXTracker {
  int32_t action;     /* kKVXAction… */
  KVXPoint point;     /* the pointer, in the coordinates of the item or dialog that is told */
  uint32_t modifiers; /* kKVXModifier… */
  uint32_t character; /* of kKVXActionKey: a Unicode character, letters as capitals, or kKVXKey… */
  KVXPoint turn;      /* of kKVXActionWheel: how far the contents are to move, kKVXWheelNotch for each notch */
} KVXTracker;

enum { kKVXWheelNotch = 60 };

/* ---- Notifying: what has happened ---- */

enum {
  kKVXNotifyUserChanged = 1,         /* a click, a choice, Return in or leaving an edited field, the end of a slide */
  kKVXNotifyIntermediateChanged = 2, /* a step of a slide, or a key that changed a field's text */
  kKVXNotifyEntryTextChanged = 3,    /* the user edited the text of a list box's row */
  kKVXNotifyNumberOutOfBounds = 4,   /* a typed number was clamped, or was none and was put back; before UserChanged */
  kKVXNotifyBoundsChanged = 5,       /* an item was moved or sized, or the dialog sized */
  kKVXNotifyWindowMoved = 6
};

/* The item hears first, then its dialog. Setters send nothing but BoundsChanged. An item that the user has worked has
   its new value by then; but a field that is still being edited comes before it, unless it is the cancel item. */
typedef struct KVXNotifier {
  int32_t kind;       /* kKVXNotify… */
  KVXItemHandle item; /* null when it is about the dialog itself */
} KVXNotifier;

#endif
