#pragma once

#include <span>

// The names under which the support library has its procedures, each list in the order of its table.

struct ProcName {
  const char* short_name;
  const char* full_name;
};

namespace support_interfaces {

enum CoreProc { kRegisterProcAddress, kReportError, kUnregisterInterface, kGetUnregisterCountAddr, kIsMultiThreaded };
inline constexpr const char* kCoreNames[] = {"ZUZRegisterProcAddress", "ZUZReportError", "ZUZUnregisterInterface",
                                             "ZUZGetUnregisterCountAddr", "ZUZIsMultiThreaded"};

inline constexpr ProcName kContainerProcs[] = {
    {"NewFullContainer", "ZUZNewFullContainerV5Proc"},
    {"NewContainer", "ZUZNewContainerV2Proc"},
    {"CloneContainer", "ZUZCloneContainerProc"},
    {"AddRef", "ZUZAddRefContainerV2Proc"},
    {"Release", "ZUZReleaseContainerProc"},
    {"DecrementWithoutDelete", "ZUZDecrementWithoutDeleteProc"},
    {"DeleteUnownedContainer", "ZUZDeleteUnownedContainerProc"},
    {"RegisterInterface", "ZUZRegisterInterfaceV2Proc"},
    {"RegisterInstance", "ZUZRegisterInstanceV2Proc"},
    {"GetMethod", "ZUZGetMethodV3Proc"},
    {"GetParentMethod", "ZUZGetParentMethodV2Proc"},
    {"GetInstance", "ZUZGetInstanceProc"},
    {"NGetInstance", "ZUZNGetInstanceProc"},
    {"GetSignature", "ZUZGetSignatureProc"},
    {"DebugGetRefCountAddr", "ZUZGetRefCountAddrProc"},
    {"GetOffsetToPrimaryInstance", "ZUZGetOffsetToPrimaryInstProc"},
};
inline constexpr ProcName kErrorProcs[] = {
    {"NewError", "ZUZNewErrorProc"},
    {"GetCoreError", "ZUZGetCoreErrorProc"},
    {"AddRef", "ZUZErrorAddRefProcV2"},
    {"Release", "ZUZErrorReleaseProc"},
    {"GetErrorMessage", "ZUZErrorGetMessageProc"},
    {"GetComponent", "ZUZErrorGetComponentProc"},
    {"GetID", "ZUZErrorGetIDProc"},
    {"GetErrorInfo", "ZUZGetErrorInfoProc"},
};
inline constexpr ProcName kStringProcs[] = {
    {"NewStringAtom", "ZUZNewStringAtomProc"},
    {"DeleteStringAtom", "ZUZDeleteStringAtomProc"},
    {"GetCString", "ZUZGetCStringProc"},
    {"AddRef", "ZUZAddRefStringAtomProc"},
};
inline constexpr ProcName kMemoryProcs[] = {
    {"Alloc", "ZUZMemAllocProc"},
    {"Realloc", "ZUZMemReallocProc"},
    {"Free", "ZUZMemFreeProc"},
    {"GetBlockSize", "ZUZMemGetBlockSizeProc"},
};

// In the order in which they are bound.
enum Interface { kContainer, kError, kString, kMemory };
inline constexpr struct {
  const char* name;
  std::span<const ProcName> procs;
} kInterfaces[] = {
    {"ZUZContainerInterface", kContainerProcs},
    {"ZUZErrorInterface", kErrorProcs},
    {"ZUZStringInterface", kStringProcs},
    {"ZUZMemoryInterface", kMemoryProcs},
};

// Methods, which every object of a kind has of its own.
inline constexpr ProcName kDataStoreMethods[] = {{"GetBlock", "ZUZDataStoreGetBlockProcV2"}};
inline constexpr ProcName kSizedDataStoreMethods[] = {{"GetSize", "ZUZSizedDataStoreGetSizeProc"}};
inline constexpr ProcName kDataBlockStreamMethods[] = {{"GetNextBlock", "ZUZDataBlockStreamGetNextBlockProc"},
                                                       {"Rewind", "ZUZDataBlockStreamRewindProc"}};

}  // namespace support_interfaces
