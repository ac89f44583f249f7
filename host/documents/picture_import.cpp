#include "host/documents/picture_import.h"

#include <algorithm>
#include <future>
#include <new>

#include "host/documents/color_conversion.h"
#include "host/documents/jpeg_import.h"
#include "host/documents/png_import.h"
#include "host/file_bytes.h"
#include "platform/memory.h"

namespace {

// The first bytes tell, before a film that was named by mistake fills the memory.
bool IsPNG(const std::filesystem::path& path) {
  const auto has = [beginning = ReadFile(path, 4)](std::initializer_list<uint8_t> signature) {
    return beginning.size() >= signature.size() && std::equal(signature.begin(), signature.end(), beginning.begin());
  };
  if (has({0x89, 'P', 'N', 'G'})) return true;
  if (has({0xFF, 0xD8})) return false;
  throw Failure(path.string() + ": it is neither a PNG nor a JPEG picture");
}

}  // namespace

Picture ReadPicture(const std::filesystem::path& path, DeepColors deep_colors) {
  const bool is_png = IsPNG(path);
  try {
    const Bytes bytes = ReadFile(path);
    try {
      Picture picture = is_png ? DecodePNG(bytes, deep_colors) : DecodeJPEG(bytes);
      picture.was_jpeg = !is_png;
      DropForeignProfile(picture);
      return picture;
    } catch (const Failure& failure) {
      throw Failure(path.string() + ": " + failure.what());
    }
  } catch (const std::bad_alloc&) {
    throw OutOfMemory(path.string() + ": the picture is too large for the memory of this computer");
  }
}

std::vector<Picture> ReadPictures(const std::vector<std::filesystem::path>& paths, DeepColors deep_colors) {
  const auto at_once = size_t(platform::GetThreadCount());
  std::vector<std::future<Picture>> coming;
  std::vector<Picture> pictures;
  while (pictures.size() < paths.size()) {
    while (coming.size() < std::min(paths.size(), pictures.size() + at_once))
      coming.push_back(
          std::async(std::launch::async | std::launch::deferred, ReadPicture, paths[coming.size()], deep_colors));
    pictures.push_back(coming[pictures.size()].get());
  }
  return pictures;
}
