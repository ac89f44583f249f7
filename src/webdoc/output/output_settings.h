#pragma once

#include <cstdint>

#include "foundation/files/file_path.h"
#include "foundation/text/unicode_string.h"
#include "foundation/values/rgb_color.h"
#include "webdoc/output/file_name_components.h"

// What a save needs to know besides how each image is optimised: how the page is written, how files are called and
// where they go, the page's background, and which metadata goes along. Documents and settings files keep these records.
//
// Choices are stored as numbers, and a file may hold any number: treat one that has no name here like the default.

enum class LetterCase : int32_t { kUpper = 0, kMixed = 1, kMixedLowerInitial = 2, kLower = 3 };
enum class LineEndings : int32_t { kMac = 0, kWindows = 1, kUnix = 2, kAutomatic = 3 };
enum class SpacerRule : int32_t {
  kAlways = 0,
  kAutomatic = 1,
  kNever = 2,
  kAlwaysAtBottom = 3,
  kAutomaticAtBottom = 4
};
enum class StylesFormat : int32_t { kById = 0, kInline = 1, kByClass = 2 };
enum class EmptyCells : int32_t { kSpacerWithImageSize = 0, kSpacerWithCellSize = 1, kNoWrapWithCellSize = 2 };
enum class CellSizes : int32_t { kAlways = 0, kAutomatic = 1, kNever = 2 };
enum class ImageMapType : int32_t {
  kClient = 0,
  kServerNcsa = 1,
  kServerCern = 2,
  kClientAndNcsa = 3,
  kClientAndCern = 4
};
enum class ImageMapLocation : int32_t { kTop = 0, kBody = 1, kBottom = 2 };
enum class BackgroundColorState : int32_t { kNone = 0, kMatte = 1, kCustom = 2 };

// How the elements of a page are spelled and laid out.
struct TreeWriterSettings {
  static constexpr int32_t kIndentWithTabs = -1;

  LetterCase tag_case = LetterCase::kLower;
  LetterCase attribute_case = LetterCase::kLower;
  int32_t encoding = 65001;  // 1 Latin-1, 2 Mac OS Roman, 3 UTF-8, 0 automatic, else the number of a Windows code page
  int32_t writer_word = 0;   // never stored
  LineEndings line_endings = LineEndings::kAutomatic;
  int32_t indent = kIndentWithTabs;  // or that many blanks
  bool quote_all_attributes = true;
  bool close_all_tags = false;

  friend bool operator==(const TreeWriterSettings&, const TreeWriterSettings&) = default;
};

// The systems that file names must suit.
struct NameCompatibility {
  bool mac = false;
  bool windows = true;
  bool unix_like = true;

  friend bool operator==(const NameCompatibility&, const NameCompatibility&) = default;
};

struct FileSavingSettings {
  FileSavingSettings();  // the name of the image folder is in the user's language

  NameCompatibility name_compatibility;
  FileNameComponents image_names = DefaultImageNameComponents();
  FileNameComponents html_names = DefaultHtmlNameComponents();
  FileNameComponents slice_names = DefaultSliceNameComponents();
  bool copy_background = true;
  bool use_image_subfolder = true;
  bool output_multiple_files = false;  // one page for every entry of the page table
  bool use_long_extensions = false;    // of images: "jpeg", not "jpg"
  bool include_xmp = false;
  NanoTrellis::UnicodeString image_subfolder_name;
  int32_t duplicate_file_name_behavior = 1;  // 0 to 6: how taken names are numbered

  friend bool operator==(const FileSavingSettings&, const FileSavingSettings&) = default;
};

struct HTMLSettings : TreeWriterSettings {
  FileSavingSettings file_saving;
  SpacerRule spacers_vertical = SpacerRule::kAutomaticAtBottom;
  SpacerRule spacers_horizontal = SpacerRule::kAutomaticAtBottom;
  bool use_css = false;  // layers, not a table
  StylesFormat styles_format = StylesFormat::kById;
  bool include_comments = true;
  bool include_zero_margins = true;
  bool weftpage_compatible = false;
  bool always_add_alt_attribute = true;
  bool extra_flags[2] = {false, false};  // never stored
  bool output_xhtml = false;
  bool use_long_html_extension = true;  // "html", not "htm"
  bool escape_double_byte_url_chars = false;
  NanoTrellis::UnicodeString extra_text;  // never stored
  EmptyCells spacers_empty_cells = EmptyCells::kSpacerWithImageSize;
  CellSizes td_width_height = CellSizes::kAutomatic;
  ImageMapType image_map_type = ImageMapType::kClient;
  ImageMapLocation image_map_location = ImageMapLocation::kBottom;

  friend bool operator==(const HTMLSettings&, const HTMLSettings&) = default;
};

struct HTMLBackgroundSettings {
  bool use_image_as_background = false;
  BackgroundColorState color_state = BackgroundColorState::kMatte;
  RGBColor color{0xFFFF, 0xFFFF, 0xFFFF};  // for kCustom
  NanoTrellis::UnicodeString image_path;   // of another image to show behind the page

  FilePath GetImagePath() const;  // empty when there is none, or none that can be a path here

  friend bool operator==(const HTMLBackgroundSettings&, const HTMLBackgroundSettings&) = default;
};

struct MetadataOutputSettings {
  bool add_copyright = true;
  bool add_exif = false;
  bool add_xmp = false;
  bool write_minimal_xmp = false;
  bool add_xmp_source_file_uri = false;
  bool write_xmp_to_sidecar_files = false;
  bool extra_flag = false;  // never stored

  friend bool operator==(const MetadataOutputSettings&, const MetadataOutputSettings&) = default;
};

struct OutputSettings {
  HTMLSettings html;
  HTMLBackgroundSettings background;
  MetadataOutputSettings metadata;

  friend bool operator==(const OutputSettings&, const OutputSettings&) = default;
};
