#pragma once

#include "target_settings/mixed_settings.h"
#include "target_settings/optimization_settings.h"

// How a window has left each format, for those who go back to it.
class FormatMemory {
 public:
  void Note(const CMixedOptimizationSettings& settings);
  // A group finds its format as it was left there, with what it has had since in formats that share it. One that is new
  // to it gets it as another group was left last, without edits of colours, or else as the user's settings have it.
  TargetSettings Find(SliceGroupID group, FileFormat format) const;
  void KeepOnly(const COptimizationSettings& settings);  // the number of a group that is gone may be given to another

 private:
  std::map<SliceGroupID, std::vector<TargetSettings>> of_groups_;  // one for each format, the last one at the end
  std::map<FileFormat, TargetSettings> last_;
};
