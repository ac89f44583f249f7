/* The one function that the editor calls in an export plug-in. Plain C. */
#ifndef TRIMWELL_API_ENTRY_POINT_H
#define TRIMWELL_API_ENTRY_POINT_H

#include "api/export_record.h"

/* An export calls prepare, start, continue and finish, in this order, and ends after the first that fails. All may come
   from any thread, but one at a time: an about or a start during another one is refused and leaves that one alone. The
   plug-in calls the editor only during a call, and on its thread: let that be the one of your windows when it may open
   one.

   It keeps the user's settings in ~/.config/Orvane, and looks for its presets in the folder Presets beside the editor's
   program. */
enum {
  kVDSelectorAbout = 0, /* the record is a VDAboutRecord; otherwise a VDExportRecord */
  kVDSelectorStart = 1, /* the whole export */
  kVDSelectorContinue = 2,
  kVDSelectorFinish = 3,
  kVDSelectorPrepare = 4
};

/* Results of a call. The plug-in has told the user why an export failed; the editor shows nothing for a cancel. */
enum {
  kVDResultDone = 0,    /* saved, or settings were stored in the document: see document_changed */
  kVDResultFailed = -1, /* also when another call is running */
  kVDResultMemoryFull = -108,
  kVDResultCanceled = -128,
  kVDResultUnknownSelector = -30200,
  kVDResultModeNotSupported = -30201,
  kVDResultBadRecord = -30900 /* too short, without a pointer or procedure that must be there, or an empty document */
};

typedef struct VDAboutRecord {
  uint32_t size;
  uint32_t version;
  const VDBasicSuite* basic_suite;
  VDPluginReference plugin;
} VDAboutRecord;

#define kVDEntryPointName "ENTRYPOINT"

/* What the editor learns of a plug-in before it loads it stands in two sections of the library's file; all numbers are
   little-endian, four-character codes too.

   The properties: a version (16 bits), a kind and a count (32 bits each), then for each property its vendor, key, ID
   and length (32 bits each) and its data, filled up to a multiple of 4 bytes. The terminology names the keys of
   recordings. */
#define kVDPropertyListSection ".vandel.PPLS.16000"
#define kVDTerminologySection ".vandel.AETE.16000"
#define kVDPluginEntryProperty VD_CODE('w', 'x', '8', '6')    /* the entry point's name, ended by a zero byte */
#define kVDPluginNameProperty VD_CODE('n', 'a', 'm', 'e')     /* the menu item, behind a byte with its length */
#define kVDPluginCategoryProperty VD_CODE('c', 'a', 't', 'g') /* the category that it stands under, likewise */
/* The image modes that the item is enabled for, one bit each: the highest bit of the first byte is mode 0. */
#define kVDPluginModesProperty VD_CODE('m', 'o', 'd', 'e')

/* `data` is a word that the editor keeps for the plug-in between calls; `result` becomes one of kVDResult…. Nothing is
   thrown through this call. */
typedef void (*VDEntryPoint)(int16_t selector, void* record, intptr_t* data, int16_t* result);

#endif
