#include "html/text/output_paths.h"

#include "foundation/files/file_name_rules.h"
#include "foundation/text/native_text.h"
#include "foundation/text/text_editing.h"
#include "html/text/escaping.h"
#include "html/text/output_charset.h"

std::u16string GetHTMLExtension(bool use_long_extension) { return use_long_extension ? u"html" : u"htm"; }

FilePath MakeOutputFilePath(const DirectoryPath& folder, std::u16string_view base_name, std::u16string_view infix,
                            std::u16string_view extension, const NameCompatibility& compatibility) {
  auto clean = [](std::u16string_view text) { return WStringToNativeString(RemoveChar(std::u16string(text), u'/')); };
  std::string name = clean(base_name);
  std::string suffix = SanitizeName(clean(infix) + clean(extension));
  if (compatibility.mac) name = SanitizeShortName(name, suffix.size());
  if (compatibility.unix_like) name = SanitizeWebName(name, suffix.size());
  // The strictest rule comes last, whatever the settings say: pages travel, and stored ones expect these names.
  name = SanitizeName(name, suffix.size());
  return FilePath(folder, name + suffix);
}

std::u16string MakeImageFolderURL(const FileSavingSettings& settings) {
  if (!settings.use_image_subfolder) return {};
  std::u16string name = TrimBlanks(settings.image_subfolder_name.UTF16());
  if (!name.empty() && !name.ends_with(u'/')) name += u'/';
  return name;
}

namespace {

// In a page that isn't in UTF-8, browsers would send letters of an address in the page's encoding.
bool EscapesLetters(const HTMLSettings& settings) {
  return settings.escape_double_byte_url_chars || !GetOutputCharset(settings).IsUnicode();
}

}  // namespace

std::u16string MakeFileURL(std::u16string_view relative_path, const HTMLSettings& settings) {
  return EscapeURL(relative_path, EscapesLetters(settings));
}

std::u16string MakeLinkURL(std::u16string_view url, const HTMLSettings& settings) {
  return EscapesLetters(settings) ? EscapeLettersInURL(url) : std::u16string(url);
}
