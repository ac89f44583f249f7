/* Types that all headers of the editor's plug-in interface share. Plain C. */
#ifndef TRIMWELL_API_HOST_TYPES_H
#define TRIMWELL_API_HOST_TYPES_H

#include <stdint.h>

/* Result of a procedure of the editor: kVDNoError or one of the codes below; others may come. */
typedef int32_t VDError;

/* Four characters as one number, the first in the highest byte. */
typedef uint32_t VDCode;
#define VD_CODE(a, b, c, d) \
  (((VDCode)(uint8_t)(a) << 24) | ((VDCode)(uint8_t)(b) << 16) | ((VDCode)(uint8_t)(c) << 8) | (VDCode)(uint8_t)(d))

enum {
  kVDNoError = 0,
  kVDErrorBadParameter = -50,
  kVDErrorMemoryFull = -108,      /* no memory, as kVDErrorOutOfMemory; a call that fails for it gives -108 */
  kVDErrorUserCanceled = -128,    /* the user cancelled; so do the two codes that follow */
  kVDErrorStop = 0x53544F50,      /* 'STOP' */
  kVDErrorFrameStop = 0x73746F70, /* 'stop' */
  kVDErrorOutOfMemory = -148,
  kVDErrorSuiteNotFound = 0x53214664,   /* 'S!Fd' */
  kVDErrorUnimplemented = 0x21494D50,   /* '!IMP' */
  kVDErrorUnknownProperty = 0x50726F70, /* 'Prop' */
  kVDErrorMissingKey = 0x214B6579,      /* '!Key' */
  kVDErrorWrongType = 0x21547970        /* '!Typ' */
};

/* Edges in pixels; right and bottom lie just outside. */
typedef struct VDRect {
  int32_t top;
  int32_t left;
  int32_t bottom;
  int32_t right;
} VDRect;

/* A block of bytes that the editor keeps. Its size and address come from the handle procedures. */
typedef struct VDHandleBody* VDHandle;

/* Texts are UTF-8, ended by a zero byte, unless a length is given.
   A table holds all of its procedures, unless the comment of one says that it may be null. */

#endif
