#pragma once

#include "formats/jpeg/codec/jpeg_codec.h"

// The forward transform of one block in place, after Arai, Agui and Nakajima. Coefficient (u, v) comes out times
// DctGain(u) * DctGain(v) * 8 and at the transposed place (row v, column u); the quantiser takes both into account.
void ForwardDct(float* block);

// The way back, with everything turned round: takes coefficient (u, v) divided by DctGain(u) * DctGain(v) * 8 from the
// transposed place.
void InverseDct(float* block);

double DctGain(int frequency);
