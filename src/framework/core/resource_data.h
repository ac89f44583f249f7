#pragma once

#include <cstdint>
#include <span>
#include <string_view>

// What the plug-in carries in itself (pictures, layouts, texts), by four-character type and name in any letter case.
// The five codes of icons name one type.

// The bytes live as long as the library. Throws NanoTrellis::NullPointerException when there is no such resource.
std::span<const uint8_t> LoadResourceData(uint32_t type, std::string_view name);

bool HasResourceData(uint32_t type, std::string_view name);

// For telling resources by what they hold. Letter case counts; an empty pattern is in everything.
bool ContainsBytes(std::span<const uint8_t> bytes, std::string_view pattern);
