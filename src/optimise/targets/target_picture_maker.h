#pragma once

#include <span>
#include <vector>

#include "optimise/targets/files/target_file_maker.h"
#include "optimise/targets/indexed_target_maker.h"
#include "optimise/targets/target_result_cache.h"

// Answers requests for pictures of any format: from the cache, or else each by the road of its format.
class TargetPictureMaker {
 public:
  TargetPictureMaker(CSrcBufferCache& source, IndexedTargetMaker& indexed, TargetFileMaker& files,
                     TargetResultCache& results)
      : source_(source), indexed_(indexed), files_(files), results_(results) {}

  // One for each request, none of which asks for browser dither. What is finished before a cancel stays in the cache.
  std::vector<TargetResultRef> MakeTargets(std::span<const TargetRequest> requests, const FileExtras& extras,
                                           LProgressScope* progress);

 private:
  // A picture that is still to be made, and where it belongs.
  struct Order {
    const TargetRequest& request;
    TargetResultRef& result;
  };

  void MakeIndexed(std::span<const Order> orders, LProgressScope& progress);
  TargetResultRef MakeWithTrail(const TargetRequest& request, LProgressScope& progress);
  void MakeLossless(std::span<const Order> orders, LProgressScope& progress);
  void MakeFromFiles(std::span<const Order> orders, const FileExtras& extras, LProgressScope& progress);

  CSrcBufferCache& source_;
  IndexedTargetMaker& indexed_;
  TargetFileMaker& files_;
  TargetResultCache& results_;
};
