#pragma once

#include "export/plan/output_file_plan.h"

namespace Vireo {

// Lets a user interface look at an export's files, where they will finally lie. Each call may throw CancelException;
// until images are written, that leaves the disk as it was.
class TargetSaverUIHook {
 public:
  virtual ~TargetSaverUIHook() = default;

  virtual void DidPlanFiles(const OutputFilePlan&, const HTMLSettings&) {}  // before anybody asks about replacing
  virtual void WillWriteImages(const OutputFilePlan::Files&) {}
  virtual void DidWriteImages(const OutputFilePlan::Files&) {}
  virtual void WillWriteHtml(const OutputFilePlan::Files&) {}
};

}  // namespace Vireo
