// The interface is C: another compiler than ours must be able to build an editor or a plug-in with it.
#include <stddef.h>

#include "api/host_interface.h"

#define SIZE_COMES_FIRST(type) \
  _Static_assert(offsetof(type, size) == 0 && offsetof(type, version) == 4, #type " starts with size and version")

SIZE_COMES_FIRST(VDAboutRecord);
SIZE_COMES_FIRST(VDActionControlSuite);
SIZE_COMES_FIRST(VDAnimationSuite);
SIZE_COMES_FIRST(VDBasicSuite);
SIZE_COMES_FIRST(VDBufferProcs);
SIZE_COMES_FIRST(VDChannel);
SIZE_COMES_FIRST(VDChannelProcs);
SIZE_COMES_FIRST(VDColorRequest);
SIZE_COMES_FIRST(VDColorSpaceSuite);
SIZE_COMES_FIRST(VDDescriptorParameters);
SIZE_COMES_FIRST(VDDescriptorSuite);
SIZE_COMES_FIRST(VDDocument);
SIZE_COMES_FIRST(VDExportRecord);
SIZE_COMES_FIRST(VDHandleProcs);
SIZE_COMES_FIRST(VDListSuite);
SIZE_COMES_FIRST(VDPropertyProcs);
SIZE_COMES_FIRST(VDResourceProcs);

_Static_assert(sizeof(VDRect) == 16, "four 32-bit edges");
_Static_assert(sizeof(VDColor8) == 4, "colours lie side by side");

VDCode CodeOfCInterface(void) { return VD_CODE('F', 'm', 't', ' '); }
