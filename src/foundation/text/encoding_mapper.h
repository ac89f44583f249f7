#pragma once

#include <cstdint>
#include <string>
#include <string_view>
#include <unordered_map>

// An encoding of one or two bytes a character, given as a table.
class SEncodingMapper {
 public:
  virtual ~SEncodingMapper() = default;

  // A code from 256 on has two bytes, and its upper one becomes a lead byte. A character's first code is the one
  // written.
  void AddMapping(uint16_t code, char16_t character);

  // What has no partner on the other side becomes "?" or `fallback`, and sets `lossy`.
  std::u16string ToUnicode(std::string_view text, bool* lossy = nullptr) const;
  std::string FromUnicode(std::u16string_view text, bool* lossy = nullptr, char fallback = '?') const;

 protected:
  // These are asked before the table; true when they have appended something in its place. The second one makes curly
  // quotation marks straight and writes something readable for some characters that the table lacks.
  virtual bool ConvertUnmappedByte(uint16_t, std::u16string&) const { return false; }
  virtual bool ConvertUnmappedChar(char16_t character, std::string& out) const;

 private:
  static constexpr char16_t kLeadByte = 0xFFFF;

  std::unordered_map<uint16_t, char16_t> characters_;
  std::unordered_map<char16_t, uint16_t> codes_;
};

// Text in the 8-bit encodings that files name: Mac OS Roman (with the euro sign) and Windows code page 1252.
//
// Curly quotation marks become straight ones. A character that the encoding lacks is written as something readable
// where there is such a thing ("TM"), else as "?", and `lossy` is set.
std::string WStringToMacRoman(std::u16string_view text, bool* lossy = nullptr);
std::string WStringToWindowsLatin(std::u16string_view text, bool* lossy = nullptr);

std::u16string MacRomanToWString(std::string_view text);
std::u16string WindowsLatinToWString(std::string_view text);
