// The record of quad tiles: a version, the bounds, and each tile as one colour or as four planes of its full size.
#include <array>

#include "foundation/regions/grect_tile_iterator.h"
#include "foundation/streams/read_stream.h"
#include "foundation/streams/write_stream.h"
#include "imaging/pixels/quads/native_quad_tiles.h"
#include "imaging/pixels/storage/stored_rows.h"
#include "imaging/pixels/tiles/tile_walk.h"
#include "imaging/suites/file/packbits.h"

using namespace Tamarind;

namespace {

constexpr int32_t kVersion = 1;
constexpr int32_t kConstantTile = 1, kTileOfPlanes = 2;
constexpr int32_t kPackedPlane = 3, kRawPlane = 4;
constexpr uint64_t kLeastTileBytes = 12;  // its kind, a colour and the length of an extension

using Plane = std::array<uint8_t, kTileBytes>;

void RequireUnderstood(bool understood) {
  if (understood) return;
  NanoTrellis::ThrowOperationFailedText(
      "$$$/Err/Coppice/BadNativeQuadTileBufferVersion=The tile buffer is in a format that this version of Coppice does "
      "not understand.");
}

GRectTileIterator TilesOf(const GRect& bounds) { return {bounds, Channel::kTileSize, Channel::kTileSize}; }

void WritePlane(SWriteStream& stream, const Plane& plane) {
  const uint32_t packed_size = GetPackedRowSize(plane);
  const bool packs = packed_size < plane.size();
  stream.WriteLong(packs ? kPackedPlane : kRawPlane);
  stream.WriteCount(packs ? packed_size : plane.size());
  packs ? WritePackedRow(stream, plane) : stream.WriteBytes(plane);
}

void ReadPlane(SReadStream& stream, Plane& plane) {
  const int32_t method = stream.ReadLong();
  const int32_t length = stream.ReadLong();
  RequireUnderstood(length >= 0 && uint64_t(length) <= stream.GetRemaining());
  if (method == kRawPlane && size_t(length) == plane.size()) return stream.ReadBytes(plane);
  RequireUnderstood(method == kPackedPlane);
  const std::vector<uint8_t> packed = stream.ReadBlock(uint64_t(length));
  RequireUnderstood(FileSuite::PackBitsDecodeCounted(packed.data(), plane.data(), length, int32_t(plane.size())));
}

bool IsOfOneColor(const NativeQuadTiles& picture, const GRect& tile) {
  return std::ranges::all_of(std::array{0, 1, 2, 3}, [&](int component) {
    return picture.ExtractChannel(component).FindUniformValue(tile).has_value();
  });
}

void WriteTile(SWriteStream& stream, const NativeQuadTiles& picture, const GRect& tile) {
  if (IsOfOneColor(picture, tile)) {
    stream.WriteLong(kConstantTile);
    stream.WriteOSType(picture.GetPixel(tile.Origin()).ToNumber());
  } else {
    stream.WriteLong(kTileOfPlanes);
    for (int component = 0; component < 4; ++component) {
      Plane plane{};
      picture.ReadComponent(tile, plane.data(), component, kTileRowBytes);
      WritePlane(stream, plane);
    }
  }
  stream.WriteLong(0);
}

void ReadTile(SReadStream& stream, NativeQuadTiles& picture, const GRect& tile) {
  const int32_t kind = stream.ReadLong();
  if (kind == kConstantTile) {
    picture.FillRect(tile, NativeQuad::FromNumber(stream.ReadOSType()));
  } else {
    RequireUnderstood(kind == kTileOfPlanes);
    Plane plane;
    for (int component = 0; component < 4; ++component) {
      ReadPlane(stream, plane);
      picture.WriteComponent(tile, plane.data(), component, kTileRowBytes);
    }
  }
  stream.Skip(stream.ReadULong());  // what later versions may add
}

}  // namespace

void NativeQuadTiles::WriteToStream(SWriteStream& stream) const {
  NanoTrellis::Require(AreSoundBounds(GetBounds()));
  stream.WriteLong(kVersion);
  WriteStoredRect(stream, GetBounds(), EdgeOrder::kLeftFirst);
  GRectTileIterator tile = TilesOf(GetBounds());
  stream.WriteCount(uint64_t(tile.CountTiles()));
  for (; tile.More(); tile.Next()) WriteTile(stream, *this, *tile);
}

void NativeQuadTiles::ReadFromStream(SReadStream& stream) {
  RequireUnderstood(stream.ReadLong() == kVersion);
  const GRect bounds = ReadStoredRect(stream, EdgeOrder::kLeftFirst);
  RequireUnderstood(AreSoundBounds(bounds));
  NativeQuadTiles read(bounds, ImageTileArray::kClearWhite);
  GRectTileIterator tile = TilesOf(read.GetBounds());
  const uint32_t count = stream.ReadULong();
  RequireUnderstood(count == tile.CountTiles() && count * kLeastTileBytes <= stream.GetRemaining());
  for (; tile.More(); tile.Next()) ReadTile(stream, read, *tile);
  *this = std::move(read);
}
