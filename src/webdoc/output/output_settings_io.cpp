/*
 * Turns output settings into nested value dictionaries and back. The VisitFields overloads pair
 * the fields of a record with their keys, and both directions walk them: ToDictionary collects the
 * fields as values, and ReadRecord puts back those whose keys a dictionary contains. Records
 * within records recurse through ToValue and ReadValue, so the dictionary has the shape of the
 * records. The background colour goes beside this walk, as three keys. WithChanges merges settings
 * through the same dictionaries.
 */
#include "webdoc/output/output_settings_io.h"

#include <algorithm>
#include <concepts>
#include <type_traits>

#include "foundation/files/file_system.h"
#include "foundation/files/safe_file_writer.h"
#include "foundation/streams/read_stream.h"
#include "foundation/values/descriptor_stream.h"
#include "foundation/values/value_changes.h"

using NanoTrellis::UnicodeString;

namespace {

// ReadOutputSettings tests for exactly this number, so raising it makes the reader drop the fields
// of data written before.
constexpr int32_t kVersion = 0;

// One overload thus serves const records for writing and mutable ones for reading, while the
// constraint keeps the overloads of different records apart.
template <class Type, class Record>
concept MaybeConst = std::same_as<std::remove_const_t<Type>, Record>;

// The stored fields of each record, for reading and writing alike: calls `visit(key, field)`.

template <MaybeConst<NameCompatibility> Record, class Visit>
void VisitFields(Record& names, const Visit& visit) {
  // The keys are the stored form. If one is renamed, data written under the old key no longer
  // fills the field, which then keeps its default without an error.
  visit("NameCompatMac", names.mac);
  visit("NameCompatWindows", names.windows);
  visit("NameCompatUNIX", names.unix_like);
}

template <MaybeConst<FileSavingSettings> Record, class Visit>
void VisitFields(Record& saving, const Visit& visit) {
  visit("NameCompatibility", saving.name_compatibility);
  // These three are lists of components, which have a ToValue and a ReadValue of their own.
  visit("SavingFileNameComponents", saving.image_names);
  visit("HtmlFileNameComponents", saving.html_names);
  visit("SliceFileNameComponents", saving.slice_names);
  visit("CopyBackground", saving.copy_background);
  visit("UseImageSubfolder", saving.use_image_subfolder);
  visit("OutputMultipleFiles", saving.output_multiple_files);
  visit("UseLongExtensions", saving.use_long_extensions);
  visit("IncludeXMP", saving.include_xmp);
  visit("ImageSubfolderName", saving.image_subfolder_name);
  visit("DuplicateFileNameBehavior", saving.duplicate_file_name_behavior);
}

template <MaybeConst<HTMLSettings> Record, class Visit>
void VisitFields(Record& html, const Visit& visit) {
  visit("TagCase", html.tag_case);
  visit("AttributeCase", html.attribute_case);
  visit("Encoding", html.encoding);
  visit("LineEndings", html.line_endings);
  visit("Indent", html.indent);
  visit("QuoteAllAttributes", html.quote_all_attributes);
  visit("CloseAllTags", html.close_all_tags);
  visit("FileSavingSettings", html.file_saving);
  visit("SpacersVertical", html.spacers_vertical);
  visit("SpacersHorizontal", html.spacers_horizontal);
  visit("UseCSS", html.use_css);
  visit("StylesFormat", html.styles_format);
  visit("IncludeComments", html.include_comments);
  visit("IncludeZeroMargins", html.include_zero_margins);
  visit("WeftpageCompatible", html.weftpage_compatible);
  visit("AlwaysAddAltAttribute", html.always_add_alt_attribute);
  visit("OutputXHTML", html.output_xhtml);
  visit("UseLongHTMLExtension", html.use_long_html_extension);
  visit("EscapeDoubleByteURLChars", html.escape_double_byte_url_chars);
  visit("SpacersEmptyCells", html.spacers_empty_cells);
  visit("TDWidthHeight", html.td_width_height);
  visit("ImageMapType", html.image_map_type);
  visit("ImageMapLocation", html.image_map_location);
}

// The colour isn't visited here because it spans three keys. WriteColor and ReadColor take care of
// it.
template <MaybeConst<HTMLBackgroundSettings> Record, class Visit>
void VisitFields(Record& background, const Visit& visit) {
  visit("UseImageAsBackground", background.use_image_as_background);
  visit("BackgroundColorState", background.color_state);
  visit("BackgroundImagePath", background.image_path);
}

template <MaybeConst<MetadataOutputSettings> Record, class Visit>
void VisitFields(Record& metadata, const Visit& visit) {
  // The key differs from the field's name; data is found under the key alone.
  visit("AddCustomKQ", metadata.add_copyright);
  visit("AddEXIF", metadata.add_exif);
  visit("AddXMP", metadata.add_xmp);
  visit("WriteMinimalXMP", metadata.write_minimal_xmp);
  visit("AddXMPSourceFileURI", metadata.add_xmp_source_file_uri);
  visit("WriteXMPToSidecarFiles", metadata.write_xmp_to_sidecar_files);
}

// WriteColor and ReadColor index their channels by the position in this array, so the order red,
// green, blue binds both.
constexpr const char* kColorKeys[] = {"BackgroundColorRed", "BackgroundColorGreen", "BackgroundColorBlue"};

// Declared ahead because ToValue and ToDictionary call each other for nested records.
template <class Record>
ValueDictionary ToDictionary(const Record& record);

template <class Field>
Value ToValue(const Field& field) {
  // Enums are stored as their numbers, so renumbering an enumerator changes what stored data
  // means. UnicodeString is a class too, but a plain value rather than a record with fields.
  if constexpr (std::is_enum_v<Field>)
    return int32_t(field);
  else if constexpr (std::is_class_v<Field> && !std::same_as<Field, UnicodeString>)
    return ToDictionary(field);
  else
    return field;
}

// The list mixes numbers and strings: a user text is stored as the text itself, any other
// component as the number of its type. The type of the value tells them apart on reading.
template <>
Value ToValue(const FileNameComponents& components) {
  ValueList list;
  for (const FileNameComponent& component : components) {
    bool is_text = component.GetType() == EFileNameComponent::kUserText;
    list.Append(is_text ? Value(component.GetText()) : Value(int32_t(component.GetType())));
  }
  return list;
}

// Colours are stored with 8 bits a channel.
void WriteColor(RGBColor color, ValueDictionary& dictionary) {
  NativeQuad pixel = color.ToPixel();
  const int32_t channels[] = {pixel.red, pixel.green, pixel.blue};
  for (size_t i = 0; i < std::size(kColorKeys); ++i) dictionary.Set(kColorKeys[i], channels[i]);
}

template <class Record>
ValueDictionary ToDictionary(const Record& record) {
  ValueDictionary dictionary;
  VisitFields(record, [&](const char* key, const auto& field) { dictionary.Set(key, ToValue(field)); });
  if constexpr (std::same_as<Record, HTMLBackgroundSettings>) WriteColor(record.color, dictionary);
  return dictionary;
}

template <class Record>
void ReadRecord(const ValueDictionary& dictionary, Record& record);

// For their exact types these overloads win over the template below, which is left with enums and
// records.
void ReadValue(const Value& value, bool& field) { field = value.GetBool(); }
void ReadValue(const Value& value, int32_t& field) { field = value.GetLong(); }
void ReadValue(const Value& value, UnicodeString& field) { field = value.GetString(); }

void ReadValue(const Value& value, FileNameComponents& components) {
  const ValueList& list = value.GetList();
  // A list of 2 sets the components 0 and 1 and leaves the rest as they were; entries beyond the
  // last component are ignored.
  for (size_t i = 0; i < std::min(list.GetCount(), components.GetCount()); ++i) {
    const Value& slot = list.Get(i);
    // Made afresh for each slot, so a value that is neither number nor string resets the component
    // instead of leaving the old one.
    FileNameComponent component;
    if (slot.GetType() == ValueType::kLong) component = EFileNameComponent(slot.GetLong());
    if (slot.GetType() == ValueType::kString) component = FileNameComponent(slot.GetString());
    components.SetComponent(i, component);
  }
}

// A nested record is filled in place: fields that its dictionary lacks keep what they had.
template <class Field>
void ReadValue(const Value& value, Field& field) {
  if constexpr (std::is_enum_v<Field>)
    field = Field(value.GetLong());
  else
    ReadRecord(value.GetDictionary(), field);
}

// A colour counts only when it is complete.
void ReadColor(const ValueDictionary& dictionary, RGBColor& color) {
  uint8_t channels[3];
  for (size_t i = 0; i < std::size(kColorKeys); ++i) {
    // Returning here leaves `color` as the caller had it: the default when reading, the own colour
    // in WithChanges.
    if (!dictionary.Contains(kColorKeys[i])) return;
    channels[i] = uint8_t(dictionary.Get(kColorKeys[i]).GetLong());
  }
  // Alpha isn't stored, so the colour is made opaque.
  color = RGBColor(NativeQuad{.blue = channels[2], .green = channels[1], .red = channels[0], .alpha = 255});
}

template <class Record>
void ReadRecord(const ValueDictionary& dictionary, Record& record) {
  VisitFields(record, [&](const char* key, auto& field) {
    // Skipping missing keys is what lets the defaults show through for data that holds the version
    // alone.
    if (dictionary.Contains(key)) ReadValue(dictionary.Get(key), field);
  });
  if constexpr (std::same_as<Record, HTMLBackgroundSettings>) ReadColor(dictionary, record.color);
}

// ToDictionary and ReadRecord stand above this overload and still find it: argument-dependent
// lookup happens at instantiation, and the lambda they pass belongs to this unnamed namespace.
template <MaybeConst<OutputSettings> Record, class Visit>
void VisitFields(Record& settings, const Visit& visit) {
  visit("HTMLSettings", settings.html);
  visit("HTMLBackgroundSettings", settings.background);
  visit("MetadataOutputSettings", settings.metadata);
}

}  // namespace

