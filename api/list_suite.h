/* Lists inside action descriptors. Plain C. */
#ifndef TRIMWELL_API_LIST_SUITE_H
#define TRIMWELL_API_LIST_SUITE_H

#include "api/descriptor_suite.h"

#define kVDListSuiteName "Vandel Action List Suite"
#define kVDListSuiteVersion 1

typedef struct VDListSuite {
  uint32_t size;
  uint32_t version;

  /* A new, empty list; the caller frees it. */
  VDError (*Make)(VDList* list);
  VDError (*Free)(VDList list);

  VDError (*GetCount)(VDList list, uint32_t* count);
  /* The element at an index from 0; kVDErrorWrongType when it isn't an integer. */
  VDError (*GetInteger)(VDList list, uint32_t index, int32_t* value);

  /* Adds an element at the end. */
  VDError (*PutInteger)(VDList list, int32_t value);
} VDListSuite;

#endif
