#pragma once

#include "foundation/files/file_path.h"
#include "foundation/streams/mem_block.h"

// A path as it is stored in records and properties: its UTF-8 text. A single backslash stands for the empty path.
MemBlockRef PathToUTF8Block(const FilePath& path);
FilePath FilePathFromUTF8Block(const MemBlock& block);
DirectoryPath DirectoryPathFromUTF8Block(const MemBlock& block);
DirectoryPath VolumeRootFromUTF8Block(const MemBlock& block);  // of the volume that holds the stored path now
