/* The suite that every other suite comes from. The editor hands it over in each record. Plain C. */
#ifndef TRIMWELL_API_BASIC_SUITE_H
#define TRIMWELL_API_BASIC_SUITE_H

#include "api/host_types.h"

typedef struct VDBasicSuite {
  uint32_t size; /* sizeof(VDBasicSuite) of the editor's build */
  uint32_t version;

  /* Gives the table of the suite with this name and version. The table stays valid until as many releases as
     acquisitions were made. An unknown suite gives kVDErrorSuiteNotFound and a null table. */
  VDError (*AcquireSuite)(const char* name, int32_t version, const void** suite);

  /* Gives one acquisition back. */
  VDError (*ReleaseSuite)(const char* name, int32_t version);
} VDBasicSuite;

/* The editor's name for this plug-in while it is loaded; suites that serve several plug-ins ask for it. */
typedef struct VDPluginBody* VDPluginReference;

#endif
