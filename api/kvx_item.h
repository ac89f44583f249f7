/* The items of a dialog. kvx_types.h has the rules that hold for all suites of the dialog manager. Plain C. */
#ifndef TRIMWELL_API_KVX_ITEM_H
#define TRIMWELL_API_KVX_ITEM_H

#include "api/kvx_types.h"

#define kKVXItemSuiteName "KVX Item Suite"
#define kKVXItemSuiteVersion 7

/* ---- Types. A compound item acts as one and has no children. ---- */

/* Labels. In single lines, in buttons and in frames "&" marks the key of an Alt shortcut, and "&&" is an ampersand. */
#define kKVXTextStaticType "KVX Text Static Type"
#define kKVXTextStaticMultiLineType "KVX Text Static Multi Line Type"
/* Buttons. Radio buttons that are made one after another exclude each other; so do those with pictures. */
#define kKVXTextPushButtonType "KVX Text Push Button Type"
#define kKVXTextCheckBoxType "KVX Text Check Box Type"
#define kKVXTextRadioButtonType "KVX Text Radio Button Type"
#define kKVXPicturePushButtonType "KVX Picture Push Button Type"
#define kKVXPictureCheckBoxType "KVX Picture Check Box Button Type"
#define kKVXPictureRadioButtonType "KVX Picture Radio Button Type"
#define kKVXPictureStaticType "KVX Picture Static Type"
/* A button that opens its list as a menu; a choice among the entries of its list; its list as rows. */
#define kKVXPopupMenuType "KVX Popup Menu Type"
#define kKVXPopupListType "KVX Popup List Type"
#define kKVXScrollingPopupListType "KVX Scrolling Popup List Type"
#define kKVXListBoxType "KVX List Box Type"
#define kKVXHierarchyListBoxType "KVX Hierarchy List Box Type"
/* Fields. Spin edits and popup controls hold numbers, and show a 0 at the start; the other single lines do with
   kKVXNumericTextEditStyle, and once they were given a number format. */
#define kKVXTextEditType "KVX Text Edit Type"
#define kKVXTextEditReadOnlyType "KVX Text Edit Read-only Type"
#define kKVXTextEditMultiLineType "KVX Text Edit Multi Line Type"
#define kKVXTextEditMultiLineReadOnlyType "KVX Text Edit Multi Line Read-only Type"
#define kKVXPasswordTextEditType "KVX Password Text Edit Type"
#define kKVXSpinEditType "KVX Spin Edit Type"
/* Fields with a list. Choosing an entry acts as if its text had been typed. */
#define kKVXTextEditPopupType "KVX Text Edit Popup Type"
#define kKVXTextEditScrollingPopupType "KVX Text Edit Scrolling Popup Type"
#define kKVXSpinEditPopupType "KVX Spin Edit Popup Type"
#define kKVXSpinEditScrollingPopupType "KVX Spin Edit Scrolling Popup Type"
/* Fields whose arrow opens a slider. */
#define kKVXPopupControlType "KVX Popup Control Type"
#define kKVXPopupControlButtonType "KVX Popup Control Button Type"
#define kKVXPopupSpinEditControlType "KVX Popup Spin Edit Control Type"
/* Its value between the limits of its number format. */
#define kKVXProgressBarType "KVX Progress Bar Type"
/* With a text, a bold heading at the top of its bounds and no box; without, a rounded hairline. */
#define kKVXFrameType "KVX Frame Type"
/* Drawn and tracked by the plug-in. */
#define kKVXUserType "KVX User Type"
/* Unseen; it shows and enables its members. */
#define kKVXItemGroupType "KVX Item Group Type"
/* Names that layouts know and this manager doesn't make. */
#define kKVXDialType "KVX Dial Type"
#define kKVXTabbedMenuType "KVX Tabbed Menu Type"
#define kKVXResizeType "KVX Resize Type"
#define kKVXScrollbarType "KVX Scrollbar Type"
#define kKVXSliderType "KVX Slider Type"
#define kKVXChasingArrowsType "KVX Chasing Arrows Type"

/* Options of Create. Other bits are ignored. */
enum { kKVXPasswordEditCreateOption = 2 };

/* Styles, each for its kind. Other bits are kept and change nothing. */
enum {
  kKVXNumericTextEditStyle = 2, /* also of the text edit popups */
  kKVXPasswordTextEditStyle = 32,
  kKVXRoundPopupMenuStyle = 2, /* three dots in place of the chevron */
  kKVXMultiSelectListBoxStyle = 1,
  kKVXEntryTextEditableListBoxStyle = 64,
  kKVXTruncateMiddleTextStaticStyle = 8 /* a text that is too long loses its middle, not its end */
};

