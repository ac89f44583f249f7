#pragma once

#include <memory>
#include <optional>
#include <span>
#include <vector>

#include "optimise/keyed_cache.h"
#include "optimise/targets/indexed_target.h"
#include "optimise/targets/palettes/color_table_maker.h"
#include "optimise/targets/palettes/histogram_cache.h"
#include "optimise/targets/palettes/pinned_colors.h"
#include "optimise/targets/target_request.h"
#include "optimise/targets/target_result_cache.h"

// Makes the palettes and pictures of indexed targets, from the frames of a document on, and keeps what every stage
// found out.
class IndexedTargetMaker {
 public:
  IndexedTargetMaker(CSrcBufferCache& source, ZoneChannelCache& zones, TargetResultCache& results)
      : source_(source),
        zones_(zones),
        results_(results),
        histograms_(source, zones),
        pinned_colors_(histograms_),
        tables_(histograms_, pinned_colors_) {}

  // The same for all frames of a target.
  const CHistogram& MakeHistogram(const TargetRequest& request);
  EditedColorTable MakeColorTable(const TargetRequest& request, LProgressScope* progress);
  std::optional<EditedColorTable> PeekColorTable(const TargetRequest& request) const;

  // The picture as entries of its final table. A frame of an animation may need those before it, back to the last that
  // is known.
  TargetResultRef MakeTarget(const TargetRequest& request, LProgressScope* progress);
  // Makes as many pictures ahead as can be kept.
  void MakeSideBySide(std::span<const TargetRequest> requests, LProgressScope* progress);

  // These drop stages; the pictures belong to their cache.
  void Invalidate(const ChangeTest& is_touched);
  void Trim();
  void Clear();

 private:
  HistogramKey MakeHistogramKey(const TargetRequest& request);
  HistogramKey PeekHistogramKey(const TargetRequest& request) const;
  std::shared_ptr<const CNearestColorCache> GetSearch(const ColorTable& table, const GRegion& region);
  std::shared_ptr<const CInverseColorMap> GetSharedInverseColorMap(const ColorTable& table);
  AnimationContext MakeAnimationContext(const TargetRequest& request, const HistogramKey& key,
                                        const EditedColorTable& tables, TargetResultRef previous);
  IndexedTargetSource PrepareTarget(const TargetRequest& request, TargetResultRef previous, LProgressScope* progress);

  // A picture that is still to be made. Frames that follow from each other share the newest of them.
  struct Order {
    TargetRequest request;
    std::shared_ptr<TargetResultRef> newest;
  };

  std::vector<Order> ListOrders(std::span<const TargetRequest> requests) const;
  void DropWhatWontStay(std::vector<Order>& orders) const;
  void MakeInTurn(std::span<const Order> orders, LProgressScope* progress);
  void MakePalettes(std::span<const Order> orders);
  void MakeBatch(std::span<const Order> orders, LProgressScope& progress);

  CSrcBufferCache& source_;
  ZoneChannelCache& zones_;
  TargetResultCache& results_;
  HistogramCache histograms_;
  PinnedColorCache pinned_colors_;
  ColorTableMaker tables_;
  KeyedCache<ColorTable, std::shared_ptr<const CNearestColorCache>> searches_;
  KeyedCache<ColorTable, std::shared_ptr<const CInverseColorMap>> inverse_maps_;
};
