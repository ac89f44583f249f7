// What the web document attaches to layers: their links to slices and image maps, and the carrying of their changes
// into other frames.
#pragma once

void RegisterWebDoc();    // before the first layer is made; a second call does nothing
void UnregisterWebDoc();  // layers that exist keep what they have, but nobody finds it any more
