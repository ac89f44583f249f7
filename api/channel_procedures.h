/* The document's channels and how their samples are read. Plain C. */
#ifndef TRIMWELL_API_CHANNEL_PROCEDURES_H
#define TRIMWELL_API_CHANNEL_PROCEDURES_H

#include "api/host_types.h"

enum {
  kVDImageModeBitmap = 0,
  kVDImageModeGray = 1,
  kVDImageModeIndexed = 2,
  kVDImageModeRGB = 3,
  kVDImageModeCMYK = 4,
  kVDImageModeMultichannel = 7,
  kVDImageModeDuotone = 8,
  kVDImageModeLab = 9,
  kVDImageModeGray16 = 10,
  kVDImageModeRGB16 = 11,
  kVDImageModeLab16 = 12,
  kVDImageModeCMYK16 = 13
};

enum {
  kVDChannelRed = 1,
  kVDChannelGreen = 2,
  kVDChannelBlue = 3,
  kVDChannelCyan = 4,
  kVDChannelMagenta = 5,
  kVDChannelYellow = 6,
  kVDChannelBlack = 7, /* also the channel of a grey document */
  kVDChannelLightness = 8,
  kVDChannelA = 9,
  kVDChannelB = 10,
  kVDChannelDuotone = 11,
  kVDChannelIndex = 12,
  kVDChannelBitmap = 13, /* 0 is black */
  kVDChannelTransparency = 16
};

typedef struct VDChannelPortBody* VDChannelPort;

typedef struct VDChannel {
  uint32_t size;
  uint32_t version;
  const struct VDChannel* next; /* null after the last */
  VDChannelPort port;
  int32_t type;     /* kVDChannel…; 0 for an alpha channel */
  int32_t alpha_id; /* an alpha channel's own number, which stays when channels are moved */
  const char* name; /* may be null, but not for an alpha channel */
} VDChannel;

/* The document as the editor has flattened its layers. Colours are not multiplied by the transparency. */
typedef struct VDDocument {
  uint32_t size;
  uint32_t version;
  const VDChannel* composite;    /* its colour channels */
  const VDChannel* transparency; /* 255 is opaque; null when all is */
  const VDChannel* alphas;       /* its alpha channels, in order; null without any */
} VDDocument;

/* Where samples go. The sample of column c and row r starts `r * row_bits + c * column_bits + bit_offset` bits behind
   `data`. Multiples of 8 throughout: `depth` is 8, whatever the depth of the document. */
typedef struct VDPixelMemory {
  void* data;
  int64_t row_bits;
  int32_t column_bits;
  int32_t bit_offset;
  int32_t depth;
} VDPixelMemory;

/* The editor would scale while it reads if the two differed. This plug-in gives the whole document twice. */
typedef struct VDScaling {
  VDRect source;
  VDRect destination;
} VDScaling;

typedef struct VDChannelProcs {
  uint32_t size;
  uint32_t version;

  /* Reads the samples of `area`, which lies inside the document, into memory whose first sample is the area's top left
     one. `written` says which part of the area was filled: all of it. */
  VDError (*ReadPixels)(VDChannelPort port, const VDScaling* scaling, const VDRect* area, const VDPixelMemory* memory,
                        VDRect* written);
} VDChannelProcs;

#endif
