#include "imaging/colors/color_space_registry.h"

#include <map>
#include <mutex>
#include <utility>

#include "foundation/exceptions.h"

namespace Tamarind {
namespace {

constexpr int kByteDepth = 8;

struct Registry {
  std::recursive_mutex mutex;
  std::map<std::pair<ImageMode, int>, const ColorSpace*> spaces;
  std::map<std::pair<ImageMode, const ColorSpace*>, int> counts;
};

Registry& GetRegistry() {
  static Registry registry;
  return registry;
}

}  // namespace

void RegisterColorSpace(ImageMode mode, int depth, const ColorSpace* space) {
  Registry& registry = GetRegistry();
  const std::lock_guard lock(registry.mutex);
  registry.spaces[{mode, depth}] = space;
}

void UnregisterColorSpace(ImageMode mode, int depth, const ColorSpace* space) {
  Registry& registry = GetRegistry();
  const std::lock_guard lock(registry.mutex);
  const auto entry = registry.spaces.find({mode, depth});
  if (entry != registry.spaces.end() && entry->second == space) registry.spaces.erase(entry);
}

void AddModeRegistration(ImageMode mode, const ColorSpace* space) {
  Registry& registry = GetRegistry();
  const std::lock_guard lock(registry.mutex);
  int& count = registry.counts[{mode, space}];
  if (count == 0) RegisterColorSpace(mode, kByteDepth, space);
  ++count;
}

void RemoveModeRegistration(ImageMode mode, const ColorSpace* space) {
  Registry& registry = GetRegistry();
  const std::lock_guard lock(registry.mutex);
  int& count = registry.counts[{mode, space}];
  if (count > 0 && --count == 0) UnregisterColorSpace(mode, kByteDepth, space);
}

const ColorSpace* GetColorSpaceForMode(ImageMode mode, int depth) {
  Registry& registry = GetRegistry();
  const std::lock_guard lock(registry.mutex);
  if (const auto entry = registry.spaces.find({mode, depth}); entry != registry.spaces.end()) return entry->second;
  if (depth == 16 || depth == 32) return GetColorSpaceForMode(mode, kByteDepth);
  if (mode == ImageMode::kGrayscale) return GetColorSpaceForMode(ImageMode::kRGB, depth);
  NanoTrellis::ThrowOperationFailedText(
      "$$$/Err/Coppice/VandelFormat/BadColorMode=This file contains an unsupported color mode.");
}

}  // namespace Tamarind
