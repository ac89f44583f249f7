/*
 * Reads and writes a run of tagged blocks, made of signature, key, length, data and padding.
 * ReadSectionBlocks() takes one header after another until there is none, and ReadBlock() hands
 * the data on to the image. The loop then moves the stream to the next block itself, however
 * little of the data was read. Blocks with an unfamiliar key or signature go to the image as
 * extension resources. Padding is counted from the first block, in reading and writing alike.
 */
#include "imaging/persistence/layered/section_blocks.h"

#include "foundation/streams/block_padding.h"
#include "imaging/colors/pattern_stream.h"
#include "imaging/core/image/image.h"
#include "imaging/persistence/image_extra_data.h"
#include "imaging/persistence/layered/layered_file.h"
#include "imaging/pixels/storage/unknown_format.h"
#include "imaging/suites/editor_signature.h"

namespace Tamarind {
namespace {

enum SectionKey : uint32_t {
  kPatterns = FourCC("Patt"),
  kAnnotations = FourCC("Anno"),
  kLinkedFiles = FourCC("lnkD"),
  // Pixels for programs that keep more than 8 bits.
  kLayers = FourCC("Layr"),
  kLayers16 = FourCC("Lr16"),
  kMask = FourCC("LMsk"),
  kAlpha = FourCC("Alph"),
  kTransparency = FourCC("MTrn"),
  kTransparency16 = FourCC("Mt16"),
};

bool IsChannelBlock(uint32_t key) {
  return key == kMask || key == kAlpha || key == kTransparency || key == kTransparency16;
}

struct BlockHeader {
  uint32_t signature;
  uint32_t key;
  std::optional<uint64_t> length;  // without one, the next block follows what was read of this
};

std::optional<BlockHeader> ReadTaggedBlockHeader(SReadStream& stream, uint64_t limit, bool is_version3) {
  if (stream.GetPosition() + kBlockHeaderSize > limit) return std::nullopt;
  if (is_version3 && stream.PeekByte() == 0) return std::nullopt;  // the compression word of the merged image
  // Braces evaluate from left to right, so the signature is read before the key.
  BlockHeader header{stream.ReadOSType(), stream.ReadOSType(), std::nullopt};
  const bool is_long = header.key == kLinkedFiles || (is_version3 && IsChannelBlock(header.key));
  const int64_t length = is_long ? stream.ReadLongLong() : stream.ReadLong();
  if (length >= 0) header.length = uint64_t(length);
  // With the data starting at 1012 and a limit of 1100, a length of 88 fits and 89 throws.
  if (stream.GetPosition() + header.length.value_or(0) > limit) ThrowUnknownLayeredFormat();
  return header;
}

void ReadBlock(const BlockHeader& header, SReadStream& stream, uint64_t data_end, CImage& image) {
  // A foreign signature may come with one of the keys above; 0 matches none of them, so the block
  // goes on as an extension, with its real key.
  const uint32_t key = header.signature == kEditorSignature ? header.key : 0;
  if (key == kPatterns) {
    VDPatternList patterns;
    // Without a length the data is not read, and the image gets an empty list.
    if (header.length) ReadPatterns(stream, data_end, patterns);
    image.SetPatterns(std::move(patterns));
  } else if (key == kAnnotations) {
    GetImageExtraData(image).GetAnnotations() = ReadAnnotationList(stream, data_end - stream.GetPosition());
  } else if (key != kLayers && key != kLayers16 && !IsChannelBlock(key)) {
    image.ReadExtensionResource(header.signature, header.key, stream, data_end);
  }
}

template <class WriteData>
void WriteBlock(SWriteStream& stream, SectionKey key, uint64_t first_block, const WriteData& write_data) {
  stream.WriteOSType(kEditorSignature);
  stream.WriteOSType(key);
  StWriteLengthMarker length(stream);
  write_data();
  // Closed before the padding, which the length must not include: the reader works out the padding
  // for itself.
  length.Close();
  WritePadding(stream, first_block);
}

}  // namespace

void ReadSectionBlocks(SReadStream& stream, uint64_t limit, bool is_version3, CImage& image) {
  const uint64_t first_block = stream.GetPosition();
  image.NotifyBlocksBegin();
  while (const std::optional<BlockHeader> header = ReadTaggedBlockHeader(stream, limit, is_version3)) {
    const uint64_t data_end = header->length ? stream.GetPosition() + *header->length : limit;
    ReadBlock(*header, stream, data_end, image);
    const uint64_t end = header->length ? data_end : stream.GetPosition();
    // The last block may lack its padding.
    const uint64_t padded_end = std::min(end + ((first_block - end) & 3), limit);
    if (stream.GetPosition() > padded_end) ThrowUnknownLayeredFormat();
    stream.SetPosition(padded_end);
  }
  image.NotifyBlocksEnd();
}

void WriteSectionBlocks(CImage& image, SWriteStream& stream) {
  // Taken before anything is written, so the stream must already stand where the first block
  // belongs.
  const uint64_t first_block = stream.GetPosition();
  if (!image.GetPatterns().empty())
    WriteBlock(stream, kPatterns, first_block, [&] { WritePatterns(stream, image.GetPatterns()); });
  image.WriteExtensionResources(stream);
  if (const AnnotationList& annotations = GetImageExtraData(image).GetAnnotations(); !annotations.empty())
    WriteBlock(stream, kAnnotations, first_block, [&] { WriteAnnotationList(annotations, stream); });
}

}  // namespace Tamarind
