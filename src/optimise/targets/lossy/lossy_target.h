#pragma once

#include "optimise/targets/indexed_target.h"

// A frame of a GIF with loss. The encoder begins a new table of runs in each file and each frame, and the loss pays
// only where it follows that table. So the area that each cell's file will hold of the frame is planned first and
// quantized by itself; around it the frame before stays.
TargetResult MakeLossyGIFTarget(const IndexedTargetSource& source, LProgressScope* progress);

// What a viewer still shows of such a frame when the next one is drawn.
PreviousFrame TakeAwayRestored(PreviousFrame frame, const EditedColorTable& tables);
