/*
 * Converts between UTF-16 and encodings of one or two bytes by means of two hash tables, one for
 * each direction. AddMapping fills both; ToUnicode reads the one by code and FromUnicode the one
 * by character, and both ask a virtual hook before they trust the table. The Mac and Windows
 * mappers are built from all 256 single-byte codes on first use and then shared, unchanged, by the
 * free functions at the end.
 */
#include "foundation/text/encoding_mapper.h"

#include "platform/text/code_units.h"
#include "platform/text/encodings.h"

namespace {

// Bytes from 0x80 on. 0xBD is the ohm sign, not the letter omega.
constexpr uint16_t kMacRoman[] = {
    0x00C4, 0x00C5, 0x00C7, 0x00C9, 0x00D1, 0x00D6, 0x00DC, 0x00E1, 0x00E0, 0x00E2, 0x00E4, 0x00E3, 0x00E5,
    0x00E7, 0x00E9, 0x00E8, 0x00EA, 0x00EB, 0x00ED, 0x00EC, 0x00EE, 0x00EF, 0x00F1, 0x00F3, 0x00F2, 0x00F4,
    0x00F6, 0x00F5, 0x00FA, 0x00F9, 0x00FB, 0x00FC, 0x2020, 0x00B0, 0x00A2, 0x00A3, 0x00A7, 0x2022, 0x00B6,
    0x00DF, 0x00AE, 0x00A9, 0x2122, 0x00B4, 0x00A8, 0x2260, 0x00C6, 0x00D8, 0x221E, 0x00B1, 0x2264, 0x2265,
    0x00A5, 0x00B5, 0x2202, 0x2211, 0x220F, 0x03C0, 0x222B, 0x00AA, 0x00BA, 0x2126, 0x00E6, 0x00F8, 0x00BF,
    0x00A1, 0x00AC, 0x221A, 0x0192, 0x2248, 0x2206, 0x00AB, 0x00BB, 0x2026, 0x00A0, 0x00C0, 0x00C3, 0x00D5,
    0x0152, 0x0153, 0x2013, 0x2014, 0x201C, 0x201D, 0x2018, 0x2019, 0x00F7, 0x25CA, 0x00FF, 0x0178, 0x2044,
    0x20AC, 0x2039, 0x203A, 0xFB01, 0xFB02, 0x2021, 0x00B7, 0x201A, 0x201E, 0x2030, 0x00C2, 0x00CA, 0x00C1,
    0x00CB, 0x00C8, 0x00CD, 0x00CE, 0x00CF, 0x00CC, 0x00D3, 0x00D4, 0xF8FF, 0x00D2, 0x00DA, 0x00DB, 0x00D9,
    0x0131, 0x02C6, 0x02DC, 0x00AF, 0x02D8, 0x02D9, 0x02DA, 0x00B8, 0x02DD, 0x02DB, 0x02C7};

struct FallbackText {
  char16_t character;
  const char* text;
};

// Used only by a mapper whose table lacks the character. The Mac mapper has all of these, so there
// they keep their own codes.
constexpr FallbackText kFallbackTexts[] = {{u'\u00AE', "(R)"}, {u'\u00A9', "(C)"}, {u'\u2122', "TM"}, {u'\u00B0', "dg"},
                                           {u'\u2211', "S"},   {u'\u2206', "d"},   {u'\u2022', "."},  {u'\u2318', "#"},
                                           {u'\u00AC', "!"},   {u'\u00E9', "e"}};

SEncodingMapper MakeMapper(char16_t (*character_of)(uint8_t code)) {
  SEncodingMapper mapper;
  // The counter is wider than a byte because a uint8_t would wrap from 255 to 0 and the loop would
  // never end.
  for (uint16_t code = 0; code < 256; ++code) mapper.AddMapping(code, character_of(uint8_t(code)));
  return mapper;
}

const SEncodingMapper& MacRomanMapper() {
  static const SEncodingMapper mapper = MakeMapper([](uint8_t code) -> char16_t {
    // Code 0x11 is taken by U+2318, so the control character U+0011 has no code in this mapper and
    // is written as the fallback.
    return code == 0x11 ? u'\u2318' : code < 0x80 ? code : kMacRoman[code - 0x80];
  });
  return mapper;
}

const SEncodingMapper& WindowsLatinMapper() {
  static const SEncodingMapper mapper = MakeMapper(platform::DecodeWindowsLatin);
  return mapper;
}

}  // namespace

