/*
 * Builds the names that layers get: numbered ones, those of copies and the fixed ones.
 * MakeUniqueLayerName picks a stem, "Layer" or what MakeCopyStem makes of the copied name, and
 * scans the image's layers for the highest number behind it. NumberedName does the splitting for
 * both steps.
 */
#include "imaging/core/image/layer_name.h"

#include <algorithm>
#include <charconv>
#include <string>
#include <string_view>

#include "imaging/core/image/image.h"

namespace {

constexpr int64_t kMaxNumber = 2147483645;  // the next one still fits into 32 bits

// "Layer 7" is the stem "Layer" with the number 7; a name without such an end has the number -1.
struct NumberedName {
  // Points into the name that was passed in, so that string has to outlive it.
  std::string_view stem;
  int64_t number = -1;

  explicit NumberedName(std::string_view name) : stem(name) {
    const size_t space = name.find_last_not_of("0123456789");
    if (space == name.npos || name[space] != ' ' || space + 1 == name.size()) return;
    int64_t value = 0;
    const auto end = name.data() + name.size();
    // Digits that overflow or exceed the limit count as part of the name, so the whole name stays
    // the stem.
    if (std::from_chars(name.data() + space + 1, end, value).ec != std::errc() || value > kMaxNumber) return;
    stem = name.substr(0, space);
    number = value;
  }
};

std::string MakeCopyStem(std::string_view name) {
  if (name.find(' ') == name.npos) return std::string(name);
  const std::string_view stem = NumberedName(name).stem;
  // "Layer 1" becomes "Layer 1 copy", while "Layer 1 copy 3" gives "Layer 1 copy" again, so that
  // copies of copies count on instead of piling up the word.
  return stem.substr(stem.rfind(' ') + 1) == "copy" ? std::string(stem) : std::string(name) + " copy";
}

}  // namespace

LayerName MakeNumberedLayerName(int32_t number) {
  return {NanoTrellis::UnicodeString("Layer " + std::to_string(number)), LayerName::Kind::kNumbered};
}

LayerName MakeBackgroundLayerName() { return {NanoTrellis::UnicodeString("Background"), LayerName::Kind::kBackground}; }

LayerName MakeEffectLayerName(const NanoTrellis::StringKey& key, const LayerName& layer_name) {
  constexpr std::string_view kPlaceholder = "^0";
  const std::string& literal = key.GetKeyText();
  std::string text = literal.substr(literal.find('=') + 1);  // all of it when there is none
  // The text has to contain the placeholder: replace throws std::out_of_range when find returns
  // npos.
  text.replace(text.find(kPlaceholder), kPlaceholder.size(), layer_name.text.UTF8());
  return {NanoTrellis::UnicodeString(text), LayerName::Kind::kEffect};
}

NanoTrellis::UnicodeString MakeTransparencyChannelName() { return NanoTrellis::UnicodeString("Transparency"); }

LayerName MakeUniqueLayerName(const CImage& image, const LayerName* copied) {
  const std::string stem = copied ? MakeCopyStem(copied->text.UTF8()) : "Layer";
  int64_t next = copied ? 0 : 1;  // 0: the stem itself is still free
  for (const CLayer* layer : image.GetLayerStack()) {
    const std::string& name = layer->GetName().text.UTF8();
    const NumberedName numbered(name);
    if (name == stem)
      next = next == 0 ? 2 : next;
    else if (numbered.number >= 0 && numbered.stem == stem)
      next = std::max(next, numbered.number + 1);
  }
  // With "Layer 1" and "Layer 4" present this gives "Layer 5"; gaps aren't filled.
  const std::string name = next > 0 ? stem + ' ' + std::to_string(next) : stem;
  return {NanoTrellis::UnicodeString(name), copied ? copied->kind : LayerName::Kind::kNumbered};
}
