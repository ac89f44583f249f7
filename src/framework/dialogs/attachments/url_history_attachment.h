#pragma once

#include <span>
#include <vector>

#include "framework/dialogs/attachments/item_attachment.h"

// Addresses, the newest first, as they are stored: a count, then for each a count of UTF-16 units and the units, all
// little-endian. Neither keeps more than `limit`, nor an empty one; a damaged block is an empty history.
using URLHistory = std::vector<NanoTrellis::UnicodeString>;
URLHistory ReadURLHistory(std::span<const uint8_t> block, int32_t limit);
ByteArray WriteURLHistory(const URLHistory& history, int32_t limit);

// Offers the addresses entered last in the list of a text edit popup. A new one goes to the front; a known one stays
// where it is.
class LKVXItemURLHistoryAttachment : public LItemAttachment {
 public:
  static constexpr const char* kDefaultKey = "URLHistory/URLs";
  static constexpr const char* kDefaultLimitKey = "URLHistory/Limit";

  explicit LKVXItemURLHistoryAttachment(Atom limit_key = kDefaultLimitKey, Atom key = kDefaultKey,
                                        PropertyScope& scope = GetGlobalProperties())
      : LItemAttachment(key, scope), limit_key_(limit_key) {}
  // Reads "property" and "urlHistoryLimitProperty", which are global properties.
  explicit LKVXItemURLHistoryAttachment(const ValueDictionary& description);

 private:
  void Start() override;
  void PropertyChanged() override;
  void ExecuteSelf(MessageId message, void* parameter) override;

  int32_t GetLimit();
  URLHistory Load();
  void Save(const URLHistory& history);

  Atom limit_key_;
};
