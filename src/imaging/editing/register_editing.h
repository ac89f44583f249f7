#pragma once

// Installs the layer renderer and what goes along with images and layers for editing. To be called once at start-up,
// after RegisterImagingCore() and before the first image is made; again does no harm.
void RegisterEditing();

void RegisterLayerRenderer();  // without the layer editors, for images that are only read and drawn