void WriteOutputSettings(const OutputSettings& settings, SWriteStream& stream) {
  ValueDictionary dictionary;
  // It is all or nothing: one field that differs from the defaults has all fields written.
  if (settings != OutputSettings()) dictionary = ToDictionary(settings);
  // This has to follow the assignment above, which replaces the whole dictionary.
  dictionary.Set("Version", kVersion);
  WriteActionDescriptor(stream, dictionary);
}

OutputSettings ReadOutputSettings(SReadStream& stream) {
  ValueDictionary dictionary = ReadActionDescriptor(stream);
  OutputSettings settings;
  if (dictionary.Get("Version") == Value(kVersion)) ReadRecord(dictionary, settings);
  return settings;
}

OutputSettings ReadOutputSettingsFile(const FilePath& file) {
  const std::unique_ptr<FilePort> port = OpenPort(file, FileUse::kReading);
  // The byte order must match the one in WriteOutputSettingsFile.
  SReadStream stream(*port, std::endian::big);
  return ReadOutputSettings(stream);
}

void WriteOutputSettingsFile(const OutputSettings& settings, const FilePath& file) {
  StSafeFileWriter writer(file, std::endian::big);
  WriteOutputSettings(settings, writer.GetStream());
  // An exception while writing skips this line, and the old file stays.
  writer.Commit();
}

OutputSettings WithChanges(const OutputSettings& own, const OutputSettings& before, const OutputSettings& after) {
  OutputSettings changed = own;
  ReadRecord(WithChanges(ToDictionary(own), ToDictionary(before), ToDictionary(after)), changed);
  // Merged key by key, a colour could become one that nobody chose. With 10, 20, 30 in `own` and a
  // change from 255, 255, 255 to 255, 0, 0, red counts as unchanged and the merge gives 10, 0, 0.
  // The next line therefore takes the new colour whole.
  const bool has_new_color = after.background.color != before.background.color;  // one choice, stored as three
  if (has_new_color) changed.background.color = after.background.color;
  return changed;
}
