/* Codes for keys, types and values that have a name instead of four letters. Plain C. */
#ifndef TRIMWELL_API_ACTION_CONTROL_SUITE_H
#define TRIMWELL_API_ACTION_CONTROL_SUITE_H

#include "api/host_types.h"

#define kVDActionControlSuiteName "Vandel Basic Action Control Suite"
#define kVDActionControlSuiteVersion 2

typedef struct VDActionControlSuite {
  uint32_t size;
  uint32_t version;

  /* The code that stands for this name; the same one for as long as the editor runs. */
  VDError (*TypeIDFromStringID)(const char* name, VDCode* code);
} VDActionControlSuite;

#endif
