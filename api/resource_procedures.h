/* Records that the plug-in keeps inside the editor's document. Plain C. */
#ifndef TRIMWELL_API_RESOURCE_PROCEDURES_H
#define TRIMWELL_API_RESOURCE_PROCEDURES_H

#include "api/host_types.h"

/* Records of one type are counted from 1. They are saved with the document. */
typedef struct VDResourceProcs {
  uint32_t size;
  uint32_t version;

  /* How many records of this type there are. */
  int32_t (*Count)(VDCode type);

  /* The record, or null when there is none. The handle stays the editor's: the plug-in may change its bytes and its
     size, which changes the record, but never frees it. */
  VDHandle (*Get)(VDCode type, int32_t index);

  /* Removes the record; those after it move up. Without such a record nothing happens. */
  void (*Delete)(VDCode type, int32_t index);

  /* Adds a record after the others of its type. The editor copies the bytes; the caller keeps the handle. One that
     keeps no records answers kVDErrorUnimplemented: exports do without them, and warn of any other error. The window's
     Done, which only stores settings, fails with each. */
  VDError (*Add)(VDCode type, VDHandle handle);
} VDResourceProcs;

#endif
