#pragma once

#include <map>
#include <string>
#include <vector>

#include "html/page/output_file_key.h"

// How a page refers to an image file that the save has planned.
struct StateImageRecord {
  std::u16string js_name;         // its name for style sheets and scripts, unique in the page
  std::u16string url;             // relative to the page, escaped
  std::u16string xmp_url;         // likewise, of the file that holds its metadata; empty when there is none
  bool preload = false;           // the page loads it before a script shows it
  bool script_target = false;     // of a normal look: a script swaps this image
  bool half_transparent = false;  // where it would overlap its neighbours
};

using StateImageTable = std::map<OutputFileKey, StateImageRecord>;

// The records in which a flag is set, in the order of their keys.
inline std::vector<StateImageRecord> CollectRecords(const StateImageTable& images, bool StateImageRecord::*flag) {
  std::vector<StateImageRecord> records;
  for (const auto& [key, record] : images)
    if (record.*flag) records.push_back(record);
  return records;
}

inline auto CollectPreload(const StateImageTable& images) { return CollectRecords(images, &StateImageRecord::preload); }
inline auto CollectScriptTargets(const StateImageTable& images) {
  return CollectRecords(images, &StateImageRecord::script_target);
}
inline bool AnyPreload(const StateImageTable& images) { return !CollectPreload(images).empty(); }
inline bool AnyScriptTarget(const StateImageTable& images) { return !CollectScriptTargets(images).empty(); }
