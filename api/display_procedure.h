/* Shows pixels as the editor shows its own: over its checkerboard, and through its colour display. Plain C. */
#ifndef TRIMWELL_API_DISPLAY_PROCEDURE_H
#define TRIMWELL_API_DISPLAY_PROCEDURE_H

#include "api/host_types.h"

enum {
  kVDPixelMapPlain = 1, /* the mask is left out */
  kVDPixelMapMasked = 2
};

/* How the colours are meant; they are converted for the screen accordingly. */
enum {
  kVDDisplayDocumentProfile = 0,
  kVDDisplayGamma18 = 1, /* as on a screen with a gamma of 1.8 */
  kVDDisplaySRGB = 2
};

/* Opacities, a byte a pixel. */
typedef struct VDPixelMask {
  const uint8_t* samples;
  int32_t row_bytes;
  int32_t column_bytes;
} VDPixelMask;

/* Red, green and blue, a byte each. */
typedef struct VDPixelMap {
  int32_t version; /* kVDPixelMap… */
  VDRect bounds;
  int32_t image_mode; /* only kVDImageModeRGB is shown */
  int32_t row_bytes;
  int32_t column_bytes;
  int32_t plane_bytes;    /* from red to green to blue; may be negative */
  const uint8_t* samples; /* red of the top left pixel */

  const VDPixelMask* mask; /* may be null */
  int32_t mask_phase_row;  /* where the top left pixel lies on the checkerboard */
  int32_t mask_phase_column;
  int32_t mask_kind; /* kVDDisplay… */
} VDPixelMap;

/* Draws the part `source` of the map with its top left corner at `row` and `column` of `drawer`, which is a drawer of
   the dialog manager. */
typedef VDError (*VDDisplayPixelsProc)(const VDPixelMap* map, const VDRect* source, int32_t row, int32_t column,
                                       void* drawer);

#endif
