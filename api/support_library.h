/* The maker's support library, which hands out procedures by name. An editor may have it loaded. Plain C. */
#ifndef TRIMWELL_API_SUPPORT_LIBRARY_H
#define TRIMWELL_API_SUPPORT_LIBRARY_H

#include <stdint.h>

typedef void (*ZUZProc)(void); /* to be cast to its own type */
typedef struct ZUZErrorBody* ZUZErrorRef;
typedef struct ZUZObjectBody* ZUZObjectRef;
typedef struct ZUZAtomBody* ZUZAtom;

/* Null for what the library doesn't have. */
typedef ZUZProc (*ZUZRegistrationProc)(const char* interface_name, const char* short_name, const char* full_name);

/* The library's two symbols. A start that fails answers null; a stop answers how many starts are left. */
typedef ZUZRegistrationProc ZUZStartProc(int32_t a, int32_t b, int32_t, int32_t, int32_t, int32_t, int32_t c,
                                         int32_t start_count);
typedef int32_t ZUZStopProc(void);

/* The generation: a word that changes whenever an interface is taken away. */
typedef const uint32_t* ZUZGetUnregisterCountAddrProc(void);

/* Errors are counted; one that a procedure answers belongs to the caller. */
typedef ZUZErrorRef ZUZNewErrorProc(const char* message, const char* component, int32_t id);
typedef ZUZErrorRef ZUZGetCoreErrorProc(int32_t which);
typedef void ZUZErrorCountProc(ZUZErrorRef error);       /* AddRef and Release */
typedef const char* ZUZErrorTextProc(ZUZErrorRef error); /* GetErrorMessage and GetComponent */
typedef int32_t ZUZErrorGetIDProc(ZUZErrorRef error);

typedef ZUZAtom ZUZNewStringAtomProc(const char* text); /* null without memory */
typedef void ZUZDeleteStringAtomProc(ZUZAtom atom);

/* An optional method that the object lacks is null, and no error. */
typedef ZUZErrorRef ZUZGetMethodProc(ZUZObjectRef object, ZUZAtom short_name, ZUZAtom full_name, uint8_t is_optional,
                                     ZUZProc* method);

#endif
