/* What a recorded export consists of: the keys of its action descriptor, and the codes of its values. What a recording
   leaves out is as by default; what its format doesn't use is passed over. Plain C.

   The records that an earlier export left in the document (resource_procedures.h) come before the defaults: matte and
   transparency stay, and what GIF, PNG-8 and WBMP have in common; everything when the recording names no format.
   Several slices then keep all settings that they have, whatever is recorded. Without these records each export is as
   recorded.

   A recording that only remembers is laid over what each selected slice has; over what all have when it says that it
   isn't for selected slices only. When it says that it is, Save in a window begins with these slices. */
#ifndef TRIMWELL_API_EXPORT_KEYS_H
#define TRIMWELL_API_EXPORT_KEYS_H

#include "api/host_types.h"

/* The save. */
#define kVDKeyOperation VD_CODE('O', 'p', ' ', ' ')           /* enumerated: kVDOperation…; without it a save */
#define kVDKeyDestination VD_CODE('I', 'n', ' ', ' ')         /* alias: a file, or a folder; see below */
#define kVDKeyDestinationIsFolder VD_CODE('D', 'I', 'D', 'r') /* Boolean; the file is then named after the document */
#define kVDKeyDestinationIsAsked VD_CODE('D', 'I', 'A', 's')  /* Boolean; see below */
#define kVDKeyHorizontalScale VD_CODE('H', 'S', 'c', 'l')     /* unit float, in percent */
#define kVDKeyVerticalScale VD_CODE('V', 'S', 'c', 'l')       /* unit float, in percent */
#define kVDKeySaveHTML VD_CODE('S', 'H', 'T', 'M')            /* Boolean: with a page around the images */
#define kVDKeySaveImages VD_CODE('S', 'I', 'm', 'g')          /* Boolean */
#define kVDKeySelectedSlicesOnly VD_CODE('S', 'S', 'S', 'O')  /* Boolean */
#define kVDKeySelectedSlices VD_CODE('S', 'S', 'L', 't')      /* list of integers: IDs; -N: the automatic slice N */

/* The folder must exist, also that of a file. The images of several slices go into a folder `images` there, under the
   slices' names; the file's name is that of the page, and of slices without one. Blanks in names become hyphens.

   A window proposes only the folder, since a recorded name was another document's. An editor that knows better says
   that the name is asked for, and then it is proposed, too. */

/* The settings of each image. */
#define kVDKeyFormat VD_CODE('F', 'm', 't', ' ')       /* enumerated: kVDFormat… */
#define kVDKeyAnyFormat VD_CODE('F', 'm', 't', 'A')    /* list of integers: kVDFormat…; see below */
#define kVDKeyFirstFormat VD_CODE('F', 'm', 't', '1')  /* enumerated: kVDFormat…; see below */
#define kVDKeyInterlaced VD_CODE('I', 'n', 't', 'r')   /* Boolean */
#define kVDKeyTransparency VD_CODE('T', 'r', 'n', 's') /* Boolean */
#define kVDKeyMatte VD_CODE('M', 't', 't', ' ')        /* Boolean: what is half transparent is laid on this colour */
#define kVDKeyMatteRed VD_CODE('M', 't', 't', 'R')     /* integer, 0 to 255 */
#define kVDKeyMatteGreen VD_CODE('M', 't', 't', 'G')   /* integer, 0 to 255 */
#define kVDKeyMatteBlue VD_CODE('M', 't', 't', 'B')    /* integer, 0 to 255 */

/* A recording without a format leaves each slice its own. It can list those that go with its other settings: a slice of
   another format then takes the first of them.

   An editor that knows which format suits the picture can name it as the first one: where no other is asked for or
   stored, it holds until the user has chosen a format in the window. */

/* Of GIF and PNG-8. WBMP is dithered too. */
#define kVDKeyReduction VD_CODE('R', 'e', 'd', 'A')          /* enumerated: kVDReduction… */
#define kVDKeyNamedPalette VD_CODE('F', 'B', 'P', 'l')       /* text: the name of one of the user's colour tables */
#define kVDKeyCustomPalette VD_CODE('K', 'Q', 'C', 'P')      /* data: kVDCustomPaletteBytes */
#define kVDKeyAutoReduce VD_CODE('A', 'u', 'R', 'd')         /* Boolean: fewer colours where fewer do */
#define kVDKeyColors VD_CODE('N', 'C', 'o', 'l')             /* integer, 2 to 256 */
#define kVDKeyWebShift VD_CODE('W', 'e', 'b', 'S')           /* integer, 0 to 100 */
#define kVDKeyDither VD_CODE('D', 't', 'h', 'r')             /* enumerated: kVDDither… */
#define kVDKeyDitherAmount VD_CODE('D', 't', 'h', 'A')       /* integer, 0 to 100 */
#define kVDKeyTransparencyDither VD_CODE('T', 'D', 't', 'h') /* enumerated: kVDDither… */
#define kVDKeyTransparencyDitherAmount VD_CODE('T', 'D', 't', 'A') /* integer, 0 to 100 */
#define kVDKeyLossy VD_CODE('L', 'o', 's', 's')                    /* integer, 0 to 100; GIF alone */

