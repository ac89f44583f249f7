#pragma once

#include "target_settings/mixed_settings.h"
#include "target_settings/optimization_settings.h"

// How a window has left each format, for those who go back to it.
class FormatMemory {
 public:
  void Note(const CMixedOptimizationSettings& settings);
  // A group finds its format as it was left there, and its last palette, whichever format that was for. One that is new
  // to it gets it as another group was left last, without edits of colours, or else as the user's settings have it.
  TargetSettings Find(SliceGroupID group, FileFormat format) const;
  void KeepOnly(const COptimizationSettings& settings);  // the number of a group that is gone may be given to another

 private:
  std::map<SliceGroupID, std::map<FileFormat, TargetSettings>> of_groups_;
  CMixedOptimizationSettings::Entries palettes_;  // the last settings of each group that had one
  std::map<FileFormat, TargetSettings> last_;
};
