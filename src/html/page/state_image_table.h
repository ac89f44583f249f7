#pragma once

#include <map>
#include <string>

#include "html/page/output_file_key.h"

// How a page refers to an image file that the save has planned.
struct StateImageRecord {
  std::u16string js_name;  // its name for style sheets and scripts, unique in the page
  std::u16string url;      // relative to the page, escaped
  std::u16string xmp_url;  // likewise, of the file that holds its metadata; empty when there is none
};

using StateImageTable = std::map<OutputFileKey, StateImageRecord>;
