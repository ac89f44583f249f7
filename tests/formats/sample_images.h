/*
 * Declares helpers that make an indexed picture from a palette and an index function, and that
 * turn pictures into file bytes for given settings.
 */
#pragma once

#include <functional>
#include <memory>
#include <vector>

#include "formats/format_helper.h"
#include "imaging/core/image/image.h"

// Indexed pictures, and the files that we make of them.

using IndexAt = std::function<int(int x, int y)>;

// The default of -1 equals no index, so no entry gets 0 as its last component.
ColorTable MakePalette(int count, int transparent_index = -1);
std::shared_ptr<CImage> MakeIndexedImage(int width, int height, const ColorTable& colors, const IndexAt& index_at);

// The stream is finished after `write` returns; the callback need not do it.
std::vector<uint8_t> Write(const TargetSettings& settings, const ColorTable& colors,
                           const std::function<void(CFileFormat&, SWriteStream&, LProgressScope&)>& write,
                           const FormatMetadata& metadata = {});
std::vector<uint8_t> WriteImage(const TargetSettings& settings, const ColorTable& colors, const CImage& image,
                                const FormatMetadata& metadata = {});
