// Stacks of layers written as text, and a listener that notes what an image says.
#pragma once

#include <cctype>
#include <string>
#include <string_view>
#include <utility>
#include <vector>

#include "imaging/core/layers/section_divider_layer.h"
#include "tests/imaging/sample_layers.h"

// One character a layer, from the bottom, which is also its name: '(' is a group end, ')' an open folder and ']' a
// closed one; a letter is a red layer over the canvas, clipped when it is a capital.
inline void AddStack(CImage& image, std::string_view stack) {
  using Kind = Tamarind::SectionDividerLayer::Kind;
  for (const char name : stack) {
    std::unique_ptr<CLayer> layer = MakeLayer(image.GetBounds(), kRed);
    if (!std::isalpha(name)) {
      const Kind kind = name == '(' ? Kind::kGroupEnd : name == ')' ? Kind::kOpenFolder : Kind::kClosedFolder;
      layer = std::make_unique<Tamarind::SectionDividerLayer>(kind, image.GetColorSpace());
    }
    layer->SetName({NanoTrellis::UnicodeString(std::string(1, name))});
    layer->SetClipped(std::isupper(name));
    image.AddLayer(std::move(layer));
  }
}

std::string NamesOf(const auto& layers) {
  std::string names;
  for (const CLayer* layer : layers) names += layer->GetName().text.UTF8();
  return names;
}

class ImageRecorder : public SListener {
 public:
  ImageRecorder() = default;
  explicit ImageRecorder(CImage& image) { image.AddListener(this); }

  void ListenToMessage(MessageId message, void* parameter) override {
    messages.push_back(message);
    if (message == kImageChangedMessage) changes.push_back(*static_cast<ImageInvalidation*>(parameter));
  }
  std::vector<MessageId> Take() { return std::exchange(messages, {}); }

  std::vector<MessageId> messages;
  std::vector<ImageInvalidation> changes;
};
