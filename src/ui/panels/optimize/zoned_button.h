#pragma once

#include "framework/widgets/custom_item.h"
#include "target_settings/zoned_settings.h"

// The small button beside a setting that a channel can steer. It is lit while one does.
class ZonedOptimizationButton : public Trellis::BaseKVXItem {
 public:
  ZonedOptimizationButton(KVXItemRef item, Zone zone) : BaseKVXItem(item), zone_(zone) {
    SetPictureByName(kOffPicture);
    SetRolloverPictureByName("ZoneOptimizedOver.png");
    SetRollover(true);
  }

  Zone GetZone() const { return zone_; }

  void SetActive(bool active) {
    if (std::exchange(active_, active) != active) SetPictureByName(active ? "ZoneOptimizedOn.png" : kOffPicture);
  }

 private:
  static constexpr const char* kOffPicture = "ZoneOptimizedOff.png";

  const Zone zone_;
  bool active_ = false;
};
