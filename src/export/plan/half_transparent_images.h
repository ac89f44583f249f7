#pragma once

#include <map>

#include "html/page/output_file_key.h"
#include "imaging/pixels/tiles/channel.h"
#include "optimise/targets/target_regions.h"

class CImageDocData;
class CTargetManager;

// Finds the images that are mostly half-transparent where they would overlap their neighbours. The format doesn't tell:
// a PNG-24 may hold an opaque picture, or one that is soft at its edges only.
class HalfTransparentImages {
 public:
  // Both must outlive it. The manager is the document's.
  HalfTransparentImages(const CImageDocData& document, CTargetManager& manager)
      : document_(document), manager_(manager) {}

  bool Contain(const OutputFileKey& key);

 private:
  const Tamarind::Channel& GetOpacity(const TargetFrame& frame);

  const CImageDocData& document_;
  CTargetManager& manager_;
  std::map<TargetFrame, Tamarind::Channel> opacities_;  // all cells of a group are cut out of the same picture
};
