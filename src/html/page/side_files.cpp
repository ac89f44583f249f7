#include "html/page/side_files.h"

#include <algorithm>
#include <filesystem>
#include <vector>

#include "foundation/files/file_system.h"
#include "foundation/files/safe_file_writer.h"
#include "platform/picture_files.h"

namespace {

constexpr uint8_t kSpacerGIF[] = {
    'G',  'I',  'F',  '8',  '9', 'a', 1, 0, 1, 0, 0x80, 0, 0,  // 1 x 1 pixels, a palette of two colours
    0,    0,    0,    0,    0,   0,                            // both black
    0x21, 0xF9, 4,    1,    0,   0,   0, 0,                    // colour 0 is transparent
    0x2C, 0,    0,    0,    0,   1,   0, 1, 0, 0,              // the image fills the screen
    2,    2,    0x44, 0x01, 0,                                 // one pixel of colour 0
    0x3B,
};

}  // namespace

void WriteSpacerGIF(const FilePath& path) {
  StSafeFileWriter writer(path, std::endian::little);
  writer.GetStream().WriteBytes(kSpacerGIF);
  writer.Commit();
}

FilePath FindBackgroundImage(const HTMLBackgroundSettings& settings) {
  FilePath path = settings.GetImagePath();
  return platform::IsPictureFile(path.GetText()) ? path : FilePath();
}

void CopyBackgroundImage(const HTMLBackgroundSettings& settings, const FilePath& destination) {
  FilePath source = FindBackgroundImage(settings);
  std::error_code error;  // there is no such file yet
  if (source.IsEmpty() || std::filesystem::equivalent(source.GetText(), destination.GetText(), error)) return;
  std::unique_ptr<FilePort> port = OpenPort(source, FileUse::kReading);
  StSafeFileWriter writer(destination, std::endian::little);
  std::vector<uint8_t> buffer(1 << 16);
  for (uint64_t offset = 0, length = port->GetLength(); offset < length; offset += buffer.size()) {
    std::span<uint8_t> piece(buffer.data(), size_t(std::min<uint64_t>(buffer.size(), length - offset)));
    port->ReadAt(offset, piece);
    writer.GetStream().WriteBytes(piece);
  }
  writer.Commit();
}
