/* What the dialog manager knows of the desktop, and its ready-made dialogs. kvx_types.h has the rules that hold for
   all its suites. Plain C. */
#ifndef TRIMWELL_API_KVX_BASIC_H
#define TRIMWELL_API_KVX_BASIC_H

#include "api/kvx_types.h"

#define kKVXBasicSuiteName "KVX Basic Suite"
#define kKVXBasicSuiteVersion 8

/* Sizes of the manager's controls. */
enum {
  kKVXMetricCheckBoxGlyph = 0, /* width and height of the box */
  kKVXMetricRadioGlyph = 1,
  kKVXMetricGlyphGap = 2,     /* between such a glyph and its text */
  kKVXMetricFieldHeight = 3,  /* of single-line fields and popups */
  kKVXMetricFieldPadding = 4, /* what a field needs in width beside its text */
  kKVXMetricArrowWidth = 5,   /* what popups, spin edits and fields with an arrow need on top of that */
  kKVXMetricButtonHeight = 6,
  kKVXMetricButtonPadding = 7, /* what a push button needs in width beside its text */
  kKVXMetricHeadingHeight = 8, /* of a frame's title */
  kKVXMetricScrollBarWidth = 9,
  kKVXMetricMenuBarHeight = 10
};

/* The desktop's colours by their role. These aren't the drawer's standard colours. */
enum {
  kKVXSystemHighlight = 2,
  kKVXSystemHighlightText = 3,
  kKVXSystemLight = 4,
  kKVXSystemFace = 5,
  kKVXSystemShadow = 6,
  kKVXSystemGrayText = 7,
  kKVXSystemTipGround = 11,
  kKVXSystemTipText = 12,
  kKVXSystemField = 13,
  kKVXSystemButtonText = 14,
  kKVXSystemText = 15,
  kKVXSystemActiveCaption = 21
};

typedef struct KVXScreen {
  KVXRect work_area; /* without panels and docks */
  int32_t bits_per_pixel;
  int32_t dots_per_inch_x;
  int32_t dots_per_inch_y;
} KVXScreen;

enum { kKVXButtonPrimary = 1, kKVXButtonMiddle = 2, kKVXButtonSecondary = 4 };

typedef struct KVXInput {
  uint32_t modifiers; /* kKVXModifier… */
  uint32_t buttons;   /* kKVXButton… */
  KVXPoint pointer;   /* in screen coordinates */
  int32_t double_click_milliseconds;
  uint32_t character; /* of the key that went down last and still is, as in a tracker; else 0 */
} KVXInput;

enum { kKVXAlertNote = 0, kKVXAlertWarning = 1, kKVXAlertError = 2 };

enum { kKVXCustomColorCount = 16 };

/* ---- Choosing files ---- */

typedef struct KVXFileFilter {
  const char* text;     /* as it is shown */
  const char* patterns; /* "*.htm;*.html", of any case; "*.*" is every file */
} KVXFileFilter;

/* An item of the plug-in below the dialog's own. */
typedef struct KVXFileExtra {
  int32_t id;
  const char* type;  /* kKVXPopupListType or kKVXTextCheckBoxType */
  const char* label; /* a check box's text; what stands beside a popup */
} KVXFileExtra;

enum {
  kKVXFileReady = 0,        /* first, and once: the extras exist */
  kKVXFileTypeChanged = 1,  /* the user chose another filter */
  kKVXFileExtraChanged = 2, /* the user chose an entry of an extra, also the same again, or clicked one */
  kKVXFileAccept = 3        /* the user confirmed a name to save under; replacing is asked about after this */
};

enum { kKVXFileNameCapacity = 4096 };

typedef struct KVXFileEvent {
  int32_t kind;           /* kKVXFile… */
  KVXDialogHandle extras; /* for FindItem: the extras are ordinary items; null without any */
  int32_t extra_id;       /* of kKVXFileExtraChanged */
  int32_t filter_index;
  const char* folder;
  char name[kKVXFileNameCapacity]; /* without the folder; the callback may change it */
} KVXFileEvent;

/* It may open further dialogs. Its answer counts for kKVXFileAccept: false keeps the user in the dialog. */
typedef bool (*KVXFileProc)(KVXFileEvent* event, void* user_data);

typedef struct KVXFileRequest {
  bool save;                 /* else files that exist are chosen */
  bool several;              /* when opening */
  bool ask_before_replacing; /* when saving */
  const char* title;
  const char* folder;
  const char* name; /* proposed, when saving */
  const KVXFileFilter* filters;
  int32_t filter_count;
  int32_t filter_index; /* from 0 */
  const KVXFileExtra* extras;
  int32_t extra_count;
  KVXFileProc callback; /* may be null */
  void* user_data;
} KVXFileRequest;

typedef struct KVXFileChoice {
  const char* const* paths; /* absolute; they last until the next ChooseFile returns */
  int32_t path_count;
  int32_t filter_index;
} KVXFileChoice;

typedef struct KVXBasicSuite {
  uint32_t size;
  uint32_t version;

  int32_t (*TextWidth)(int32_t font, const char* text); /* of one line, rounded up */
  int32_t (*LineHeight)(int32_t font);                  /* the font's size and 5 */
  int32_t (*GetMetric)(int32_t metric);                 /* kKVXMetric…; else 0 */
  KVXColor (*GetSystemColor)(int32_t role);             /* kKVXSystem…; else black */
  /* Fills in up to `capacity` screens, the primary one first, and answers how many there are. */
  int32_t (*GetScreens)(KVXScreen* screens, int32_t capacity);
  KVXInput (*GetInput)(void);

  /* For long work: keeps the windows painted, and answers true when the user pressed Escape or interrupted the program,
     and in a timer also when the window was closed. It never calls the plug-in; other input is kept and arrives when
     the work has returned. */
  bool (*PollCancel)(void);
  void (*SetBusyCursor)(bool busy);
  void (*SetToolTips)(bool shown);
  void (*Beep)(void);

  /* Shows the text and waits for OK. `kind` is kKVXAlert…. */
  void (*Alert)(int32_t kind, const char* text);
  /* Answers the index of the button that was pressed. The first is the default; Escape presses the last. Without a
     title it has that of an alert. */
  int32_t (*Ask)(int32_t kind, const char* title, const char* text, const char* const* buttons, int32_t count);

  /* Starts the program at this path, or with null the desktop's own choice, and doesn't wait. True: it started. */
  bool (*OpenURL)(const char* url, const char* program);
  /* `color` and the kKVXCustomColorCount `custom` colours are read, and written only when the answer is true.
     Without `custom` the dialog itself keeps those of the user. */
  bool (*ChooseColor)(const char* prompt, KVXColor* color, KVXColor* custom);
  /* False when the user cancelled. */
  bool (*ChooseFile)(const KVXFileRequest* request, KVXFileChoice* choice);

  /* Whether a click, a drag, a key, the wheel or a close is among the input that PollCancel keeps. Previews then give
     way, and begin again later. May be null, or the table end before it, as `size` then says. */
  bool (*IsUserWaiting)(void);
} KVXBasicSuite;

#endif
