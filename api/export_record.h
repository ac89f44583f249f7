/* What the editor hands over for one run: the document and every procedure that isn't in a suite. Plain C. */
#ifndef TRIMWELL_API_EXPORT_RECORD_H
#define TRIMWELL_API_EXPORT_RECORD_H

#include "api/basic_suite.h"
#include "api/channel_procedures.h"
#include "api/color_services.h"
#include "api/descriptor_parameters.h"
#include "api/display_procedure.h"
#include "api/memory_procedures.h"
#include "api/message_procedure.h"
#include "api/progress_procedures.h"
#include "api/property_procedures.h"
#include "api/resource_procedures.h"
#include "api/save_procedures.h"

enum { kVDNoTransparentIndex = 256 };

/* The editor owns the record and all that it points to; both hold for one call. What may be null says so. */
typedef struct VDExportRecord {
  uint32_t size; /* sizeof(VDExportRecord) of the editor's build: a larger one is fine, a smaller one is refused */
  uint32_t version;

  const VDBasicSuite* basic_suite;
  VDPluginReference plugin; /* whatever tells the editor its plug-ins apart, but not null */

  int32_t image_mode; /* kVDImageMode…, but neither multichannel nor a mode of 16 bits */
  int32_t image_width;
  int32_t image_height;
  double resolution;           /* pixels per inch */
  int32_t indexed_color_count; /* indexed mode: colours in use */
  int32_t transparent_index;   /* indexed mode: the transparent one, or kVDNoTransparentIndex */
  uint8_t indexed_red[256];    /* indexed mode: the colour table; duotone mode: the colour of each level */
  uint8_t indexed_green[256];
  uint8_t indexed_blue[256];

  const char* document_file_name;
  const VDDocument* document;

  VDHandle color_profile; /* ICC profile of the document; null without one. Stays the editor's. */
  int64_t color_profile_size;
  int32_t color_profile_allowed; /* not 0 when the profile may be used */

  /* The plug-in sets it to 1 when it wrote into the document. A run without dialog does so too: it stores its settings
     and the slices. */
  int32_t document_changed;
  int64_t requested_memory; /* bytes to keep free for the plug-in; it may lower them in kVDSelectorPrepare */

  VDCancelQueryProc cancel_query;
  VDProgressProc progress;
  VDMessageProc message; /* unused while a window is open; may be null: texts then go to the standard error output */
  VDColorServicesProc color_services; /* may be null */
  void* window;                       /* may be null: nothing is asked of it */

  const VDBufferProcs* buffers; /* may be null: the plug-in then takes the system's memory */
  const VDHandleProcs* handles;
  const VDPropertyProcs* properties;
  const VDResourceProcs* resources;
  const VDChannelProcs* channels;

  VDDescriptorParameters* descriptor_parameters; /* may be null: the window is shown, and nothing recorded */

  VDDisplayPixelsProc display_pixels; /* may be null */
  /* May be null: the files are then written in place one by one, and a cancel leaves those that are done. */
  const VDSaveProcs* save;
} VDExportRecord;

#endif
