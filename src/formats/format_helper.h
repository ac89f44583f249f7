#pragma once

#include <bit>
#include <memory>
#include <string_view>

#include "formats/image_format_reader.h"
#include "foundation/files/file_type_filter.h"
#include "foundation/streams/mem_block.h"
#include "foundation/text/string_key.h"
#include "foundation/text/unicode_string.h"
#include "imaging/persistence/file_format.h"
#include "imaging/suites/editor_signature.h"
#include "target_settings/color_tables/color_table.h"
#include "target_settings/target_settings.h"
#include "webdoc/output/output_settings.h"

// What the rest of the system asks about a file format without touching pixels.
struct FormatDescription {
  const char* display_name;  // a message key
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

// The built-in formats, and those of format_registry.h.
bool CanWriteFormat(FileFormat format);
bool HoldsAllFrames(FileFormat format);  // of an animation in one file

// Only for formats that can be written; any other fails an assertion.
const FormatDescription& GetFormatDescription(FileFormat format);

// What goes into an image file beside its pixels.
struct FormatMetadata {
  NanoTrellis::UnicodeString caption;
  NanoTrellis::UnicodeString copyright;
  MetadataOutputSettings output;
  NanoTrellis::UnicodeString auxiliary = {};  // for formats of others

  friend bool operator==(const FormatMetadata&, const FormatMetadata&) = default;
};

// An object that writes a target: `colors` is the final palette of an indexed one, `profile` may be null.
std::unique_ptr<CFileFormat> CreateFormatForTarget(const TargetSettings& settings, const FormatMetadata& metadata,
                                                   const MemBlockRef& profile, const ColorTable& colors);

// An object that reads files of the format. They must be opened with a stream of the format's byte order. Null for a
// registered format that has no reader.
std::unique_ptr<ImageFormatReader> CreateFormat(FileFormat format);
