#include "plugin/editor/host_suites.h"

TSuite<VDHandleSuite>& GetHandleSuite() {
  static TSuite<VDHandleSuite> suite(kVDHandleSuiteName, kVDHandleSuiteVersion, {sizeof(VDHandleSuite)});
  return suite;
}

TSuite<VDDescriptorSuite>& GetDescriptorSuite() {
  // We never list a recording.
  constexpr ProcedureTable kDescriptorTable = {sizeof(VDDescriptorSuite), offsetof(VDDescriptorSuite, GetCount),
                                               offsetof(VDDescriptorSuite, GetInteger)};
  static TSuite<VDDescriptorSuite> suite(kVDDescriptorSuiteName, kVDDescriptorSuiteVersion, kDescriptorTable);
  return suite;
}

TSuite<VDListSuite>& GetListSuite() {
  static TSuite<VDListSuite> suite(kVDListSuiteName, kVDListSuiteVersion, {sizeof(VDListSuite)});
  return suite;
}

TSuite<VDActionControlSuite>& GetActionControlSuite() {
  static TSuite<VDActionControlSuite> suite(kVDActionControlSuiteName, kVDActionControlSuiteVersion,
                                            {sizeof(VDActionControlSuite)});
  return suite;
}

TSuite<VDColorSpaceSuite>& GetColorSpaceSuite() {
  static TSuite<VDColorSpaceSuite> suite(kVDColorSpaceSuiteName, kVDColorSpaceSuiteVersion,
                                         {sizeof(VDColorSpaceSuite)});
  return suite;
}

const VDAnimationSuite* FindAnimationSuite() {
  static TSuite<VDAnimationSuite> suite(kVDAnimationSuiteName, kVDAnimationSuiteVersion, {sizeof(VDAnimationSuite)});
  return suite.TryAutoAcquire() ? suite.operator->() : nullptr;
}
