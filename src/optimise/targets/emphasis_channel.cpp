#include "optimise/targets/emphasis_channel.h"

#include <utility>

namespace {

std::shared_ptr<const CMakeCBOChannelFromDocContent>& GetMaker() {
  static std::shared_ptr<const CMakeCBOChannelFromDocContent> maker;
  return maker;
}

}  // namespace

void SetDocContentChannelMaker(std::shared_ptr<const CMakeCBOChannelFromDocContent> maker) {
  GetMaker() = std::move(maker);
}

std::optional<Tamarind::Channel> MakeEmphasisChannel(const CImage& image, bool emphasize_text, bool emphasize_vectors) {
  if (!GetMaker() || (!emphasize_text && !emphasize_vectors)) return {};
  return GetMaker()->MakeChannel(image, emphasize_text, emphasize_vectors);
}
