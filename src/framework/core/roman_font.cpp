/*
 * Keeps the first answer; only the exact text "Yes" turns it on.
 */
#include "framework/core/roman_font.h"

#include "foundation/text/string_key.h"

bool ForceRomanFontOnCJKV() {
  static const bool forced = NanoTrellis::LocalizeStringKey("$$$/SPECIAL/ForceRomanFontOnCJKV=Yes").UTF16() == u"Yes";
  return forced;
}