enum {
  kKVXNoUnits = 0,
  kKVXPointUnits = 1,
  kKVXInchUnits = 2,
  kKVXMillimeterUnits = 3,
  kKVXCentimeterUnits = 4,
  kKVXPicaUnits = 5,
  kKVXPercentUnits = 6,
  kKVXDegreeUnits = 7,
  kKVXQUnits = 8,
  kKVXBase16Units = 9,
  kKVXPixelUnits = 10,
  kKVXTimeUnits = 11
};

enum { kKVXIntegerNumeric = -1 }; /* as decimals: whole numbers */

/* At the start: the limits of a 32-bit number (0 to 100 for popup controls and progress bars), steps of 1 and 10,
   whole numbers, no units, and all three switches on. */
typedef struct KVXNumberFormat {
  double minimum;
  double maximum;
  double small_step; /* of the arrow keys */
  double large_step; /* with Shift, and of the page keys */
  int32_t decimals;  /* the most that are shown; zeros at the end are left out */
  int32_t units;     /* kKVX…Units. The value is a number of these; a length typed in another unit is converted. */
  bool show_units;
  bool allow_units;
  bool allow_math; /* + - * / and brackets */
} KVXNumberFormat;

/* Which picture of an item. Without one of its own a state shows the normal picture, dimmed when disabled. */
enum { kKVXIconNormal = 0, kKVXIconSelected = 1, kKVXIconDisabled = 2, kKVXIconRollover = 3, kKVXIconStates = 4 };

/* A null procedure is the default. Any of them may destroy the item or its dialog. */
typedef struct KVXItemProcs {
  /* Only of user items, which keep what was drawn: it runs when the item is invalid and nothing else is under way, or
     at Update. The drawer is clipped to what is invalid, which was cleared. */
  void (*draw)(KVXItemHandle item, KVXDrawerHandle drawer);
  /* True: the action was used, and a stock item doesn't see it. A user item that answers true to a release gets
     UserChanged. Space on an item that takes no keys arrives as a press and a release at its centre (of a list box:
     on its current row). */
  bool (*track)(KVXItemHandle item, const KVXTracker* tracker);
  void (*notify)(KVXItemHandle item, const KVXNotifier* notifier);
  /* Runs inside Destroy, while the item still answers; destroying it again there does nothing. */
  void (*destroy)(KVXItemHandle item);
  /* Of number fields, when what was typed is committed. False: the text is no number. */
  bool (*text_to_number)(KVXItemHandle item, const char* text, double* number);
  /* `capacity` counts the final zero. False: the default text is shown. */
  bool (*number_to_text)(KVXItemHandle item, double number, char* text, int32_t capacity);
} KVXItemProcs;