// Code 0x82A0 enters the pair itself and also marks 0x82 as a lead byte, which replaces any
// character 0x82 had. The mark, 0xFFFF, is no character in Unicode. When two codes share a
// character, both can be read, but try_emplace keeps the first for writing.
void SEncodingMapper::AddMapping(uint16_t code, char16_t character) {
  characters_[code] = character;
  if (code > UINT8_MAX) characters_[code >> 8] = kLeadByte;
  codes_.try_emplace(character, code);
}

std::u16string SEncodingMapper::ToUnicode(std::string_view text, bool* lossy) const {
  std::u16string result;
  bool lost = false;
  for (size_t i = 0; i < text.size(); ++i) {
    uint16_t code = uint8_t(text[i]);
    auto entry = characters_.find(code);
    // A lead byte that ends the text has no partner. It keeps its mark as entry and so turns into
    // "?" below.
    if (entry != characters_.end() && entry->second == kLeadByte && i + 1 < text.size()) {
      code = uint16_t(code << 8 | uint8_t(text[++i]));
      entry = characters_.find(code);
    }
    // The hook sees the joined code, after both bytes are taken. A pair that nobody knows
    // therefore gives one "?", not two.
    if (ConvertUnmappedByte(code, result)) continue;
    const bool is_mapped = entry != characters_.end() && entry->second != kLeadByte;
    result += is_mapped ? entry->second : u'?';
    lost |= !is_mapped;
  }
  if (lossy) *lossy = lost;
  return result;
}

std::string SEncodingMapper::FromUnicode(std::u16string_view text, bool* lossy, char fallback) const {
  std::string result;
  bool lost = false;
  for (size_t i = 0; i < text.size(); ++i) {
    // What the hook writes does not count as lost, so `lossy` stays false for "TM" or a
    // straightened quotation mark.
    if (ConvertUnmappedChar(text[i], result)) continue;
    if (const auto entry = codes_.find(text[i]); entry != codes_.end()) {
      // The upper byte goes first, as ToUnicode expects it.
      if (entry->second > UINT8_MAX) result += char(entry->second >> 8);
      result += char(entry->second);
    } else {
      lost = true;
      result += fallback;
      // The table knows single UTF-16 units only. Skipping the second half of a pair gives one
      // fallback for the character instead of two.
      if (platform::IsSurrogatePair(text, i)) ++i;
    }
  }
  if (lossy) *lossy = lost;
  return result;
}

// Quotation marks are straightened even if the table has them. Mac byte 0xD4 is read as U+2018 but
// written back as 0x27, so a round trip may change the bytes.
bool SEncodingMapper::ConvertUnmappedChar(char16_t character, std::string& out) const {
  const char* text = nullptr;
  if (character == u'\u2018' || character == u'\u2019') text = "'";
  if (character == u'\u201C' || character == u'\u201D') text = "\"";
  for (const FallbackText& fallback : kFallbackTexts)
    if (fallback.character == character && !codes_.contains(character)) text = fallback.text;
  if (text) out += text;
  return text != nullptr;
}

std::string WStringToMacRoman(std::u16string_view text, bool* lossy) {
  return MacRomanMapper().FromUnicode(text, lossy);
}

std::string WStringToWindowsLatin(std::u16string_view text, bool* lossy) {
  return WindowsLatinMapper().FromUnicode(text, lossy);
}

std::u16string MacRomanToWString(std::string_view text) { return MacRomanMapper().ToUnicode(text); }
std::u16string WindowsLatinToWString(std::string_view text) { return WindowsLatinMapper().ToUnicode(text); }
