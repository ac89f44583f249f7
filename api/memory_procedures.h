/* Memory that the editor lends: handles, whose size can change, and buffers. Plain C. */
#ifndef TRIMWELL_API_MEMORY_PROCEDURES_H
#define TRIMWELL_API_MEMORY_PROCEDURES_H

#include "api/host_types.h"

/* Every handle that crosses the interface is made here. Who frees it is said at the call that hands it over. */
typedef struct VDHandleProcs {
  uint32_t size;
  uint32_t version;

  /* A new handle of `bytes` zero bytes, or null when memory is short. */
  VDHandle (*New)(int64_t bytes);

  /* Frees the handle. Null is allowed. */
  void (*Dispose)(VDHandle handle);

  /* Its size in bytes; 0 for null. */
  int64_t (*GetSize)(VDHandle handle);

  /* Changes the size; what fits stays, what is added is zero. After a failure the handle is as it was. */
  VDError (*SetSize)(VDHandle handle, int64_t bytes);

  /* The address of its bytes, which holds until the matching Unlock. A locked handle can't change its size. */
  void* (*Lock)(VDHandle handle);
  void (*Unlock)(VDHandle handle);
} VDHandleProcs;

typedef struct VDBufferBody* VDBuffer;

/* Large working memory that counts against what the editor gives this plug-in. */
typedef struct VDBufferProcs {
  uint32_t size;
  uint32_t version;

  /* Gives a buffer of `bytes` bytes, or kVDErrorMemoryFull and null. */
  VDError (*Allocate)(int64_t bytes, VDBuffer* buffer);

  /* Its address, which holds until Unlock; aligned for every type. */
  void* (*Lock)(VDBuffer buffer);
  void (*Unlock)(VDBuffer buffer);

  void (*Free)(VDBuffer buffer);
} VDBufferProcs;

#endif
