#include "api/basic_suite.h"

#include <string_view>

#include "host/suites/procedures.h"
#include "host/suites/window_library.h"

namespace {

struct Suite {
  std::string_view name;
  int32_t version;
  const void* table;
};

const Suite kSuites[] = {
    {kVDHandleSuiteName, kVDHandleSuiteVersion, &kHandleProcs},
    {kVDDescriptorSuiteName, kVDDescriptorSuiteVersion, &kDescriptorSuite},
    {kVDListSuiteName, kVDListSuiteVersion, &kListSuite},
    {kVDActionControlSuiteName, kVDActionControlSuiteVersion, &kActionControlSuite},
    {kVDColorSpaceSuiteName, kVDColorSpaceSuiteVersion, &kColorSpaceSuite},
    {kVDAnimationSuiteName, kVDAnimationSuiteVersion, &kAnimationSuite},
};

const void* FindSuite(const char* name, int32_t version) {
  for (const Suite& suite : kSuites)
    if (suite.name == name && suite.version == version) return suite.table;
  return FindSuiteOfWindow(name, version);
}

VDError AcquireSuite(const char* name, int32_t version, const void** table) {
  *table = FindSuite(name, version);
  if (*table == nullptr) return kVDErrorSuiteNotFound;
  CountHeldObject(1);
  return kVDNoError;
}

VDError ReleaseSuite(const char* name, int32_t version) {
  if (FindSuite(name, version) == nullptr) return kVDErrorSuiteNotFound;
  CountHeldObject(-1);
  return kVDNoError;
}

}  // namespace

const VDBasicSuite kBasicSuite = {kSizeOf<VDBasicSuite>, 1, AcquireSuite, ReleaseSuite};
