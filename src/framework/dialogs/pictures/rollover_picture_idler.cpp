/*
 * Queues rollover pictures until the sixth idle turn, then loads them together. Add starts the
 * idling with each queued request, and sets the picture at once after that turn. The queue holds
 * bare item addresses, so RemoveItem has to run while the item still exists.
 */
#include "framework/dialogs/pictures/rollover_picture_idler.h"

#include <utility>

#include "framework/dialogs/kvx_item.h"

namespace {
constexpr int kTurnsToWait = 6;
}

SetRolloverPicNameIdler& SetRolloverPicNameIdler::Instance() {
  static SetRolloverPicNameIdler idler;
  return idler;
}

void SetRolloverPicNameIdler::Add(const LKVXItem& item, std::string_view picture_name) {
  if (served_) return item.SetRolloverPictureByName(picture_name);
  pending_.push_back({&item, std::string(picture_name)});
  StartIdling();
}

void SetRolloverPicNameIdler::RemoveItem(const LKVXItem& item) {
  std::erase_if(pending_, [&](const Request& request) { return request.item == &item; });
}

void SetRolloverPicNameIdler::SpendTime() {
  if (++turns_ < kTurnsToWait) return;
  // Done before any picture is loaded: one that is missing mustn't fail again at every turn.
  served_ = true;
  StopIdling();
  for (const Request& request : std::exchange(pending_, {})) {
    // Guarded one by one, so that a picture that fails is reported and the next ones still load.
    GuardProcedure([&] { request.item->SetRolloverPictureByName(request.picture_name); });
  }
}
