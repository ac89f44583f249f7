/* Showing how far a run is, and asking whether the user wants it to end. Plain C. */
#ifndef TRIMWELL_API_PROGRESS_PROCEDURES_H
#define TRIMWELL_API_PROGRESS_PROCEDURES_H

#include "api/host_types.h"

/* `done` of `total` steps are finished, 0 to `total`. */
typedef void (*VDProgressProc)(int64_t done, int64_t total);

/* Not 0 once the user cancelled. From then on it stays so until the call of the plug-in ends. Cheap. */
typedef int32_t (*VDCancelQueryProc)(void);

#endif
