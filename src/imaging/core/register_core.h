#pragma once

// Makes images come with their animation. To be called once at start-up, before the first image is made; again does
// no harm.
void RegisterImagingCore();
