#include "plugin/editor/host_suites.h"

TSuite<VDHandleSuite>& GetHandleSuite() {
  static TSuite<VDHandleSuite> suite(kVDHandleSuiteName, kVDHandleSuiteVersion);
  return suite;
}

TSuite<VDDescriptorSuite>& GetDescriptorSuite() {
  static TSuite<VDDescriptorSuite> suite(kVDDescriptorSuiteName, kVDDescriptorSuiteVersion);
  return suite;
}

TSuite<VDListSuite>& GetListSuite() {
  static TSuite<VDListSuite> suite(kVDListSuiteName, kVDListSuiteVersion);
  return suite;
}

TSuite<VDActionControlSuite>& GetActionControlSuite() {
  static TSuite<VDActionControlSuite> suite(kVDActionControlSuiteName, kVDActionControlSuiteVersion);
  return suite;
}

TSuite<VDColorSpaceSuite>& GetColorSpaceSuite() {
  static TSuite<VDColorSpaceSuite> suite(kVDColorSpaceSuiteName, kVDColorSpaceSuiteVersion);
  return suite;
}

const VDAnimationSuite* FindAnimationSuite() {
  static TSuite<VDAnimationSuite> suite(kVDAnimationSuiteName, kVDAnimationSuiteVersion);
  return suite.TryAutoAcquire() ? suite.operator->() : nullptr;
}
