/* Dialogs of the dialog manager. kvx_types.h has the rules that hold for all its suites. Plain C. */
#ifndef TRIMWELL_API_KVX_DIALOG_H
#define TRIMWELL_API_KVX_DIALOG_H

#include "api/kvx_types.h"

#define kKVXDialogSuiteName "KVX Dialog Suite"
#define kKVXDialogSuiteVersion 8

/* What RunModal answers when the dialog was destroyed under it, or was closed and has no cancel item. */
enum { kKVXDialogClosed = -1 };

/* A null procedure is the default. Any of them may destroy the dialog. */
typedef struct KVXDialogProcs {
  /* Gets the keys: after a focused field has taken its editing keys, before the focused item. True: it was used. */
  bool (*track)(KVXDialogHandle dialog, const KVXTracker* tracker);
  /* Hears of the dialog, and of every item after the item's own procedure. */
  void (*notify)(KVXDialogHandle dialog, const KVXNotifier* notifier);
  /* Runs inside Destroy, before the items are destroyed. */
  void (*destroy)(KVXDialogHandle dialog);
} KVXDialogProcs;

/* Answers whether more work waits. If none does, the next call may wait for the user's next input, a quarter of a
   second at most. */
typedef bool (*KVXTimerProc)(KVXDialogHandle dialog, void* user_data);

typedef struct KVXDialogSuite {
  uint32_t size;
  uint32_t version;

  /* A hidden dialog without items; the size is that of its inside. It will be modal over the dialog that is topmost
     when it is shown, and centred on it (or on the screen) unless SetBounds has moved it. */
  KVXDialogHandle (*Create)(const char* title, int32_t width, int32_t height, bool resizable);
  /* Allowed inside its own procedures and those of its items. The destroy procedures run at once. */
  void (*Destroy)(KVXDialogHandle dialog);

  /* Shows the dialog and returns what EndModal was given. The dialog stays on the screen, so that it can be run again
     without a flicker, until it is hidden or destroyed. Return presses the default item. Escape and the close box press
     the cancel item, unless `track` uses kKVXActionClose. An editor that must close it presses that item without
     asking, and never destroys it. */
  int32_t (*RunModal)(KVXDialogHandle dialog);
  /* Only notes the result: the run returns when the procedure that called this is over. */
  void (*EndModal)(KVXDialogHandle dialog, int32_t result);

  void (*Show)(KVXDialogHandle dialog, bool visible);
  /* True while it is shown and no other dialog or alert lies over it. */
  bool (*IsActive)(KVXDialogHandle dialog);
  void (*SetTitle)(KVXDialogHandle dialog, const char* title);

  /* The inside of the window in screen coordinates. */
  void (*SetBounds)(KVXDialogHandle dialog, KVXRect bounds);
  KVXRect (*GetBounds)(KVXDialogHandle dialog);
  void (*SetMinSize)(KVXDialogHandle dialog, int32_t width, int32_t height);

  void (*SetProcs)(KVXDialogHandle dialog, KVXDialogProcs procs);
  KVXDialogProcs (*GetProcs)(KVXDialogHandle dialog);
  void (*SetUserData)(KVXDialogHandle dialog, void* user_data);
  void* (*GetUserData)(KVXDialogHandle dialog);
  /* The defaults leave the key to the focused item, and do nothing. */
  bool (*DefaultTrack)(KVXDialogHandle dialog, const KVXTracker* tracker);
  void (*DefaultNotify)(KVXDialogHandle dialog, const KVXNotifier* notifier);

  /* The first item with this ID, or null. */
  KVXItemHandle (*FindItem)(KVXDialogHandle dialog, int32_t id);
  /* Items in the order of their making, which is also their stacking and Tab order. Null gives the first. */
  KVXItemHandle (*NextItem)(KVXDialogHandle dialog, KVXItemHandle item);

  /* By ID; 0 is none, as at the start. The item need not exist yet. */
  void (*SetDefaultItem)(KVXDialogHandle dialog, int32_t id);
  int32_t (*GetDefaultItem)(KVXDialogHandle dialog);
  void (*SetCancelItem)(KVXDialogHandle dialog, int32_t id);
  int32_t (*GetCancelItem)(KVXDialogHandle dialog);

  /* Runs the draw procedures of all invalid items and shows the result now. */
  void (*Update)(KVXDialogHandle dialog);

  /* Calls the procedure again and again, until StopTimer or the dialog's end: also under nested dialogs, but never
     inside itself or PollCancel. Previews are made in it. Answers the timer's number, which isn't 0. */
  int32_t (*StartTimer)(KVXDialogHandle dialog, int32_t milliseconds, KVXTimerProc proc, void* user_data);
  void (*StopTimer)(KVXDialogHandle dialog, int32_t timer);
} KVXDialogSuite;

#endif
