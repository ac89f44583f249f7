#include "platform/fonts.h"

#include <fontconfig/fontconfig.h>

#include "platform/late_library.h"

namespace platform {

namespace {

void* GetLibrary() {
  static void* const library = LoadLateLibrary("libfontconfig.so.1");
  return library;
}

#define FONTCONFIG(name) LATE_FUNCTION(GetLibrary(), name)

void AppendLanguages(const FcPattern* font, std::vector<std::string>& languages) {
  FcLangSet* set = nullptr;
  if (FONTCONFIG(FcPatternGetLangSet)(font, FC_LANG, 0, &set) != FcResultMatch) return;
  FcStrSet* const names = FONTCONFIG(FcLangSetGetLangs)(set);
  FcStrList* const list = FONTCONFIG(FcStrListCreate)(names);
  while (const FcChar8* name = FONTCONFIG(FcStrListNext)(list))
    languages.emplace_back(reinterpret_cast<const char*>(name));
  FONTCONFIG(FcStrListDone)(list);
  FONTCONFIG(FcStrSetDestroy)(names);
}

}  // namespace

std::vector<std::string> GetFontLanguages(const std::string& family) {
  std::vector<std::string> languages;
  if (!GetLibrary()) return languages;
  FcPattern* const wanted = FONTCONFIG(FcPatternBuild)(nullptr, FC_FAMILY, FcTypeString, family.c_str(), nullptr);
  FcObjectSet* const fields = FONTCONFIG(FcObjectSetBuild)(FC_LANG, nullptr);
  if (FcFontSet* const fonts = FONTCONFIG(FcFontList)(nullptr, wanted, fields)) {
    for (int i = 0; i < fonts->nfont; ++i) AppendLanguages(fonts->fonts[i], languages);
    FONTCONFIG(FcFontSetDestroy)(fonts);
  }
  FONTCONFIG(FcObjectSetDestroy)(fields);
  FONTCONFIG(FcPatternDestroy)(wanted);
  return languages;
}

}  // namespace platform