typedef struct KVXItemSuite {
  uint32_t size;
  uint32_t version;

  /* A visible, enabled item above all earlier ones. Null for a type that isn't made. */
  KVXItemHandle (*Create)(KVXDialogHandle dialog, int32_t id, const char* type, KVXRect bounds, uint32_t options);
  void (*Destroy)(KVXItemHandle item);

  int32_t (*GetID)(KVXItemHandle item);
  const char* (*GetType)(KVXItemHandle item);
  KVXDialogHandle (*GetDialog)(KVXItemHandle item);
  /* Of menus, popups, fields with a list, list boxes and picture push buttons (which leave showing it to the plug-in);
     else null. */
  KVXListHandle (*GetList)(KVXItemHandle item);
  /* An item is shown only while it and its groups are visible; likewise enabled. It has one group; groups nest. */
  void (*AddToGroup)(KVXItemHandle group, KVXItemHandle item);

  void (*SetProcs)(KVXItemHandle item, KVXItemProcs procs);
  KVXItemProcs (*GetProcs)(KVXItemHandle item);
  void (*SetUserData)(KVXItemHandle item, void* user_data);
  void* (*GetUserData)(KVXItemHandle item);
  /* False, so that a stock item handles the action; but true for a click on a user item (its press and release). */
  bool (*DefaultTrack)(KVXItemHandle item, const KVXTracker* tracker);
  /* UserChanged of the default or the cancel item ends the run with the item's ID. */
  void (*DefaultNotify)(KVXItemHandle item, const KVXNotifier* notifier);
  bool (*DefaultTextToNumber)(KVXItemHandle item, const char* text, double* number);
  bool (*DefaultNumberToText)(KVXItemHandle item, double number, char* text, int32_t capacity);
  /* Tells the item and then its dialog, before it returns. */
  void (*SendNotify)(KVXItemHandle item, int32_t kind);

  void (*SetActionMask)(KVXItemHandle item, uint32_t mask); /* kKVXMask… */
  uint32_t (*GetActionMask)(KVXItemHandle item);

  /* The getters answer what was set on the item itself, whatever its group does. */
  void (*SetVisible)(KVXItemHandle item, bool visible);
  bool (*GetVisible)(KVXItemHandle item);
  void (*SetEnabled)(KVXItemHandle item, bool enabled);
  bool (*GetEnabled)(KVXItemHandle item);
  void (*SetActive)(KVXItemHandle item, bool active); /* the keyboard's focus */
  bool (*GetActive)(KVXItemHandle item);
  /* An unknown item is blank or half checked. Setting a value or a field's text, or choosing an entry, ends that. */
  void (*SetKnown)(KVXItemHandle item, bool known);
  bool (*GetKnown)(KVXItemHandle item);
  void (*SetStyle)(KVXItemHandle item, uint32_t style);
  uint32_t (*GetStyle)(KVXItemHandle item);

  /* In the dialog's coordinates. A change sends BoundsChanged. */
  void (*SetBounds)(KVXItemHandle item, KVXRect bounds);
  KVXRect (*GetBounds)(KVXItemHandle item);
  /* In the item's own coordinates: from 0, 0 to its size divided by its magnification. */
  KVXRect (*GetLocalRect)(KVXItemHandle item);
  /* From one item's coordinates to another's of the same dialog. Null on either side is the dialog. */
  KVXPoint (*MapPoint)(KVXItemHandle from, KVXItemHandle to, KVXPoint point);
  /* Of user items: an edge at x of its own coordinates lies at floor(x times this) of its bounds. 1 at the start. */
  void (*SetMagnification)(KVXItemHandle item, double magnification);

  /* A part in the item's coordinates, or with null all of it, is drawn later; Update draws it now. */
  void (*Invalidate)(KVXItemHandle item, const KVXRect* part);
  void (*Update)(KVXItemHandle item);

  /* The title; what a field shows; the chosen entry's text of a popup. Lines end with "\n". */
  void (*SetText)(KVXItemHandle item, const char* text);
  const char* (*GetText)(KVXItemHandle item);
  void (*SetTip)(KVXItemHandle item, const char* tip);
  const char* (*GetTip)(KVXItemHandle item);
  void (*HideTip)(KVXItemHandle item);
  /* What a screen reader calls it. Every user item needs one; the others fall back on their text, the label to their
     left, or their tip. */
  void (*SetAccessibleName)(KVXItemHandle item, const char* name);
  void (*SetFont)(KVXItemHandle item, int32_t font);
  int32_t (*GetFont)(KVXItemHandle item);
  void (*SetJustify)(KVXItemHandle item, int32_t justify);
  int32_t (*GetJustify)(KVXItemHandle item);
  /* Of fields, in bytes: the most that the user can enter. 0 is no limit. */
  void (*SetMaxTextLength)(KVXItemHandle item, int32_t length);
  int32_t (*GetMaxTextLength)(KVXItemHandle item);
  /* Of fields, in bytes of the text. An end below 0 or beyond the text is the text's end. */
  void (*SetSelection)(KVXItemHandle item, int32_t start, int32_t end);
  void (*GetSelection)(KVXItemHandle item, int32_t* start, int32_t* end);

  /* One value in two forms; GetInt rounds. Check boxes and radio buttons: 0 or 1. Fields: the number that they show,
     also while it is being typed (unless they have a text_to_number); only number fields clamp it. Popup lists and list
     boxes: the ID of the chosen entry, 0 for none. Labels show the number. All others just keep it. */
  void (*SetInt)(KVXItemHandle item, int32_t value);
  int32_t (*GetInt)(KVXItemHandle item);
  void (*SetFloat)(KVXItemHandle item, double value);
  double (*GetFloat)(KVXItemHandle item);
  void (*SetNumberFormat)(KVXItemHandle item, KVXNumberFormat format);
  KVXNumberFormat (*GetNumberFormat)(KVXItemHandle item);

  /* Null removes it. The getter answers the item's copy, which lasts until it is replaced. */
  void (*SetIcon)(KVXItemHandle item, int32_t state, KVXIconHandle icon);
  KVXIconHandle (*GetIcon)(KVXItemHandle item, int32_t state);
  /* Makes a button look pressed, as while its menu is open. */
  void (*SetHighlight)(KVXItemHandle item, bool highlight);
  /* The pointer's shape over the item; null is its usual one. */
  void (*SetCursor)(KVXItemHandle item, KVXCursorHandle cursor);
} KVXItemSuite;

#endif
