/* Handles for whoever holds no export record. Plain C. */
#ifndef TRIMWELL_API_HANDLE_SUITE_H
#define TRIMWELL_API_HANDLE_SUITE_H

#include "api/memory_procedures.h"

#define kVDHandleSuiteName "Vandel Handle Suite for Plug-ins"
#define kVDHandleSuiteVersion 1

/* The same procedures as the record's. */
typedef VDHandleProcs VDHandleSuite;

#endif
