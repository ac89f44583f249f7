#pragma once

#include <cstdint>
#include <string>
#include <vector>

// One layer of the editor's document as a positioned image of the page.
struct CCSSLayerInfo {
  int32_t number = 0;
  std::string name;
  bool exported = false;
  bool second_flag = false;  // kept together with `exported`

  friend bool operator==(const CCSSLayerInfo&, const CCSSLayerInfo&) = default;
};

// Which layers of the editor's document a page shows one by one. Only editors that hand their layers over enable it;
// with any other a page shows the flattened document.
struct CCSSLayersSettings {
  bool enabled = false;
  std::vector<CCSSLayerInfo> layers;

  friend bool operator==(const CCSSLayersSettings&, const CCSSLayersSettings&) = default;
};
