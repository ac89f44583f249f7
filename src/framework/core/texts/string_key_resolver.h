#pragma once

#include "foundation/text/string_key.h"
#include "framework/core/texts/zstring.h"

// Gives message keys their texts out of the string dictionary, for as long as it lives. Make one before anything can
// fail.
class TMWStringKeyResolver : public NanoTrellis::StringKeyResolver {
 public:
  TMWStringKeyResolver() { NanoTrellis::SetStringKeyResolver(this); }
  ~TMWStringKeyResolver() override { NanoTrellis::SetStringKeyResolver(nullptr); }
  TMWStringKeyResolver(const TMWStringKeyResolver&) = delete;
  TMWStringKeyResolver& operator=(const TMWStringKeyResolver&) = delete;

  NanoTrellis::UnicodeString Resolve(const NanoTrellis::StringKey& key) const override {
    return ZString::FromKey(key).GetUnicodeString();
  }
};
