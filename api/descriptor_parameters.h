/* Whether a run is scripted: with or without dialog, and what was recorded. Plain C. */
#ifndef TRIMWELL_API_DESCRIPTOR_PARAMETERS_H
#define TRIMWELL_API_DESCRIPTOR_PARAMETERS_H

#include "api/host_types.h"

enum { kVDPlayWithoutDialog = 0, kVDPlayWithDialog = 1, kVDPlaySilently = 2 }; /* 0 and 2 are the same here */

typedef struct VDDescriptorParameters {
  uint32_t size;
  uint32_t version;
  int32_t play; /* kVDPlay… */
  int32_t reserved;

  /* The recorded run as the stream form of an action descriptor, which is the editor's own, or null. Without dialog it
     must name a destination: a folder that exists, or a file in one, which is replaced if it is there. A run that
     records itself puts a new handle here and leaves the old one alone: the editor frees both. What the window's Done
     records only remembers settings (export_keys.h): it names no destination, and writes no files. */
  VDHandle descriptor;
} VDDescriptorParameters;

#endif
