/*
 * Reads and writes whole layered files, section by section in stream order. ReadHeader() must run
 * first: it fills file_, on which all later steps rely. ReadLayerStructure() may then be called
 * for an early look at the layers, and ReadImage() catches up on it if needed and reads the rest;
 * each does its work once. WriteImage() prepares a copy of the image, plans the merged channels
 * and writes header, palette or colour data, resources, layers and merged pixels.
 */
#include "imaging/persistence/layered/layered_format.h"

#include <algorithm>

#include "foundation/streams/memory_port.h"
#include "imaging/colors/color_space_registry.h"
#include "imaging/colors/layers/generated_layer.h"
#include "imaging/core/image/current_image.h"
#include "imaging/core/image/image.h"
#include "imaging/editing/image_editor.h"
#include "imaging/editing/image_merging.h"
#include "imaging/geometry/paths/path_records.h"
#include "imaging/persistence/frames/frame_layer_records.h"
#include "imaging/persistence/layered/channel_reader.h"
#include "imaging/persistence/layered/layer_section.h"
#include "imaging/persistence/layered/layered_resources.h"
#include "imaging/persistence/layered/merged_image.h"
#include "imaging/persistence/layered/write_reserve.h"
#include "imaging/pixels/colors/rgb_color_space.h"
#include "imaging/pixels/storage/unknown_format.h"

using NanoTrellis::ThrowOperationFailedText;

