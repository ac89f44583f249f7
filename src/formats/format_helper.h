// All that the system knows of its file formats is one table with a row for each. Every thread reads it without a lock,
// so formats are added at start-up only.
#pragma once

#include <bit>
#include <functional>
#include <memory>
#include <string_view>

#include "formats/format_metadata.h"
#include "formats/image_format_reader.h"
#include "foundation/files/file_type_filter.h"
#include "foundation/streams/mem_block.h"
#include "foundation/text/string_key.h"
#include "imaging/persistence/file_format.h"
#include "imaging/suites/editor_signature.h"
#include "target_settings/added_formats.h"
#include "target_settings/color_tables/color_table.h"
#include "target_settings/target_settings.h"

// What the rest of the system asks about a file format without touching pixels.
struct FormatDescription {
  const char* display_name;  // a message key; of the files, which PNG-8 and PNG-24 share
  std::u16string_view extension;
  std::u16string_view long_extension;
  std::string_view mime_type;
  uint32_t file_type;                          // a code of four characters, on systems whose files carry one
  std::endian byte_order;                      // of the streams that its files are read and written with
  std::u16string_view further_extension = {};  // found in files of others

  bool MatchesExtension(std::u16string_view extension) const;  // in lower case, without the full stop
  FileTypeFilter MakeFileFilter() const;                       // with each of its extensions once
  uint32_t GetFileType() const { return file_type; }
  static constexpr uint32_t GetCreator() { return kEditorSignature; }  // of all that the plug-in writes
  static constexpr int32_t GetReservedValue() { return 0; }
};

// A row of the table.
struct CFileFormatHelper {
  FormatDescription description;
  const char* choice_name = nullptr;  // a message key; of the format as users choose it, where its files have another
  AddedFormat settings = {};          // the built-in formats have theirs in target_settings
  // They make what CreateFormatForTarget() and CreateFormat() answer. Without a reader previews are transparent.
  std::function<std::unique_ptr<CFileFormat>(const TargetSettings& settings, const FormatMetadata& metadata,
                                             const MemBlockRef& profile, const ColorTable& colors)>
      create_writer;
  std::function<std::unique_ptr<ImageFormatReader>()> create_reader = {};
};

// Keeps a copy, in place of an earlier one for that code; its default settings become those of this code. A built-in
// format can't be replaced. The texts of its description must live for as long as it is registered.
void RegisterFormatHelper(FileFormat format, const CFileFormatHelper& helper);

bool IsBuiltInFormat(FileFormat format);
bool IsKnownFileFormat(FileFormat format);                     // one that was added: the built-in ones don't count
bool CanWriteFormat(FileFormat format);                        // either of them
bool HoldsAllFrames(FileFormat format);                        // of an animation in one file; false for added formats
std::vector<NanoTrellis::UnicodeString> GetImageExtensions();  // of all of them

NanoTrellis::StringKey GetFormatNameKey(FileFormat format);  // "PNG-8"; empty for what can't be written

// From here on only for formats that can be written; any other fails an assertion.
const FormatDescription& GetFormatDescription(FileFormat format);

// An object that writes a target: `colors` is the final palette of an indexed one, `profile` may be null.
std::unique_ptr<CFileFormat> CreateFormatForTarget(const TargetSettings& settings, const FormatMetadata& metadata,
                                                   const MemBlockRef& profile, const ColorTable& colors);

// An object that reads files of the format. They must be opened with a stream of the format's byte order. Null for an
// added format that has no reader.
std::unique_ptr<ImageFormatReader> CreateFormat(FileFormat format);
