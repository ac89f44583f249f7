/*
 * Hands the tests their source folder from the macro TRIMWELL_SOURCE_DIR.
 */
#include "tests/source_folder.h"

std::filesystem::path SourceFolder() { return TRIMWELL_SOURCE_DIR; }
