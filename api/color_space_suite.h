/* Colours converted between models with the editor's colour settings. Plain C. */
#ifndef TRIMWELL_API_COLOR_SPACE_SUITE_H
#define TRIMWELL_API_COLOR_SPACE_SUITE_H

#include "api/host_types.h"

#define kVDColorSpaceSuiteName "Vandel ColorSpace Suite for Plug-ins"
#define kVDColorSpaceSuiteVersion 1

enum { kVDColorSpaceRGB = 0, kVDColorSpaceCMYK = 2, kVDColorSpaceLab = 3 };

/* Four bytes. CMYK fills them all: cyan, magenta, yellow, black, where 0 is full ink. RGB and Lab leave the first
   alone and hold red, green, blue or L, a, b in the other three. */
typedef struct VDColor8 {
  uint8_t components[4];
} VDColor8;

typedef struct VDColorSpaceSuite {
  uint32_t size;
  uint32_t version;

  /* Converts the colours in place. */
  VDError (*Convert8)(int32_t source_space, int32_t destination_space, VDColor8* colors, int64_t count);
} VDColorSpaceSuite;

#endif
