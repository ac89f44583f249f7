/*
 * Brings the spellings of a key to one, by looking its name up for a four-character code and
 * writing the code out as text. The class is kept as an ordinary dictionary entry under one
 * reserved key.
 */
#include "foundation/values/descriptor_keys.h"

#include <string>

#include "foundation/values/terminology.h"

namespace {

const Atom kClassKey = "Vandel_TActionDescriptorClassName";

}  // namespace

Atom KeyFromFourCharCode(uint32_t code) {
  char text[] = {'_', char(code >> 24), char(code >> 16), char(code >> 8), char(code)};
  for (char& letter : text) {
    if (letter == ' ') letter = '_';
  }
  // Codes of fewer letters are filled up with 0 bytes, which are no part of the key.
  std::string_view key(text, sizeof text);
  // The code 'ab' with two 0 bytes after it gives "_ab".
  return Atom(key.substr(0, key.find('\0')));
}

Atom MakeDescriptorKey(Atom key) {
  uint32_t code = LookupTerminologyCode(key.GetText());
  return code != 0 ? KeyFromFourCharCode(code) : key;
}

bool DescriptorKeysEqual(Atom a, Atom b) { return MakeDescriptorKey(a) == MakeDescriptorKey(b); }

Atom MakeKeyAtom(std::string_view text) {
  if (text.size() != 5 || text[0] != '|') return Atom(text);
  std::string key(text);
  key[0] = '_';
  return Atom(key);
}

void SetDescriptorClass(ValueDictionary& descriptor, Atom stored_class) {
  descriptor.Set(kClassKey, stored_class.GetText());
}

Atom GetDescriptorClass(const ValueDictionary& descriptor) {
  const Value& name = descriptor.Get(kClassKey);
  // An absent entry, or one that isn't a std::string, counts as no class.
  return name.GetType() == ValueType::kStdString ? MakeKeyAtom(name.GetStdString()) : Atom("null");
}

bool IsDescriptorClassKey(Atom key) { return key == kClassKey; }
