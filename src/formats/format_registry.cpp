#include "formats/format_registry.h"

#include <map>

#include "foundation/exceptions.h"

namespace {

std::map<FileFormat, CFileFormatHelper>& GetFormatRegistry() {
  static std::map<FileFormat, CFileFormatHelper> registry;
  return registry;
}

const AddedFormat* FindSettings(FileFormat format) {
  const CFileFormatHelper* helper = FindFormatHelper(format);
  return helper ? &helper->settings : nullptr;
}

}  // namespace

void RegisterFormatHelper(FileFormat format, const CFileFormatHelper& helper) {
  const bool is_built_in = CanWriteFormat(format) && !IsKnownFileFormat(format);
  NanoTrellis::Require(format != FileFormat::kNone && !is_built_in && helper.create_writer);
  CFileFormatHelper& entry = GetFormatRegistry().insert_or_assign(format, helper).first->second;
  entry.settings.default_settings.file_format = format;
  SetAddedFormatFinder(FindSettings);
}

const CFileFormatHelper* FindFormatHelper(FileFormat format) {
  const auto found = GetFormatRegistry().find(format);
  return found != GetFormatRegistry().end() ? &found->second : nullptr;
}

bool IsKnownFileFormat(FileFormat format) { return FindFormatHelper(format) != nullptr; }
