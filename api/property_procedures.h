/* What the editor knows about the open document and about its own state, by four-letter key. Plain C. */
#ifndef TRIMWELL_API_PROPERTY_PROCEDURES_H
#define TRIMWELL_API_PROPERTY_PROCEDURES_H

#include "api/host_types.h"

/* The editor's signature: all properties below stand under it, with index 0. */
#define kVDSignature VD_CODE('7', 'Q', 'I', 'M')

/* A property has a simple value or a complex one, which is a handle. */
typedef struct VDPropertyProcs {
  uint32_t size;
  uint32_t version;

  /* Reads a property. Simple properties fill `simple`, complex ones `complex`; the other stays as it was, and either
     pointer may be null. The handle belongs to the caller, who disposes of it.
     A property that the editor doesn't know gives kVDErrorUnknownProperty and changes neither. Most have a default, and
     an editor needs none but kVDPropertyPlaying. A lack of memory or a cancel ends the run. */
  VDError (*Get)(VDCode signature, VDCode key, int32_t index, intptr_t* simple, VDHandle* complex);

  /* Sets a property. The editor copies the handle's bytes; the caller keeps the handle. One that doesn't keep slices
     answers kVDErrorUnknownProperty; of any other error the user is warned. */
  VDError (*Set)(VDCode signature, VDCode key, int32_t index, intptr_t simple, VDHandle complex);
} VDPropertyProcs;

/* Complex: the document's name, or its path when it is stored, as UTF-16 in native byte order, ended by a zero unit. */
#define kVDPropertyDocumentName VD_CODE('u', 'n', 'n', 'm')
/* Complex: title, caption, copyright and other texts as an IPTC record. */
#define kVDPropertyCaption VD_CODE('c', 'a', 'p', 't')
/* Complex: the title of the page, as UTF-16 like the name. Without it the page has the record's, which is cut short. */
#define kVDPropertyTitle VD_CODE('t', 'i', 't', 'l')
/* Complex, can be set: the slices drawn in the editor. Without any, it answers kVDErrorUnknownProperty; every other
   error but kVDErrorUnimplemented ends the run, so that no slices are lost. Numbers have 32 bits and are big-endian; a
   text is the number of its UTF-16 units, and these, 16 bits each:

     6, which is the version
     the document's edges: top, left, bottom, right
     a text, with which the names of images begin
     the number of slices, and for each:
       its ID, from 1
       its group: slices with the same number share their settings, also in the window. Its ID will do
       2, for a slice that the user drew
       its name, or an empty text
       1 for an image, 0 for text in its place
       its edges: left, top, right, bottom
       four texts: its link, the frame or window that this opens in, a message for the status line, and what stands for
         the image where none is shown
       one byte, 1
       the text that stands in place of an image, as HTML
       0, 0, 0: where the content lies across and down, and its background, as by default

   What the plug-in sets may have a newer form. Keep these bytes as they are, and give them back. */
#define kVDPropertySlices VD_CODE('s', 'l', 'c', 's')
/* Simple: ID of the slice selected in the editor, -1 for none. */
#define kVDPropertySelectedSliceID VD_CODE('s', 'l', 'i', 'd')
/* Simple: the number shown on that slice, -1 for none. */
#define kVDPropertySelectedSliceNumber VD_CODE('s', 'l', 'i', 'n')
/* Simple: 0 shows slices as lines only. */
#define kVDPropertySliceDisplay VD_CODE('s', 'l', 's', 'h')
/* Complex: colour of slice lines, three 16-bit big-endian values: red, green, blue, each 0 to 255. */
#define kVDPropertySliceLineColor VD_CODE('s', 'l', 'l', 'c')
/* Simple, 0 or 1: frames of an animation are cut down to what changed. */
#define kVDPropertyCropFrames VD_CODE('o', 'p', 'A', 'B')
/* Simple, 0 or 1: pixels that equal those of the frame before become transparent. */
#define kVDPropertyRemoveRedundantPixels VD_CODE('o', 'p', 'A', 'R')
/* Simple, 0, 1 or kVDConvertUnlessEmbedded, can be set: colours are converted to sRGB before they are optimised.
   Without an answer the user's choice in the window holds, and kVDConvertUnlessEmbedded while there is none. When a
   window ends, and not by a cancel, it is set to what held there last. */
#define kVDPropertyConvertToSRGB VD_CODE('c', 's', 'r', 'g')
#define kVDConvertUnlessEmbedded 2 /* unless every image carries the document's colour profile */
/* Simple: the read port (VDChannelPort) of the mask that shows where texts and vectors are, or those alone. */
#define kVDPropertyTextAndVectorMask VD_CODE('c', 'b', 'o', 'a')
#define kVDPropertyTextMask VD_CODE('c', 'b', 'o', 't')
#define kVDPropertyVectorMask VD_CODE('c', 'b', 'o', 'v')
/* Simple: not 0 when recorded settings apply to the open document, as in a replay. Otherwise the recording's page,
   scale and slices are ignored. */
#define kVDPropertyPlaying VD_CODE('p', 'l', 'i', 'p')
/* Simple: not 0 when the settings stored in the document were copied from another one. Edits of colours stay with the
   pictures that they were made for. */
#define kVDPropertyCopiedSettings VD_CODE('c', 'p', 's', 't')
/* Simple, only set, as the document keeps its settings: how often the animation plays, if the user has chosen that in
   the window; 0 is forever. */
#define kVDPropertyLoopCount VD_CODE('l', 'o', 'o', 'p')
/* Complex, only set: a recorded save whose slices have different settings. First the slice whose settings the recording
   holds, then those that have others, named as in kVDKeySelectedSlices: numbers of 32 bits, big-endian. */
#define kVDPropertyRecordedSlices VD_CODE('s', 'l', 'r', 'c')
/* Simple, only set: not 0 when colours were edited one by one, and the recording doesn't hold that. */
#define kVDPropertyEditedColors VD_CODE('c', 'l', 'e', 'd')
/* Complex, only set, before a save: the path of the picture behind the page, which no file of the save may replace. */
#define kVDPropertyPageBackground VD_CODE('b', 'k', 'i', 'm')
/* Complex, only set, before a save: the slice of each image, named as in kVDKeySelectedSlices, and its format, as
   kVDKeyFormat has it. Numbers of 32 bits, big-endian. */
#define kVDPropertyImageFormats VD_CODE('i', 'm', 'f', 'm')
/* Simple, only set, before a save: not 0 when the user has typed the folder for images in this window. Otherwise the
   document has named it, and may come from anybody. */
#define kVDPropertyTypedImageFolder VD_CODE('i', 'm', 'f', 'd')
/* Simple, only set, before a save: not 0 when the user has changed the output settings in this window. */
#define kVDPropertyChangedOutput VD_CODE('o', 'u', 't', 'c')
/* Simple, can be set: the plug-in wants a busy pointer while it works. */
#define kVDPropertyBusyPointer VD_CODE('w', 't', 'c', 'h')
/* Simple: not 0 when tool tips are shown. */
#define kVDPropertyToolTips VD_CODE('t', 'l', 't', 'p')

#endif
