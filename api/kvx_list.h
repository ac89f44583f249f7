/* The entries of popups, menus and list boxes. kvx_types.h has the rules that hold for all suites of the dialog
   manager. Plain C. */
#ifndef TRIMWELL_API_KVX_LIST_H
#define TRIMWELL_API_KVX_LIST_H

#include "api/kvx_types.h"

#define kKVXListSuiteName "KVX List Suite"
#define kKVXListSuiteVersion 3

/* Indexes count from 0, separators included. An entry's handle lasts until the entry is removed. */
typedef struct KVXListSuite {
  uint32_t size;
  uint32_t version;

  /* A list that belongs to no item. */
  KVXListHandle (*CreateMenu)(void);
  void (*DestroyMenu)(KVXListHandle menu);
  /* Shows any list as a menu at a point of the dialog and waits. The entry that the user chose is selected and
     answered; null when the menu was dismissed. No notifier is sent. */
  KVXEntryHandle (*ShowMenu)(KVXListHandle list, KVXDialogHandle dialog, KVXPoint point);

  int32_t (*Count)(KVXListHandle list);
  /* A new entry before the one at the index; -1 appends. It is enabled, without text, and its ID and value are 0. */
  KVXEntryHandle (*Insert)(KVXListHandle list, int32_t index);
  void (*Remove)(KVXListHandle list, int32_t index);
  KVXEntryHandle (*At)(KVXListHandle list, int32_t index); /* null outside the list */
  /* Of a list box: the row at a point of the item, or null. */
  KVXEntryHandle (*AtPoint)(KVXListHandle list, KVXPoint point);
  /* The first selected entry, or null. Nothing is selected until the plug-in or the user does it. */
  KVXEntryHandle (*GetChosen)(KVXListHandle list);
  void (*SetRowHeight)(KVXListHandle list, int32_t height); /* of a list box */

  /* Entries */
  int32_t (*GetIndex)(KVXEntryHandle entry);
  KVXRect (*GetBounds)(KVXEntryHandle entry); /* of a list box's row, in the item's coordinates; else empty */
  /* Two numbers of the plug-in's choosing. */
  void (*SetID)(KVXEntryHandle entry, int32_t id);
  int32_t (*GetID)(KVXEntryHandle entry);
  void (*SetValue)(KVXEntryHandle entry, int32_t value);
  int32_t (*GetValue)(KVXEntryHandle entry);
  /* "&" marks nothing. Popups and menus show "&&" as one ampersand, list boxes show the text as it is. */
  void (*SetText)(KVXEntryHandle entry, const char* text);
  const char* (*GetText)(KVXEntryHandle entry);
  /* Selecting one deselects the others, except in a list box with kKVXMultiSelectListBoxStyle. A field with a list
     takes the entry's text. */
  void (*SetSelected)(KVXEntryHandle entry, bool selected);
  bool (*GetSelected)(KVXEntryHandle entry);
  void (*SetEnabled)(KVXEntryHandle entry, bool enabled);
  bool (*GetEnabled)(KVXEntryHandle entry);
  /* A mark beside the text, which only the plug-in changes. */
  void (*SetChecked)(KVXEntryHandle entry, bool checked);
  bool (*GetChecked)(KVXEntryHandle entry);
  void (*SetSeparator)(KVXEntryHandle entry, bool separator);
  bool (*GetSeparator)(KVXEntryHandle entry);
  /* Null removes it. The getter answers the entry's copy, which lasts until it is replaced. */
  void (*SetIcon)(KVXEntryHandle entry, KVXIconHandle icon);
  KVXIconHandle (*GetIcon)(KVXEntryHandle entry);
} KVXListSuite;

#endif
