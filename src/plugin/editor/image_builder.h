#pragma once

#include <memory>

#include "document/image_source.h"
#include "imaging/pixels/scaling/resample_channel.h"
#include "plugin/editor/pixel_reader.h"

class CImage;

// The editor's document as layered image in the given size: its flattened pixels, an empty layer above them, its alpha
// channels, and its frames. `animation` may be null. Frames that aren't shown are read from the editor when they are
// asked for, so the record must outlive the image.
std::unique_ptr<CImage> BuildImageFromHost(const VDExportRecord& record, const VDAnimationSuite* animation,
                                           ImageSize size, ResampleMethod method, LProgressScope& progress);
