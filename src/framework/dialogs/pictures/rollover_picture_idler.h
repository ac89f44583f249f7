#pragma once

#include <string>
#include <string_view>
#include <vector>

#include "framework/core/periodical.h"

class LKVXItem;

// Loads the rollover pictures of the first dialog a few idle turns after it was built, so that it opens sooner. From
// then on every picture is loaded when it is asked for.
class SetRolloverPicNameIdler : public LPeriodical {
 public:
  static SetRolloverPicNameIdler& Instance();

  void Add(const LKVXItem& item, std::string_view picture_name);
  void RemoveItem(const LKVXItem& item);  // before the item is deleted

  void SpendTime() override;

 private:
  struct Request {
    const LKVXItem* item;
    std::string picture_name;
  };

  std::vector<Request> pending_;
  int turns_ = 0;
  bool served_ = false;
};
