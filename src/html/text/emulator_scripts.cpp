#include "html/text/emulator_scripts.h"

#include "html/text/escaping.h"

std::u16string MakeEmulateScript(std::u16string_view path) {
  return u"app.emulate('" + EscapeApostrophes(path) + u"'); ";
}

std::u16string MakeEmulateVersionScript(int32_t profile, std::u16string_view version, std::u16string_view path) {
  constexpr const char16_t* kFileTypes[] = {u"FileType.SVG,", u"FileType.SVGBASIC,", u"FileType.SVGTINY,",
                                            u"FileType.SVGTINYPLUS,"};
  if (profile < 0 || path.empty()) return {};
  std::u16string script = u"app.emulateVersion('" + EscapeApostrophes(path) + u"',";
  if (size_t(profile) < std::size(kFileTypes)) script.append(kFileTypes[profile]).append(version).append(u");");
  return script;
}
