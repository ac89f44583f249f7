/* Lets the editor put the files of a save in their places: all or none, and never over one of its documents. Plain C.
 */
#ifndef TRIMWELL_API_SAVE_PROCEDURES_H
#define TRIMWELL_API_SAVE_PROCEDURES_H

#include "api/host_types.h"

/* A text that these give holds until the next call. With an error it says why, for the user. */
typedef struct VDSaveProcs {
  uint32_t size;
  uint32_t version;

  /* Starts a save into `folder`. `text` is the path of an empty folder, in which the plug-in writes what it means for
     `folder`. */
  VDError (*Begin)(const char* folder, const char** text);

  /* Ends the save: the written files move to their places if `keep` isn't 0, and are dropped otherwise. */
  VDError (*Finish)(int32_t keep, const char** text);

  /* Gives an error for a file that no save may write, old or new, so that the user isn't asked about it in vain. */
  VDError (*CheckReplace)(const char* file, const char** text);
} VDSaveProcs;

#endif
