/* A text for the user that needs no dialog: the editor shows it where it shows its own messages. Plain C. */
#ifndef TRIMWELL_API_MESSAGE_PROCEDURE_H
#define TRIMWELL_API_MESSAGE_PROCEDURE_H

#include "api/host_types.h"

enum {
  kVDMessageNote = 0,
  kVDMessageWarning = 1, /* the work goes on */
  kVDMessageError = 2    /* something that was asked for isn't done */
};

/* Shows the text and returns at once. `title` may be null. */
typedef void (*VDMessageProc)(int32_t kind, const char* title, const char* text);

#endif
