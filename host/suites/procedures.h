// The editor's procedure tables, each answered in the source file of the same name.
#pragma once

#include "api/host_interface.h"
#include "host/actions/action_descriptor.h"
#include "host/documents/document.h"
#include "host/suites/session.h"

extern const VDBasicSuite kBasicSuite;
extern const VDHandleProcs kHandleProcs;
extern const VDBufferProcs kBufferProcs;
extern const VDPropertyProcs kPropertyProcs;
extern const VDResourceProcs kResourceProcs;
extern const VDChannelProcs kChannelProcs;
extern const VDDescriptorSuite kDescriptorSuite;
extern const VDListSuite kListSuite;
extern const VDActionControlSuite kActionControlSuite;
extern const VDColorSpaceSuite kColorSpaceSuite;
extern const VDAnimationSuite kAnimationSuite;

// Only for a session with a window.
extern const VDSaveProcs kSaveProcs;
VDError AnswerColorRequest(VDColorRequest* request);
VDError DisplayPixels(const VDPixelMap* map, const VDRect* source, int32_t row, int32_t column, void* drawer);

// Size and version of a table, which come first in each.
template <typename Table>
constexpr uint32_t kSizeOf = uint32_t(sizeof(Table));

// A new handle that the plug-in disposes of.
VDHandle MakeHandle(Bytes bytes);

// How many handles, buffers, descriptors and lists plug-ins still hold, and how many suites they haven't released.
int CountHeldObjects();
void CountHeldObject(int change);

// The port of one channel (kVDChannel…) of a picture.
VDChannelPortBody MakePort(const Picture& picture, int32_t channel_type);

// Copies the part of `area` that lies in the document; `written` says which.
VDError ReadSamples(const VDChannelPortBody& port, const VDRect& area, const VDPixelMemory& memory, VDRect* written);

struct VDDescriptorBody {
  EditorDescriptor items;
};

struct VDListBody {
  ActionList values;
};

// Objects that plug-ins make and free.
template <typename Object>
VDError MakeObject(Object** object) {
  return Guard([&] {
    *object = new Object();
    CountHeldObject(1);
  });
}

template <typename Object>
VDError FreeObject(Object* object) {
  if (object == nullptr) return kVDErrorBadParameter;
  delete object;
  CountHeldObject(-1);
  return kVDNoError;
}
