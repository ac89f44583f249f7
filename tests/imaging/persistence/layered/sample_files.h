// Layered files that are put together by hand, and what reading and writing them takes.
#pragma once

#include <gtest/gtest.h>

#include <initializer_list>
#include <string>

#include "imaging/core/image/image.h"
#include "imaging/persistence/imaging_startup.h"
#include "imaging/persistence/layered/layered_format.h"
#include "tests/imaging/record_bytes.h"

using Bytes = std::vector<uint8_t>;

inline Bytes Join(std::initializer_list<Bytes> parts) {
  Bytes all;
  for (const Bytes& part : parts) all.insert(all.end(), part.begin(), part.end());
  return all;
}
inline Bytes Shorts(std::initializer_list<int> numbers) { return RecordBytes().Shorts(numbers).bytes; }
inline Bytes Longs(std::initializer_list<int64_t> numbers) { return RecordBytes().Longs(numbers).bytes; }
inline Bytes Text(std::string_view text) { return RecordBytes().Text(text).bytes; }
// The length goes in front as one long and doesn't count itself, so empty data gives just a zero
// long.
inline Bytes Sized(const Bytes& data) { return Join({Longs({std::ssize(data)}), data}); }
// A zero word stands ahead of the samples, so Raw({10, 20}) is four bytes long.
inline Bytes Raw(const Bytes& samples) { return Join({Shorts({0}), samples}); }

inline Bytes Block(std::string_view key, const Bytes& data) { return Join({Text("7QIM"), Text(key), Sized(data)}); }
// Data of odd length is followed by one zero byte that the length leaves out: three bytes of data
// are stored with a length of 3 and take up four bytes. The parentheses in Bytes(n) matter, as
// braces would make a single byte of value n.
inline Bytes Resource(int id, const Bytes& data) {
  return Join({Text("7QIM"), Shorts({id, 0}), Sized(data), Bytes(data.size() % 2)});
}

// Of 2 x 1 pixels.
struct HandLayer {
  struct Channel {
    int id;
    Bytes data = Raw({10, 20});
  };

  // Holds the channel lengths but not the channel data, which HandFile::GetBytes adds behind the
  // records of all layers. The lengths are taken from the data, so a test that changes a channel's
  // data gets a matching record.
  Bytes GetRecord() const {
    Bytes entries = Shorts({int(channels.size())});
    for (const Channel& channel : channels)
      entries = Join({entries, Shorts({channel.id}), Longs({std::ssize(channel.data)})});
    const Bytes extra = Join({mask, Longs({0, 0}), blocks});  // no blend ranges and no name
    return Join({rect, entries, Text("7QIM"), Text(mode), {opacity, 0, 0, 0}, Sized(extra)});
  }

  // Top, left, bottom, right: one row of two pixels, the size that HandFile has by default.
  Bytes rect = Longs({0, 0, 1, 2});
  std::vector<Channel> channels = {{0}, {1}, {2}};
  std::string mode = "norm";
  uint8_t opacity = 255;
  // Brings its own length, here zero, whereas `blocks` is appended as it is.
  Bytes mask = Longs({0});
  Bytes blocks = {};
};

// RGB, of 2 x 1 pixels.
struct HandFile {
  Bytes GetBytes() const {
    Bytes records, pixels;
    // Records and pixels are gathered apart, since the file has the records of all layers before
    // the first channel data.
    for (const HandLayer& layer : layers) {
      records = Join({records, layer.GetRecord()});
      for (const HandLayer::Channel& channel : layer.channels) pixels = Join({pixels, channel.data});
    }
    // The merged image's transparency is told by the sign: two layers give -2. Without layers no
    // count is written, and the flag has no effect.
    const int count = merged_transparency ? -int(layers.size()) : int(layers.size());
    const Bytes info = layers.empty() ? Bytes() : Join({Shorts({count}), records, pixels});
    // The sizes are nested: the outer one spans the layer info with its own length, the global
    // mask and the blocks. In a file without layers it is 4 + 4 + 0 = 8.
    return Join({Text(signature), Shorts({version, 0, 0, 0, channels}), Longs({height, width}), Shorts({depth, mode}),
                 color_mode_data, Sized(resources), Sized(Join({Sized(info), global_mask, blocks})), merged});
  }

  std::string signature = "7QPS";
  int version = 1;
  int channels = 3;
  int height = 1;
  int width = 2;
  int depth = 8;
  int mode = 3;
  // Like `global_mask`, this includes its own length, while `resources` gets one in GetBytes.
  Bytes color_mode_data = Longs({0});
  Bytes resources = {};
  std::vector<HandLayer> layers = {};
  bool merged_transparency = false;
  Bytes global_mask = Longs({0});
  Bytes blocks = {};
  // Two samples for each of three channels. It doesn't follow `channels`, `width` or `height`, so
  // a test that changes those has to set it too.
  Bytes merged = Raw({1, 2, 3, 4, 5, 6});
};

// The last name in the path of a message's key.
inline std::string NameOf(const NanoTrellis::StringKey& message) {
  // Text from the first '=' on is cut off, so "a/b/Name=text" gives "Name". Without '=' or '/' the
  // whole text remains, as npos + 1 is 0.
  const std::string path = message.GetKeyText().substr(0, message.GetKeyText().find('='));
  return path.substr(path.rfind('/') + 1);
}

// Empty when nothing fails.
std::string RefusalOf(const auto& action) {
  // Exceptions of unrelated types pass through and fail the test.
  try {
    action();
    return "";
  } catch (const NanoTrellis::StringException& failure) {
    return NameOf(failure.GetMessageKey());
  }
}

struct OpenedFile {
  explicit OpenedFile(Bytes file) : bytes(std::move(file)) {
    format.Open(stream);
    image = CImage(format.GetWidth(), format.GetHeight());
  }

  // The order of these members counts: the stream is made from the bytes and the format from the
  // resources, so both must be initialised first.
  Bytes bytes;
  SReadStream stream{bytes, std::endian::big};
  ImageResources resources;
  Tamarind::VandelFormat format{resources};
  CImage image;
  LProgressScope progress;
};

// The base has opened the format and sized the image by the time ReadImage runs.
struct LoadedFile : OpenedFile {
  explicit LoadedFile(Bytes file) : OpenedFile(std::move(file)) { format.ReadImage(image, progress); }
  explicit LoadedFile(const HandFile& file) : LoadedFile(file.GetBytes()) {}
};

inline std::string RefusalOfFile(const HandFile& file) {
  // Braces make this a temporary; LoadedFile(file) would declare a new variable called file.
  return RefusalOf([&] { LoadedFile{file}; });
}

inline Bytes WriteLayeredFile(const CImage& image, const Tamarind::VandelFormatSettings& settings = {},
                              ImageResources resources = {}, const CImage* reference_image = nullptr) {
  Tamarind::VandelFormat format(resources, settings);
  format.SetReferenceImage(reference_image);
  LProgressScope progress;
  return WrittenBy([&](SWriteStream& stream) { format.WriteImage(image, stream, progress); });
}

// The test framework builds a new fixture for each test, so setup and teardown pair up around
// every one.
class LayeredFileTest : public testing::Test {
 protected:
  LayeredFileTest() { InitImagingForAllModes(); }
  ~LayeredFileTest() override { TermImagingForAllModes(); }
};
