#pragma once

#include <cstdint>

#include "imaging/core/image_ids.h"
#include "target_settings/slice_id.h"

class CImageDocData;
class FilePort;

// Writes the image of one slice, which must exist, into a port that stays open. Returns its size.
uint64_t ExportSingleTargetToPort(CImageDocData& document, FilePort& port, SliceID slice, FrameSetID frame_set);