/* Of JPEG. */
#define kVDKeyQuality VD_CODE('Q', 'l', 't', 'y')      /* integer, 0 to 100; 70 is about 91 in libjpeg */
#define kVDKeyOptimized VD_CODE('O', 'p', 't', 'm')    /* Boolean */
#define kVDKeyPasses VD_CODE('P', 'a', 's', 's')       /* integer: above 1 is progressive */
#define kVDKeyBlur VD_CODE('b', 'l', 'u', 'r')         /* float, 0 to 2 */
#define kVDKeyEmbedProfile VD_CODE('E', 'I', 'C', 'C') /* Boolean */

/* A setting can follow an alpha channel, which is named, and the places of texts and vectors. An empty name ends that.
   The floor is its value where the channel is black; the strength is that value as the user reads it, and isn't read
   back. */
#define kVDKeyReductionChannel VD_CODE('R', 'C', 'h', 'N')          /* text */
#define kVDKeyReductionEmphasizeText VD_CODE('R', 'C', 'h', 'T')    /* Boolean */
#define kVDKeyReductionEmphasizeVectors VD_CODE('R', 'C', 'h', 'V') /* Boolean */
#define kVDKeyDitherChannel VD_CODE('D', 'C', 'h', 'N')             /* text */
#define kVDKeyDitherFloor VD_CODE('D', 'C', 'h', 'S')               /* integer, 0 to 100 */
#define kVDKeyDitherStrength VD_CODE('D', 'C', 'U', 'I')            /* integer, 0 to 100 */
#define kVDKeyDitherEmphasizeText VD_CODE('D', 'C', 'h', 'T')       /* Boolean */
#define kVDKeyDitherEmphasizeVectors VD_CODE('D', 'C', 'h', 'V')    /* Boolean */
#define kVDKeyLossyChannel VD_CODE('L', 'C', 'h', 'N')              /* text */
#define kVDKeyLossyFloor VD_CODE('L', 'C', 'h', 'S')                /* integer, 0 to 100 */
#define kVDKeyLossyStrength VD_CODE('L', 'C', 'U', 'I')             /* integer, 0 to 100 */
#define kVDKeyLossyEmphasizeText VD_CODE('L', 'C', 'h', 'T')        /* Boolean */
#define kVDKeyLossyEmphasizeVectors VD_CODE('L', 'C', 'h', 'V')     /* Boolean */
#define kVDKeyQualityChannel VD_CODE('Q', 'C', 'h', 'N')            /* text */
#define kVDKeyQualityFloor VD_CODE('Q', 'C', 'h', 'S')              /* integer, 0 to 100 */
#define kVDKeyQualityStrength VD_CODE('Q', 'C', 'U', 'I')           /* integer, 0 to 100 */
#define kVDKeyQualityEmphasizeText VD_CODE('Q', 'C', 'h', 'T')      /* Boolean */
#define kVDKeyQualityEmphasizeVectors VD_CODE('Q', 'C', 'h', 'V')   /* Boolean */

/* A colour table: how many colours it has (32 bits), 256 colours as 0xAARRGGBB, and one byte that says whether they are
   exact; big-endian. Beside a name it holds the colours that were meant, since others may have no table of that name,
   or another one. */
#define kVDCustomPaletteBytes (4 + 256 * 4 + 1)

/* Enumerated values: each kind has a type and its values. */
#define kVDTypeFormat VD_CODE('K', 'Q', 'F', 'm')
#define kVDFormatGIF VD_CODE('G', 'I', 'F', 'f')
#define kVDFormatJPEG VD_CODE('J', 'P', 'E', 'G')
#define kVDFormatPNG8 VD_CODE('P', 'N', 'G', '8')
#define kVDFormatPNG24 VD_CODE('P', 'N', '2', '4')
#define kVDFormatWBMP VD_CODE('W', 'B', 'M', 'P')

#define kVDTypeDither VD_CODE('K', 'Q', 'D', 't')
#define kVDDitherNone VD_CODE('N', 'o', 'n', 'e')
#define kVDDitherDiffusion VD_CODE('D', 'f', 's', 'n')
#define kVDDitherPattern VD_CODE('P', 't', 'r', 'n')
#define kVDDitherWhiteNoise VD_CODE('W', 'N', 'o', 'i')
#define kVDDitherNoise VD_CODE('B', 'N', 'o', 'i')

#define kVDTypeReduction VD_CODE('K', 'Q', 'R', 'd')
#define kVDReductionAdaptive VD_CODE('A', 'd', 'p', 't')
#define kVDReductionSelective VD_CODE('S', 'l', 't', 'v')
#define kVDReductionPerceptual VD_CODE('P', 'r', 'c', 'p')
#define kVDReductionMac VD_CODE('M', 'c', 'n', 'S')
#define kVDReductionWindows VD_CODE('W', 'n', 'd', 'S')
#define kVDReductionWeb VD_CODE('W', 'e', 'b', ' ')
#define kVDReductionCustom VD_CODE('C', 'u', 's', 't')
#define kVDReductionFile VD_CODE('F', 'l', 'B', 's')

#define kVDTypeOperation VD_CODE('T', 'M', 'O', 'p')
#define kVDOperationSave VD_CODE('O', 'p', 'S', 'a')
#define kVDOperationRemember VD_CODE('O', 'p', 'R', 'e')

/* The key, type and value that send the document on to the web-graphics editor have names instead of codes, for
   TypeIDFromStringID. */
#define kVDJumpKeyName "jumpto"
#define kVDJumpTypeName "jumpToDestination"
#define kVDJumpValueName "editInCoppice"

#endif
