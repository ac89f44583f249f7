// Linked layers move together. They share a number, their link group; 0 stands for none.
#pragma once

#include <cstdint>

class CImage;
class CLayer;

int32_t NewLinkGroup(const CImage& image);  // the smallest number that is free; 0 when none is
bool AreLinked(const CLayer& a, const CLayer& b);
bool HasOtherLinkedLayers(const CLayer& layer);
void LinkLayers(CLayer& layer, CLayer& to);  // it leaves those that it was linked to
void Unlink(CLayer& layer);                  // a single layer that stays behind is unlinked, too