namespace Tamarind {
namespace {

constexpr uint32_t kSignature = FourCC("7QPS");
constexpr uint16_t kVersion1 = 1, kObsoleteVersion = 2, kVersion3 = 3;
constexpr uint64_t kReservedBytes = 6;
constexpr size_t kPaletteSize = 256;
// The file keeps a palette plane by plane, all reds, then greens, then blues. Reader and writer
// share this table, so their order can't drift apart.
constexpr uint8_t NativeQuad::*kPalettePlanes[] = {&NativeQuad::red, &NativeQuad::green, &NativeQuad::blue};

// --- The header

uint16_t ReadSignatureAndVersion(SReadStream& stream) {
  const uint32_t signature = stream.ReadOSType();
  // Checked ahead of the general test, so that these files get a message of their own.
  if (signature == FourCC("7QM1") || signature == FourCC("7QM2"))
    ThrowOperationFailedText("$$$/Err/Coppice/VandelFormat/NoMultidisk=Multidisk files are not supported.");
  if (signature != kSignature) ThrowBadVandelType();
  const uint16_t version = stream.ReadUShort();
  if (version == kObsoleteVersion)
    ThrowOperationFailedText("$$$/Err/Coppice/VandelFormat/ObsoleteVandel=This is an obsolete Vandel file format.");
  if (version != kVersion1 && version != kVersion3) ThrowBadVandelType();
  return version;
}

// Used for reading and writing alike, so no image is written whose sides would be refused on
// opening.
constexpr bool IsSoundSide(int32_t side) { return side >= 1 && side <= kMaxImageSide; }

int32_t ReadSide(SReadStream& stream) {
  const int32_t side = stream.ReadLong();
  if (!IsSoundSide(side)) ThrowUnknownLayeredFormat();
  return side;
}

ImageMode ReadMode(SReadStream& stream) {
  const auto mode = ImageMode(stream.ReadUShort());
  if (mode > ImageMode::kLab)
    ThrowOperationFailedText("$$$/Err/Coppice/VandelFormat/BadColorMode=This file contains an unsupported color mode.");
  return mode;
}

// Null for the modes that are tried as RGB.
const char* GetRefusal(ImageMode mode) {
  switch (mode) {
    case ImageMode::kBitmap:
      return "$$$/Err/Coppice/VandelFormat/NoBitmaps=Bitmap mode files must first be converted to RGB in Vandel.";
    case ImageMode::kLab:
      return "$$$/Err/Coppice/VandelFormat/NoLab=Lab color mode files must first be converted to RGB in Vandel.";
    case ImageMode::kCMYK:
      return "$$$/Err/Coppice/VandelFormat/NoCMYK=CMYK files must first be converted to RGB in Vandel.";
    case ImageMode::kDuotone:
      return "$$$/Err/Coppice/VandelFormat/NoDuotone=Duotone color mode files must first be converted to RGB in "
             "Vandel.";
    case ImageMode::kMultichannel:
      return "$$$/Err/Coppice/VandelFormat/NoMultichannel=Multichannel color mode files must first be converted to RGB "
             "in Vandel.";
    default:
      return nullptr;
  }
}

const ColorSpace* FindColorSpace(ImageMode mode, int depth) {
  try {
    // The registry has the first word: a mode listed in GetRefusal() is refused only when no
    // colour space is found for it. Others without one, such as indexed files, go on as RGB.
    return GetColorSpaceForMode(mode, depth);
  } catch (const NanoTrellis::OperationFailedException&) {
    if (const char* refusal = GetRefusal(mode)) ThrowOperationFailedText(refusal);
    return RGBColorSpace::Instance();
  }
}

// Height goes before width, as ReadHeader() expects, and the depth is 8 whatever the file that was
// read had.
void WriteHeader(const CImage& image, bool is_version3, int32_t channels, SWriteStream& stream) {
  stream.WriteOSType(kSignature);
  stream.WriteShort(is_version3 ? kVersion3 : kVersion1);
  stream.WriteZeros(kReservedBytes);
  stream.WriteShort(int16_t(channels));
  stream.WriteLong(image.GetHeight());
  stream.WriteLong(image.GetWidth());
  stream.WriteShort(8);
  stream.WriteShort(int16_t(GetSoleIndexedLayer(image) ? ImageMode::kIndexed : image.GetColorSpace()->GetImageMode()));
}

// --- After reading

void NumberAlphaChannels(CImage& image) {
  for (int32_t i = 0; i < image.GetChannelCount(); ++i) {
    CImageChannelInfo info = image.GetChannelInfo(i);
    // Channels that brought an ID from the file keep it; only the rest are numbered.
    if (info.id != kNoChannelID) continue;
    info.id = image.NewChannelID();
    image.SetChannelInfo(i, info);
  }
}

// Answers whether all effects can be drawn as they are meant.
bool LinkPatterns(CImage& image) {
  // One layer whose effects can't be converted makes the answer false, but the loop goes on, since
  // the patterns of the others must still be linked.
  bool are_valid = true;
  for (int32_t position = 0; position < image.GetLayerCount(); ++position) {
    CLayer& layer = image.GetLayer(position);
    if (auto* fill = dynamic_cast<GeneratedLayer*>(&layer)) fill->LinkPattern(image.GetPatterns());
    CLayerFX effects = layer.GetLayerEffects();
    if (!effects.HasAnyEffect()) continue;
    // The effects are a copy, so they must be set again for the change to reach the layer.
    effects.ReplacePatterns(image.GetPatterns());
    layer.SetLayerEffects(effects);
    are_valid &= effects.CanConvertTo(image.GetColorSpace()->GetColorCode());
  }
  LoadFramePatterns(image);
  return are_valid;
}

// Null when the pixels are those of the file.
const char* GetConversionWarning(const LayeredFileInfo& file) {
  if (file.depth == 32)
    return "$$$/Coppice/ColorSpace/Converted32bit=This HDR image has been converted to 8 bit, some color shifting may "
           "occur.";
  if (file.depth == 16)
    return "$$$/Coppice/ColorSpace/Converted16bit=This 16 bit image has been converted to 8 bit, some color shifting "
           "may occur.";
  return nullptr;
}

// --- Before writing

// A file rounds the points of a path. What is drawn for it must be drawn from those, or the next save would differ.
void RoundVectorMask(CLayer& layer, const GRect& document) {
  // Writes the path to memory and reads it back, which gives just the points that a later reader
  // will see. The layer is touched only if they differ.
  MemBlockPort port;
  SWriteStream out(port, std::endian::big);
  WriteVectorMaskData({layer.GetVectorMask()}, out, document);
  out.Finish();
  SReadStream in(port, std::endian::big);
  const VDPathRef stored = ReadVectorMaskData(in, in.GetLength(), document).path;
  if (!(*stored == *layer.GetVectorMask())) layer.SetVectorMask(stored);
}

// The file has no room for its transparency, neither on the canvas nor around it.
void MakeBackgroundOpaque(CImage& image) {
  ReleaseHollowBackground(image);
  if (image.HasBackground() && !image.GetLayer(0).Rasterize().IsOpaque())
    image.GetLayer(0).SetPixelBounds(image.GetBounds());
}

void PrepareForWriting(CImage& image) {
  if (ImageEditor* editor = FindImageEditor(image)) editor->DropFloating();  // its layer's rectangle may end before it
  MakeBackgroundOpaque(image);
  // Starts from the image's own patterns and adds those that layers and effects use. The list goes
  // back into the image before anything is written, so the file can carry what its layers refer
  // to.
  VDPatternList patterns = image.GetPatterns();
  for (int32_t position = 0; position < image.GetLayerCount(); ++position) {
    CLayer& layer = image.GetLayer(position);
    layer.TrimToContent();
    if (layer.HasVectorMask()) RoundVectorMask(layer, image.GetBounds());
    layer.GetLayerEffects().CollectPatterns(patterns);
    if (const auto* fill = dynamic_cast<const GeneratedLayer*>(&layer)) fill->CollectPatterns(patterns);
  }
  image.SetPatterns(std::move(patterns));
  SaveFramePatterns(image);
}

}  // namespace

VandelFormat::VandelFormat(ImageResources& resources, const VandelFormatSettings& settings)
    : resources_(resources), settings_(settings) {
  // Rows behind their sizes exist only in version 3, so the pairing is refused before any byte is
  // written.
  if (settings.compression == ChannelCompression::kPackedInline && !settings.use_version3) ThrowBadVandelType();
}

VandelFormat::~VandelFormat() = default;

// There is no layers_ before ReadLayerStructure(), so until then the answers are false and no
// records.
bool VandelFormat::HasGeneratedLayerIDs() const { return layers_ && layers_->HasGeneratedLayerIDs(); }

size_t VandelFormat::GetLayerRecordCount() const { return layers_ ? layers_->GetRecords().size() : 0; }

std::shared_ptr<const LayerRecord> VandelFormat::GetLayerRecord(size_t index) const {
  // An index beyond the end gives an empty record and not null, so a caller can use the result
  // without a test.
  return index < GetLayerRecordCount() ? layers_->GetRecords()[index] : std::make_shared<const LayerRecord>();
}

// The order is that of the file, but steps also build on each other: mode and depth choose the
// colour space and the form of the colour mode data, and the resources are read with file_ filled
// in.
void VandelFormat::ReadHeader() {
  SReadStream& stream = GetSource();
  warning_ = {};
  file_.is_version3 = ReadSignatureAndVersion(stream) == kVersion3;
  stream.Skip(kReservedBytes);
  file_.channels = stream.ReadUShort();
  // Version 3 has no merged image, so it may state no channels.
  if (file_.channels == 0 && !file_.is_version3) ThrowUnknownLayeredFormat();
  height_ = ReadSide(stream);
  width_ = ReadSide(stream);
  file_.bounds = GRect::FromSize(width_, height_);
  file_.depth = depth_ = stream.ReadUShort();
  file_.mode = ReadMode(stream);
  file_.color_space = color_space_ = FindColorSpace(file_.mode, file_.depth);
  ReadColorModeData();
  warning_ = ReadImageResources(stream, resources_, file_);
}

void VandelFormat::ReadColorModeData() {
  SReadStream& stream = GetSource();
  const uint32_t length = stream.ReadULong();
  if (length > stream.GetRemaining()) ThrowUnknownLayeredFormat();
  const uint64_t end = stream.GetPosition() + length;
  // WriteColorModeData() writes these bytes back, so those of an earlier header must not linger.
  // They stay empty for indexed and 32-bit files, which are read into other fields.
  color_mode_data_.Clear();
  if (file_.mode == ImageMode::kIndexed) {
    // Three planes of 256 entries make 768 bytes, the only length accepted.
    if (length != std::size(kPalettePlanes) * kPaletteSize) ThrowUnknownLayeredFormat();
    file_.palette.assign(kPaletteSize, {0, 0, 0, 255});
    for (const auto plane : kPalettePlanes)
      for (NativeQuad& color : file_.palette) color.*plane = stream.ReadByte();
  } else if (file_.depth == 32) {
    // The record knows its own length, and some files state one that is too short.
    if (length != 0) ReadHDRToning(stream, file_.toning);
    // Takes the later of two ends. If the length says 100 and the record took 112, reading goes on
    // behind the 112; if the record took less than stated, the remainder is passed over.
    stream.SetPosition(std::max(stream.GetPosition(), end));
  } else {
    color_mode_data_.ReadFromStream(stream, length);
  }
}

void VandelFormat::ReadLayerStructure(CImage& image, LProgressScope& progress) {
  if (layers_) return;
  // The caller must bring an image without layers and with the bounds from the header.
  NanoTrellis::Require(image.GetLayerCount() == 0 && image.GetBounds() == file_.bounds);
  layers_ = std::make_unique<LayerSectionReader>(GetSource(), file_, image, reference_image_);
  // The section reader already refers to `image`. Assigning replaces the contents but not the
  // object, so the reference stays good; the resolution is set afterwards because the assignment
  // would lose it.
  if (image.GetColorSpace() != color_space_) image = CImage(width_, height_, color_space_);
  image.SetResolution(file_.horizontal_resolution, file_.vertical_resolution);
  layers_->ReadLayerStructure(progress);
}

void VandelFormat::ReadImage(CImage& image, LProgressScope& progress) {
  // An earlier ReadLayerStructure() has bound the section reader to its image, so the same image
  // must be passed here.
  if (image_read_) return;
  LProgressScope structure(&progress, 0.2);
  ReadLayerStructure(image, structure);
  // Set before the body is read, so a call after a failure returns at once and doesn't start again
  // in the middle of the stream.
  image_read_ = true;
  // Version 3 has no layers yet at this point, though its body will make them, so it gets the
  // large share of the progress too.
  LProgressScope layers(&progress, image.GetLayerCount() > 0 || file_.is_version3 ? 0.9 : 0.2);
  layers_->ReadBody(layers);
  LProgressScope merged(&progress);
  // The merged image lies right behind the layer section, so the body must have been read to its
  // end.
  ReadMergedImage(GetSource(), file_, resources_, layers_->HasMergedTransparency(), image, merged);
  FinishReading(image);
  progress.SetProgress(1);
}

// When there are several warnings, the last one holds.
void VandelFormat::FinishReading(CImage& image) {
  NumberAlphaChannels(image);
  const bool are_effects_valid = LinkPatterns(image);
  if (file_.mode == ImageMode::kIndexed && image.GetLayerCount() > 0) {
    // Flattening makes pixels for the whole image, so the room is checked before it.
    RequireRoomForPixels(GetSource(), file_.bounds);
    image.SetHasBackground(false);  // its palette may have a transparent entry
    Flatten(image);
  }
  image.SetColorProfile({});

  // Later tests overwrite earlier ones: a converted depth outranks the effects, and placed content
  // outranks both.
  if (!are_effects_valid)
    warning_ =
        "$$$/Coppice/LayerFX/UnknownColors=Some of the Layer Effects in this image contain colors in a color space "
        "Coppice does not understand.  Default colors will be used.";
  if (const char* conversion = GetConversionWarning(file_)) warning_ = conversion;
  if (std::ranges::any_of(layers_->GetRecords(), &LayerRecord::has_placed_content))
    warning_ =
        "$$$/Coppice/LayerRecord/hasPlacedContent=The file has smart objects that Coppice does not understand. Coppice "
        "will remove them when saving the file.";
}

void VandelFormat::WriteImage(const CImage& image, SWriteStream& stream, LProgressScope& progress, std::string_view) {
  NanoTrellis::Require(IsSoundSide(image.GetWidth()) && IsSoundSide(image.GetHeight()));
  const StSpendWriteReserve reserve;
  const bool is_current = &image == GetCurrentImage();
  // Must come before the copy is made, or the copy would lack the pending edits.
  if (is_current) GetCurrentImage()->CommitExtensionEdits();
  // Trimming, rounding and collecting patterns change the image, so they are done on a copy and
  // the caller's image keeps its state.
  CImage copy = image;
  copy.NotifyWillWrite();
  PrepareForWriting(copy);
  depth_ = 8;
  color_space_ = copy.GetColorSpace();

  // Planned once, after the preparations, since these may change what is transparent. Header,
  // resources and layer section all draw on this plan and so agree with each other.
  const MergedChannels merged = PlanMergedChannels(copy, settings_);
  WriteHeader(copy, settings_.use_version3, merged.Count(), stream);
  WriteColorModeData(copy, stream);
  LProgressScope resources(&progress, 0.2);
  WriteImageResources(stream, copy, merged.transparency, resources_, resources);
  LProgressScope layers(&progress, 0.7);
  // Uses the same settings as the merged image after it, because records may be left out only when
  // that image holds the picture.
  WriteLayerAndMaskSection(copy, reference_image_, settings_, merged.transparency, stream, layers);
  LProgressScope pixels(&progress);
  WriteImageData(copy, settings_, stream, pixels);
  progress.SetProgress(1);

  try {
    copy.NotifyDidWrite(is_current);
  } catch (const NanoTrellis::BaseException&) {  // the file is whole all the same
  }
}

void VandelFormat::WriteColorModeData(const CImage& image, SWriteStream& stream) const {
  StWriteLengthMarker length(stream);
  if (const IndexedLayer* indexed = GetSoleIndexedLayer(image)) {
    IndexedLayer::Palette palette = indexed->GetPalette();
    // A shorter palette is filled up with transparent black, as ReadColorModeData() insists on all
    // 256 entries. Transparency itself isn't written here: only the three colour planes are.
    palette.resize(kPaletteSize, {0, 0, 0, 0});
    for (const auto plane : kPalettePlanes)
      for (const NativeQuad& color : palette) stream.WriteByte(color.*plane);
  } else {
    // Hands back the bytes kept from reading; without any, the section is just a length of 0.
    color_mode_data_.WriteToStream(stream);
  }
  length.Close();
}

}  // namespace Tamarind
