#pragma once

#include <memory>
#include <optional>

#include "imaging/pixels/tiles/channel.h"

class CImage;

// Knows where a document shows texts and vectors, so that settings can be steered by them. The editor's document brings
// its own: its layers arrive here as plain pixels.
class CMakeCBOChannelFromDocContent {
 public:
  virtual ~CMakeCBOChannelFromDocContent() = default;

  // 255 where such content is seen, with its soft edges, and 0 elsewhere; nothing when the document has none.
  virtual std::optional<Tamarind::Channel> MakeChannel(const CImage& image, bool emphasize_text,
                                                       bool emphasize_vectors) const = 0;
};

// Finds them among the image's own layers: text layers, and fill layers that a path cuts out, without their effects.
// Layers that are all but opaque hide them; others don't count.
class CStandardMakeCBOChannelFromDocContent : public CMakeCBOChannelFromDocContent {
 public:
  std::optional<Tamarind::Channel> MakeChannel(const CImage& image, bool emphasize_text,
                                               bool emphasize_vectors) const override;
};

// Takes effect for everything that is asked for afterwards; null brings the standard maker back.
void SetDocContentChannelMaker(std::shared_ptr<const CMakeCBOChannelFromDocContent> maker);
const CMakeCBOChannelFromDocContent& GetDocContentChannelMaker();  // good until another one is set

// The channel of the present maker; nothing when neither kind of content is asked for.
std::optional<Tamarind::Channel> MakeEmphasisChannel(const CImage& image, bool emphasize_text, bool emphasize_vectors);
