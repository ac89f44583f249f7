#pragma once

#include "foundation/streams/file_port.h"
#include "framework/dialogs/pictures/kvx_image.h"

// Decodes an RGB or RGBA PNG into a new image of the dialog manager, which has alpha when the file has.
KVXImage ReadPNGToKVXImage(FilePort& port);
