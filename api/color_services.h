/* The editor's colour picker and its foreground and background colour. Plain C. */
#ifndef TRIMWELL_API_COLOR_SERVICES_H
#define TRIMWELL_API_COLOR_SERVICES_H

#include "api/host_types.h"

enum {
  kVDColorPick = 0,   /* the user picks a colour */
  kVDColorSpecial = 3 /* reads one of the editor's own */
};

enum { kVDColorForeground = 0, kVDColorBackground = 1 };

typedef struct VDColorRequest {
  uint32_t size;
  uint32_t version;
  int32_t selector;       /* kVDColorPick or kVDColorSpecial */
  int32_t special_color;  /* kVDColorForeground or kVDColorBackground */
  const char* prompt;     /* shown by the picker */
  uint16_t components[4]; /* red, green, blue, each 0 to 255, then 0; in and out */
} VDColorRequest;

/* Answers the request. A picker that the user leaves without a colour gives kVDErrorUserCanceled and changes nothing.
 */
typedef VDError (*VDColorServicesProc)(VDColorRequest* request);

#endif
