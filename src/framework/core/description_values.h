#pragma once

#include <cstdint>
#include <optional>
#include <string>
#include <string_view>

#include "foundation/regions/grect.h"
#include "foundation/values/value.h"
#include "framework/core/message_id.h"
#include "framework/core/texts/zstring.h"

// A description is the dictionary from which a layout makes a window, an item or an attachment. Throughout, a void
// value counts as absent, a Unicode text is as good as a narrow one, and a value of an unfit kind fails an assertion.

// The text of a narrow or a Unicode value as UTF-8; nothing for any other kind.
std::optional<std::string> ValueAsText(const Value& value);

// A text of exactly four characters is a code; anything else must be a whole number.
uint32_t ValueToFourCharCode(const Value& value);

// A key ("$$$/…=Text") gives its text in the user's language, any other text itself.
ZString ValueToZString(const Value& value);

// The same for what an item shows: a narrow text that is neither a key nor a four-character word shows as nothing.
ZString TitleToZString(const Value& value);

// "x", "y", "w" and "h".
ValueDictionary RectToDictionary(const GRect& rect);

inline bool HasValue(const ValueDictionary& description, Atom key) { return !description.Get(key).IsVoid(); }

// A truth value, or whether a whole number isn't 0.
bool GetBooleanOption(const ValueDictionary& description, Atom key, bool absent);

// The message that a number or a name stands for; `absent` for any other kind too.
MessageId GetAtomOrLong(const ValueDictionary& description, Atom key, MessageId absent);

// A whole number or a four-character code.
int32_t GetIntProperty(const ValueDictionary& description, Atom key, int32_t absent = 0);

std::string GetStringPropertyOr(const ValueDictionary& description, Atom key, std::string_view absent);
inline std::string GetStringProperty(const ValueDictionary& description, Atom key) {
  return GetStringPropertyOr(description, key, {});
}
Atom GetAtomPropertyOr(const ValueDictionary& description, Atom key, Atom absent);
ValueDictionary GetDictionaryProperty(const ValueDictionary& description, Atom key);  // empty when absent
ZString GetZStringProperty(const ValueDictionary& description, Atom key);             // likewise

// "title", else "text", else nothing.
ZString GetTitle(const ValueDictionary& description);
