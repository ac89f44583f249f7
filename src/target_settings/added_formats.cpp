#include "target_settings/added_formats.h"

namespace {

AddedFormatFinder g_finder = nullptr;

}  // namespace

void SetAddedFormatFinder(AddedFormatFinder finder) { g_finder = finder; }

const AddedFormat* FindAddedFormat(FileFormat format) { return g_finder ? g_finder(format) : nullptr; }
