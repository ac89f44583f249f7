#pragma once

#include <cstdint>
#include <string_view>

#include "foundation/text/atom.h"
#include "foundation/values/value.h"

// How the keys of descriptors are spelled. A key with a four-character code is "_" and the code, with "_" for each
// blank: 'Md  ' is "_Md__". Every other key is its name.

Atom KeyFromFourCharCode(uint32_t code);

// The stored spelling of a key: "opacity" becomes "_Opct"; what has no code, or is spelled so already, stays.
Atom MakeDescriptorKey(Atom key);

bool DescriptorKeysEqual(Atom a, Atom b);  // by their stored spelling

// A key from the text found in a file, where "|Opct" stands for "_Opct".
Atom MakeKeyAtom(std::string_view text);

// The class of a descriptor stands in it under a reserved key, spelled as it is stored; "null" for none.
void SetDescriptorClass(ValueDictionary& descriptor, Atom stored_class);
Atom GetDescriptorClass(const ValueDictionary& descriptor);
bool IsDescriptorClassKey(Atom key);
