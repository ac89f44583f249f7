#pragma once

#include "foundation/streams/mem_block.h"
#include "foundation/values/native_quad.h"
#include "platform/colors/color_engine.h"

class CImageDocData;

// In which colours a document goes to the web: its own, or sRGB when the user wants that.

// Leads from the document's colours to those of the optimised pictures.
platform::SRGBTransform MakeOutputTransform(const CImageDocData& document);

// The ICC profile that belongs to the optimised pictures; null when the document has none, so that they count as sRGB.
MemBlockRef GetOutputProfile(const CImageDocData& document);

// A colour of the page, which is sRGB, for pictures that carry this profile.
NativeQuad FitPageColor(NativeQuad color, const CImageDocData& document);

// A colour out of such a picture for the page.
NativeQuad MakePageColor(NativeQuad color, const CImageDocData& document);
