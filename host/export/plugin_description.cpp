#include "host/export/plugin_description.h"

#include <elf.h>

#include <cstddef>
#include <cstdint>
#include <utility>

#include "api/entry_point.h"
#include "host/failure.h"

namespace {

[[noreturn]] void FailDamaged() { throw Failure("its description is damaged"); }

std::string_view Cut(std::string_view bytes, uint64_t offset, uint64_t count) {
  if (offset > bytes.size() || count > bytes.size() - offset) FailDamaged();
  return bytes.substr(offset, count);
}

template <class Number>
Number Load(std::string_view bytes, uint64_t offset) {
  uint64_t number = 0;
  int shift = 0;
  for (char byte : Cut(bytes, offset, sizeof(Number)))
    number |= uint64_t{uint8_t(byte)} << std::exchange(shift, shift + 8);
  return Number(number);
}

std::string ReadAt(std::istream& file, uint64_t offset, uint64_t count) {
  const std::streamoff length = file.seekg(0, std::ios::end).tellg();
  if (length < 0 || offset > uint64_t(length) || count > uint64_t(length) - offset) FailDamaged();
  std::string bytes(count, '\0');
  if (!file.seekg(std::streamoff(offset)).read(bytes.data(), std::streamsize(count))) FailDamaged();
  return bytes;
}

std::string_view UpToZero(std::string_view text) { return text.substr(0, text.find('\0')); }

}  // namespace

std::string ReadLibrarySection(std::istream& library, std::string_view name) {
  const std::string header = ReadAt(library, 0, sizeof(Elf64_Ehdr));
  if (!header.starts_with(ELFMAG) || header[EI_CLASS] != ELFCLASS64 || header[EI_DATA] != ELFDATA2LSB)
    throw Failure("it is no library for this machine");
  const size_t count = Load<Elf64_Half>(header, offsetof(Elf64_Ehdr, e_shnum));
  const std::string table =
      ReadAt(library, Load<Elf64_Off>(header, offsetof(Elf64_Ehdr, e_shoff)), count * sizeof(Elf64_Shdr));
  const auto get_entry = [&](size_t index) { return Cut(table, index * sizeof(Elf64_Shdr), sizeof(Elf64_Shdr)); };
  const auto read_section = [&](size_t index) {
    return ReadAt(library, Load<Elf64_Off>(get_entry(index), offsetof(Elf64_Shdr, sh_offset)),
                  Load<Elf64_Xword>(get_entry(index), offsetof(Elf64_Shdr, sh_size)));
  };
  const std::string names = read_section(Load<Elf64_Half>(header, offsetof(Elf64_Ehdr, e_shstrndx)));
  for (size_t i = 0; i < count; ++i) {
    const size_t place = Load<Elf64_Word>(get_entry(i), offsetof(Elf64_Shdr, sh_name));
    if (place < names.size() && UpToZero(std::string_view(names).substr(place, name.size() + 1)) == name)
      return read_section(i);
  }
  return {};
}

std::map<VDCode, std::string> ParsePropertyList(std::string_view list) {
  constexpr size_t kCountAt = 6, kFirstProperty = 10, kKeyAt = 4, kLengthAt = 12, kDataAt = 16;
  std::map<VDCode, std::string> properties;
  uint64_t place = kFirstProperty;
  for (uint32_t left = Load<uint32_t>(list, kCountAt); left > 0; --left) {
    const uint64_t length = Load<uint32_t>(list, place + kLengthAt);
    properties[Load<VDCode>(list, place + kKeyAt)] = Cut(list, place + kDataAt, length);
    place += kDataAt + (length + 3) / 4 * 4;
  }
  return properties;
}

std::string ReadEntryName(std::istream& library) {
  const std::string list = ReadLibrarySection(library, kVDPropertyListSection);
  if (list.empty()) throw Failure("it has no description");
  const std::string name(UpToZero(ParsePropertyList(list)[kVDPluginEntryProperty]));
  if (name.empty()) throw Failure("it names no entry point");
  return name;
}
