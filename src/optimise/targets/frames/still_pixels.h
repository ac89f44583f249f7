// What stands still in an animation keeps its dots. Error diffusion alone would change them in every frame, from what
// moves down to the lower edge: the picture would flicker, and the file would hold it again each time.
#pragma once

#include "optimise/targets/indexed_target.h"

// Whether frames that are made with these settings would flicker. With loss they are made one from the other anyway.
bool CanFlicker(const TargetSettings& settings);

// Gives the pixels of a frame that show the same as in the one before the entries that they have there.
void KeepStillPixels(const PreviousFrame& previous, const Tamarind::ImageTileArray& pixels, Tamarind::Channel& indexes);
