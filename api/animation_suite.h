/* The document's frames. Editors without animation don't offer this suite. Once it is offered, the pixels of grey, RGB,
   CMYK and Lab documents are read through it, also those of still ones; the channel procedures then serve alpha
   channels and masks. Plain C. */
#ifndef TRIMWELL_API_ANIMATION_SUITE_H
#define TRIMWELL_API_ANIMATION_SUITE_H

#include "api/channel_procedures.h"

#define kVDAnimationSuiteName "Vandel Animation Suite for Plug-ins"
#define kVDAnimationSuiteVersion 1

/* What happens to a frame's pixels before the next one is drawn. The values are those of GIF. */
enum {
  kVDDisposalAutomatic = 0, /* whatever suits the next frame */
  kVDDisposalKeep = 1,
  kVDDisposalBackground = 2
};

/* Frames are counted from 0. A still document has one. */
typedef struct VDAnimationSuite {
  uint32_t size;
  uint32_t version;

  int32_t (*CountFrames)(void);
  int32_t (*GetCurrentFrame)(void);
  int32_t (*GetLoopCount)(void); /* how often it plays; 0 is forever */

  VDError (*GetFrameDelay)(int32_t frame, int32_t* hundredths); /* time it is shown, in hundredths of a second */
  VDError (*GetFrameDisposal)(int32_t frame, uint8_t* disposal);

  /* Reads the samples of one channel (kVDChannel…) of the flattened frame, as ReadPixels does for the document. For
     the transparency of an opaque frame `written` is empty. kVDErrorFrameStop when the user cancelled. */
  VDError (*ReadFramePixels)(int32_t frame, int32_t channel_type, const VDRect* area, const VDPixelMemory* memory,
                             VDRect* written);
} VDAnimationSuite;

#endif
