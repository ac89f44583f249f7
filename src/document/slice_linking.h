#pragma once

class CImageDocument;

// Slices that are linked are in one group, and so share their settings. Each command is one change of the document, and
// leaves the same slices selected; automatic ones that need settings of their own become user slices.

// All selected slices get the settings of the one that was selected first.
bool CanLinkSelectedSlices(const CImageDocument& document);
void LinkSelectedSlices(CImageDocument& document);  // fails without a selection

// Each selected slice keeps its settings, in a group of its own.
bool CanUnlinkSelectedSlice(const CImageDocument& document);
void UnlinkSelectedSlice(CImageDocument& document);

// The same for all slices but the automatic ones.
bool CanUnlinkAllSlices(const CImageDocument& document);
void UnlinkAllSlices(CImageDocument& document);
