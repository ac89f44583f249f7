// Starts the layered-image library, before the first image is read or made: its kinds of layers, what goes along with
// images and layers, and the colour spaces of the image modes.
//
// Start-ups may be repeated and mixed. Each termination takes back the modes of one start-up, and a mode stays as long
// as any still needs it; all else stays until the library is shut down.
#pragma once

// RGB, indexed and greyscale documents. This is the plug-in's start-up.
void InitImagingForRGBModes();
void TermImagingForRGBModes();

// CMYK and Lab too, but without the layers' editors.
void InitImagingForStandardModes();
void TermImagingForStandardModes();

// Duotone and multichannel too, with the editors and the built-in filters.
void InitImagingForAllModes();
void TermImagingForAllModes();

// Takes back the kinds of layers and what goes along with images and layers. The last image must be gone; a start-up
// may follow again.
void ShutDownImaging();

// Has images and layers keep what they don't show of a layered file. Every start-up does this.
void RegisterPersistence();
