/*
 * Keeps the addresses a user has entered as one block of bytes in a property and shows them as the
 * entries of a popup. A finished edit loads the history, puts a new address at the front and saves
 * it; the change of the property then refills the list. Reading and writing both apply the limit,
 * which is itself a property.
 */
#include "framework/dialogs/attachments/url_history_attachment.h"

#include <algorithm>
#include <utility>

#include "foundation/file_exceptions.h"
#include "foundation/streams/memory_port.h"
#include "foundation/streams/read_stream.h"
#include "foundation/streams/write_stream.h"
#include "foundation/text/text_comparison.h"

using NanoTrellis::UnicodeString;

namespace {

constexpr int32_t kDefaultLimit = 20;
constexpr int32_t kMaxURLLength = 256;
constexpr uint32_t kLeastEntrySize = 4;

bool IsWorthKeeping(const UnicodeString& url) { return url.IsNotEmpty() && !IsBlank(url.UTF16()); }

}  // namespace

URLHistory ReadURLHistory(std::span<const uint8_t> block, int32_t limit) {
  try {
    SReadStream in(block, std::endian::little);
    URLHistory history;
    // cmp_less compares by value across signed and unsigned, so a negative limit yields an empty
    // history instead of counting as a huge one.
    for (uint32_t left = in.ReadCount(kLeastEntrySize); left > 0 && std::cmp_less(history.size(), limit); --left) {
      // An empty entry uses up one of the stored count but none of the limit.
      if (UnicodeString url = in.ReadUnicodeString(); url.IsNotEmpty()) history.push_back(std::move(url));
    }
    return history;
  } catch (const ReadOffEndException&) {
    return {};
  }
}

// Blank addresses are dropped before counting: with a limit of 2, an empty one followed by a, b
// and c leaves a and b. The count is written after this filtering, so it agrees with the entries
// that follow.
ByteArray WriteURLHistory(const URLHistory& history, int32_t limit) {
  URLHistory kept;
  for (const UnicodeString& url : history) {
    if (IsWorthKeeping(url) && std::cmp_less(kept.size(), limit)) kept.push_back(url);
  }
  MemBlockPort port;
  SWriteStream out(port, std::endian::little);
  out.WriteCount(kept.size());
  for (const UnicodeString& url : kept) out.WriteUnicodeString(url);
  // The stream must be finished before the block is taken from the port.
  out.Finish();
  return ByteArray(std::span<const uint8_t>(port.GetBlock()->GetBytes()));
}

LKVXItemURLHistoryAttachment::LKVXItemURLHistoryAttachment(const ValueDictionary& description)
    : LItemAttachment(description, GetAtomPropertyOr(description, "property", kDefaultKey), GetGlobalProperties()),
      limit_key_(GetAtomPropertyOr(description, "urlHistoryLimitProperty", kDefaultLimitKey)) {}

void LKVXItemURLHistoryAttachment::Start() {
  GetItem().SetMaxTextLength(kMaxURLLength);
  // An empty history is stored first, so the property exists from the start. The attachment isn't
  // listening yet, hence the direct call that fills the list.
  if (!GetScope().HasProperty(GetKey())) Save({});
  PropertyChanged();
}

void LKVXItemURLHistoryAttachment::PropertyChanged() {
  // The list is rebuilt from the property each time; without clearing it, the entries would pile
  // up.
  GetItem().RemoveAllEntries();
  for (const UnicodeString& url : Load()) GetItem().AppendEntry(url, 0);
}

void LKVXItemURLHistoryAttachment::ExecuteSelf(MessageId message, void* parameter) {
  if (message != kItemNotifyMessage) return;
  if (static_cast<const KVXNotifier*>(ThrowIfNull(parameter))->kind != kKVXNotifyUserChanged) return;
  const UnicodeString url = GetItem().GetText().GetUnicodeString();
  URLHistory history = Load();
  // A known address returns before saving, so neither the order nor the property changes.
  if (!IsWorthKeeping(url) || std::ranges::find(history, url) != history.end()) return;
  history.insert(history.begin(), url);
  // Saved without StoreQuietly(), so that the change comes back and refills the list. With a limit
  // of 20, a 21st address pushes out the oldest, which is at the end.
  Save(history);
}

int32_t LKVXItemURLHistoryAttachment::GetLimit() {
  // Writes the default into the scope if there is no limit yet. A limit that isn't a number stays
  // as it is, and 20 is used.
  GetScope().SetIfAbsent(limit_key_, kDefaultLimit);
  return AsInteger(GetScope().GetValue(limit_key_)).value_or(kDefaultLimit);
}

URLHistory LKVXItemURLHistoryAttachment::Load() {
  const Value block = GetProperty();
  const int32_t limit = GetLimit();
  return block.GetType() == ValueType::kBytes ? ReadURLHistory(block.GetByteArray().GetBytes(), limit) : URLHistory();
}

void LKVXItemURLHistoryAttachment::Save(const URLHistory& history) {
  GetScope().SetData(GetKey(), WriteURLHistory(history, GetLimit()));
}
