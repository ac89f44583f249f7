#include "tests/fuzz/targets.h"

#include <unistd.h>
#include <zlib.h>

#include <filesystem>
#include <fstream>
#include <sstream>
#include <stdexcept>

#include "document/settings/recently_used_settings.h"
#include "document/settings/settings_file.h"
#include "export/layered_web_document.h"
#include "formats/color_table_file.h"
#include "formats/format_helper.h"
#include "foundation/exceptions.h"
#include "foundation/markup/value_markup_reader.h"
#include "foundation/markup/value_markup_writer.h"
#include "foundation/png/png_scanlines.h"
#include "foundation/png/ui_png_reader.h"
#include "foundation/streams/counting_port.h"
#include "foundation/streams/memory_port.h"
#include "foundation/values/descriptor_stream.h"
#include "foundation/values/value_stream.h"
#include "framework/dialogs/attachments/url_history_attachment.h"
#include "framework/layout/layout_cache.h"
#include "framework/layout/layout_document.h"
#include "framework/layout/view_scope.h"
#include "host/command_line/action_file.h"
#include "host/documents/document_file.h"
#include "host/documents/exif_block.h"
#include "host/documents/jpeg_import.h"
#include "host/documents/png_import.h"
#include "host/export/plugin_description.h"
#include "host/file_saving.h"
#include "imaging/colors/color_profile.h"
#include "imaging/colors/layers/adjustment_factory.h"
#include "imaging/colors/layers/generated_layer.h"
#include "imaging/colors/pattern_stream.h"
#include "imaging/core/animation/animation.h"
#include "imaging/core/image/image.h"
#include "imaging/core/layers/pixel_layer.h"
#include "imaging/core/layers/section_divider_layer.h"
#include "imaging/core/register_core.h"
#include "imaging/core/styles/effect_contour.h"
#include "imaging/core/styles/effects_descriptor.h"
#include "imaging/core/styles/tweening/effects_tween.h"
#include "imaging/geometry/paths/path_import.h"
#include "imaging/geometry/paths/path_records.h"
#include "imaging/persistence/hdr_toning.h"
#include "imaging/persistence/image_resources.h"
#include "imaging/persistence/imaging_startup.h"
#include "imaging/persistence/iptc_record.h"
#include "imaging/persistence/layered/layered_format.h"
#include "imaging/persistence/legacy_effects_record.h"
#include "imaging/pixels/colors/rgb_color_space.h"
#include "imaging/pixels/gradients/gradient_descriptor.h"
#include "imaging/pixels/gradients/gradient_records.h"
#include "imaging/pixels/tiles/scratch_tile.h"
#include "imaging/suites/file/packbits.h"
#include "messaging/connectors/installed_products.h"
#include "messaging/diagnostics_tree.h"
#include "messaging/message.h"
#include "messaging/specifier.h"
#include "metadata/document_metadata.h"
#include "metadata/exif/exif_from_xmp.h"
#include "metadata/exif/exif_reader.h"
#include "metadata/exif/exif_to_xmp.h"
#include "metadata/exif/exif_writer.h"
#include "metadata/public_picture.h"
#include "metadata/xmp/xmp_packet.h"
#include "platform/programs/installed_browsers.h"
#include "platform/text/base64.h"
#include "target_settings/legacy_settings.h"
#include "target_settings/optimization_settings.h"
#include "tests/fuzz/settings_target.h"
#include "webdoc/document_guides.h"
#include "webdoc/hot_spots/image_map_storage.h"
#include "webdoc/hot_spots/rollover_storage.h"
#include "webdoc/image_back_door.h"
#include "webdoc/image_doc_data.h"
#include "webdoc/output/output_settings_io.h"
#include "webdoc/register_webdoc.h"
#include "webdoc/slices/slices_data.h"

namespace {

using Data = std::span<const uint8_t>;

template <FileFormat kFormat>
void ReadImageFile(Data data) {
  const auto reader = CreateFormat(kFormat);
  SReadStream stream(data, GetFormatDescription(kFormat).byte_order);
  reader->Open(stream);
  CImage image(reader->GetWidth(), reader->GetHeight());
  LProgressScope progress;
  reader->ReadImage(image, progress);
  reader->CreateFormatInfo();
}

// Reads a record of the document, and writes it as the next save will.
template <class Read, class Write>
void ReadAndWrite(Data data, const Read& read, const Write& write, std::endian order = std::endian::big) {
  SReadStream source(data, order);
  const auto content = read(source);
  MemBlockPort port;
  SWriteStream stream(port, order);
  write(stream, content);
  stream.Finish();
}

void RenderPath(const VDPath& path) {
  constexpr VRect kArea{0, 0, 48, 64};
  RenderShapeIntoBuffer(path, std::vector<uint8_t>(kArea.Area()).data(), kArea, kArea.Width());
}

template <ResourceID kRecord>
void ReadAndWriteMetadata(Data data) {
  CImageDocData document;
  document.SetImage(CImage(1, 1));
  document.GetImageResources().Set(kRecord, VMBuffer(data));
  MetadataMessages messages;
  ReadMetadata(document, messages);
  WriteMetadata(document, kEXIFPart | kIPTCPart | kXMPPart, "image/jpeg");
}

// For what is read by path.
class TemporaryFile {
 public:
  TemporaryFile(Data data, std::string_view extension,
                const std::filesystem::path& folder = std::filesystem::temp_directory_path())
      : path_(folder / ("fuzz-" + std::to_string(getpid()) + std::string(extension))) {
    std::ofstream(path_, std::ios::binary).write(reinterpret_cast<const char*>(data.data()), ptrdiff_t(data.size()));
  }
  ~TemporaryFile() { std::filesystem::remove(path_); }

  const std::filesystem::path& path() const { return path_; }

 private:
  std::filesystem::path path_;
};

template <const char* kExtension>
void ReadColorTableFile(Data data) {
  const TemporaryFile file(data, kExtension);
  LoadColorTableFile(MakeAbsoluteFilePath(file.path().string()));
}
constexpr char kColorTable[] = ".act", kSwatches[] = ".aco", kRIFFPalette[] = ".pal";

void ReadColorList(Data data) {
  const TemporaryFile file(data, kSwatches);
  std::vector<NativeQuad> list;
  LoadColorList(MakeAbsoluteFilePath(file.path().string()), list);
}

// Reads and lays out a document that includes nothing but itself, and makes no items of it.
void ReadLayout(Data data) {
  struct : CGenerator, CClientFunctions {
    void Define(std::string_view, const CExpressionScope& arguments, CExpressionScope& settings) override {
      settings.CopyLong(arguments, "label_width");
    }
    Node* Generate(std::string_view, const CExpressionScope&, Node*) override { return nullptr; }
    int32_t Call(std::string_view, const CExpressionScope& arguments) override { return arguments.GetLongOr("a", 0); }
  } client;
  const LayoutDocument document = PreprocessLayout(data, [&](std::string_view) { return data; });
  try {
    CExpressViewScope(nullptr, &client, &client, CExpressViewScope::Constants::kDefined).BuildLayout(document.text);
  } catch (const std::logic_error& failure) {  // how the language refuses a text
    if (!std::string_view(failure.what()).starts_with("Warning! ")) throw;
  }
}

template <uint32_t kType>
void ReadLegacyResource(Data data) {
  ImageResources resources;
  resources.AppendPlugin(kType, VMBuffer(data));
  ReadLegacyResources(resources);
}

// Measures and tweens the effects, and stores them in both forms.
void UseEffects(SWriteStream& stream, const CLayerFX& effects) {
  effects.GetInnerBounds(effects.GetOuterBounds(GRect::FromSize(64, 48), 120), 120);
  CLayerFX all_on;
  all_on.SetEffectEnabled(EffectIndex::kAll, true);
  TweenLayerFX(effects, all_on, 0.5, 120, 30, 30, 60);
  WriteActionDescriptor(stream, MakeEffectsDescriptor(effects));
  WriteLegacyEffects(effects, stream, *Tamarind::RGBColorSpace::Instance());
}

void BuildRamps(const Tamarind::Gradient& gradient) {
  for (int channel : {-1, 0}) gradient.GetRamp(false, channel, Tamarind::RGBColorSpace::Instance());
}

template <void (*kRead)(SReadStream&, Tamarind::Gradient&)>
void ReadGradient(Data data) {
  const auto read = [](SReadStream& stream) {
    Tamarind::Gradient gradient;
    kRead(stream, gradient);
    return gradient;
  };
  ReadAndWrite(data, read, [](SWriteStream& stream, const Tamarind::Gradient& gradient) {
    WriteRecord(stream, gradient);
    WriteActionDescriptor(stream, MakeGradientDescriptor(gradient).GetDictionary());
    BuildRamps(gradient);
  });
}

void ReadDescribedGradient(SReadStream& stream, Tamarind::Gradient& gradient) {
  gradient = Tamarind::ReadGradientDescriptor(ReadActionDescriptor(stream));
}

// A key, then the data.
template <class Factory>
void ReadLayerRecord(Data data) {
  CImage image(8, 8);
  const auto read = [&](SReadStream& stream) {
    const uint32_t key = stream.ReadOSType();
    return &image.AddLayer(Factory().CreateLayer(image, {key, 4, uint32_t(stream.GetRemaining())}, stream, kNoLayer));
  };
  ReadAndWrite(data, read, [&](SWriteStream& stream, const CLayer* layer) {
    layer->WriteAdditionalInfo(stream);
    Tamarind::StScratchImageTile tile(image.GetBounds(), image.GetColorSpace(), true);
    layer->GetTile(tile);
    tile.FillChannel(uint8_t(data.size()), 1);
    layer->ApplyToTile(tile, tile);
  });
}

// What is small enough is written again, which draws it.
void ReadLayeredFile(Data data) {
  [[maybe_unused]] static const bool is_started = (InitImagingForAllModes(), true);
  ImageResources resources;
  Tamarind::VandelFormat format(resources);
  LProgressScope progress;
  const auto read = [&](SReadStream& stream) {
    format.Open(stream);
    auto image = std::make_unique<CImage>(format.GetWidth(), format.GetHeight());
    format.ReadImage(*image, progress);
    return image;
  };
  ReadAndWrite(data, read, [&](SWriteStream& stream, const auto& image) {
    const auto is_small = [](const GRect& bounds) { return bounds.Area() <= 4096; };
    const auto has_small_tile = [&](const auto& pattern) { return is_small(pattern.GetTile().GetBounds()); };
    if (is_small(image->GetBounds()) && std::ranges::all_of(image->GetPatterns(), has_small_tile))
      format.WriteImage(*image, stream, progress);
  });
}

void ReadWebDocument(Data data) {
  [[maybe_unused]] static const bool is_started = (InitImagingForAllModes(), RegisterWebDoc(), true);
  // Reading composites the image, which takes as long as its size says.
  ImageResources resources;
  Tamarind::VandelFormat format(resources);
  SReadStream header(data, std::endian::big);
  format.Open(header);
  if (int64_t{format.GetWidth()} * format.GetHeight() > 65536) return;

  StaticRamFile file(data);
  CImageDocData document;
  CImage& image = ReadLayeredWebDocument(file, document);
  for (const auto& [set, frames] : document.GetAnimation().GetFrameSets())
    document.GetAnimation().SetCurrentFrame(0, set);
  CountWrittenBytes([&](SWriteStream& stream) { CImageBackDoor(image).WriteFrameInfo(stream, &document); });
}

template <FrameInfoLayout kLayout>
void ReadFrameInfo(Data data) {
  CImageDocData document;
  CImage& image = document.GetImage() = CImage(4, 4);
  const Tamarind::ImageTileArray pixels(image.GetBounds(), image.GetColorSpace(), 0, 255, true);
  image.AddLayer(std::make_unique<Tamarind::PixelLayer>(pixels)).SetLayerID(LayerID(1));
  SReadStream stream(data, std::endian::big);
  CImageBackDoor(image).ReadFrameInfo(stream, &document, kLayout, true);
  for (const auto& [set, frames] : document.GetAnimation().GetFrameSets())
    document.GetAnimation().SetCurrentFrame(1, set);
}

// Decoders look no further than to the first wrong one.
Bytes WithRightChecksums(Data data) {
  constexpr size_t kLengthSize = 4, kFrameSize = 12;  // a chunk's length, type and checksum
  Bytes png(data.begin(), data.end());
  for (size_t start = kPngSignature.size(); start + kFrameSize <= png.size();) {
    const size_t size = std::min<size_t>(LoadBig<uint32_t>(&png[start]), png.size() - start - kFrameSize);
    const size_t checked = kLengthSize + size;  // the type and the data
    StoreBig(&png[start + kLengthSize + checked], uint32_t(crc32(0, &png[start + kLengthSize], uInt(checked))));
    start += kFrameSize + size;
  }
  return png;
}

void CopyWithoutNotes(Data data) {
  MemBlockPort port;
  SWriteStream stream(port, std::endian::big);
  WritePublicPicture(data, true, stream);
  stream.Finish();
  const Data copy = port.GetBlock()->GetBytes();
  const bool is_as_it_was = std::ranges::equal(copy, data);  // as files are that are neither PNG nor JPEG
  if (!is_as_it_was && HoldsPrivateNotes(copy)) throw std::logic_error("the copy holds private notes");
}

// Nothing of our own may be refused, nor read as something else.
template <class Read>
void RequireSame(const std::string& written, const Read& read) try {
  if (const std::string again = read(); again != written) throw std::logic_error(written + "is read as\n" + again);
} catch (const Failure& failure) {
  throw std::logic_error(written + "is refused: " + failure.what());
}

void WriteRecordingAgain(Data data) {
  const std::string text = FormatAction(ReadActionFile(TemporaryFile(data, ".action").path()));
  RequireSame(text, [&] { return FormatAction(ParseAction(text)); });
}

// As a window does.
void Change(Document& document) {
  for (Slice& slice : document.slices) {
    std::swap(slice.name, slice.alt);
    std::swap(slice.text, slice.link);
    slice.has_image = !slice.has_image;
    slice.background = slice.background == 0 ? kMatteBackground : 0;
  }
  Slice& drawn = document.slices.emplace_back();
  drawn.id = int(document.slices.size());
  drawn.width = drawn.height = 1;
  if (document.frames.size() > 1) {
    for (Frame& frame : document.frames) frame.delay /= 2;
    document.loops /= 2;
  }
  document.records[VD_CODE('t', 'e', 's', 't')] = {{1, 2, 3}};
}

// All that an update keeps.
std::string Describe(const Document& document) {
  std::ostringstream text;
  for (const Slice& slice : document.slices)
    text << slice.left << ' ' << slice.top << ' ' << slice.width << ' ' << slice.height << ' ' << slice.has_image
         << slice.is_plain_text << ' ' << slice.background << " '" << slice.name << "' '" << slice.link << "' '"
         << slice.target << "' '" << slice.message << "' '" << slice.alt << "' '" << slice.text << "' " << slice.align
         << slice.vertical_align << '\n';
  for (const Frame& frame : document.frames) text << frame.delay << ' ';
  text << document.loops << '\n';
  for (const auto& [type, records] : document.records)
    for (const Bytes& record : records) text << type << ' ' << platform::EncodeBase64(record) << '\n';
  return text.str();
}

// In which a document finds the picture "p", of 48 by 32 pixels.
struct PictureFolder {
  PictureFolder() {
    constexpr char kPicture[] =
        "iVBORw0KGgoAAAANSUhEUgAAADAAAAAgAQAAAAB8r8axAAAAD0lEQVQI12P4DwYMw5UCALG9v0G3ZxH2AAAAAElFTkSuQmCC";
    std::filesystem::create_directories(path);
    WriteFile(path / "p", *platform::DecodeBase64(kPicture));
  }
  ~PictureFolder() { std::filesystem::remove_all(path); }

  const std::filesystem::path path =
      std::filesystem::temp_directory_path() / ("fuzz-pictures-" + std::to_string(getpid()));
};

void UpdateDocument(Data data) {
  static const PictureFolder folder;
  const TemporaryFile file(data, ".json", folder.path);
  Document document = ReadDocumentFile(file.path());
  Change(document);
  RequireSame(Describe(document), [&] {
    const std::vector<std::string> left_out = UpdateDocumentFile(file.path(), document, [] { return Document(); });
    return left_out.empty() ? Describe(ReadDocumentFile(file.path())) : left_out[0];
  });
}

constexpr FuzzTarget kTargets[] = {
    {"gif", ReadImageFile<FileFormat::kGIF>},
    {"jpeg", ReadImageFile<FileFormat::kJPEG>},
    {"png", ReadImageFile<FileFormat::kPNG24>},
    {"ui_png",
     [](Data data) {
       StaticRamFile port(data);
       NativeQuadBuffer picture;
       ReadPNGToNativeQuadBuffer(port, picture);
     }},
    {"wbmp", ReadImageFile<FileFormat::kWBMP>},
    {"layered_file", ReadLayeredFile},
    {"web_document", ReadWebDocument},
    {"frame_info", ReadFrameInfo<FrameInfoLayout::kSections>},
    {"old_frame_info", ReadFrameInfo<FrameInfoLayout::kRecords>},
    {"color_profile",
     [](Data data) {
       SReadStream stream(data, std::endian::big);
       platform::SRGBTransform{ReadICC(stream)};
     }},
    {"color_table", ReadColorTableFile<kColorTable>},
    {"swatches", ReadColorTableFile<kSwatches>},
    {"color_list", ReadColorList},
    {"riff_palette", ReadColorTableFile<kRIFFPalette>},
    {"descriptor",
     [](Data data) {
       ReadAndWrite(data, ReadActionDescriptor, [](SWriteStream& stream, const ValueDictionary& content) {
         WriteActionDescriptor(stream, content);
       });
     }},
    {"values", [](Data data) { ReadAndWrite(data, ReadValueFromStream, WriteValueToStream, std::endian::little); }},
    {"slices",
     [](Data data) {
       ReadAndWrite(
           data, [](SReadStream& stream) { return ReadSlicesData(stream); },
           [](SWriteStream& stream, const Vireo::SliceList& slices) { WriteSlicesData(slices, stream); });
     }},
    {"optimization",
     [](Data data) {
       ReadAndWrite(data, COptimizationSettings::Read,
                    [](SWriteStream& stream, const COptimizationSettings& settings) { settings.Write(stream); });
     }},
    {"legacy_settings", ReadLegacyResource<FourCC("mtar")>},
    {"legacy_shifts", ReadLegacyResource<FourCC("mshi")>},
    {"layer_slice_links",
     [](Data data) {
       Vireo::SliceList slices;
       SReadStream stream(data, std::endian::big);
       ReadLayerSliceLinks(slices, stream);
     }},
    {"named_settings",
     [](Data data) { LoadSettingsFile(MakeAbsoluteFilePath(TemporaryFile(data, ".cps").path().string())); }},
    {"last_used_settings",
     [](Data data) {
       const TemporaryFile file(data, ".cps");
       PersistLastUsedSettings().Load(MakeAbsoluteFilePath(file.path().string()));
       std::filesystem::remove(file.path().string() + " (damaged)");
     }},
    {"output_settings",
     [](Data data) {
       ReadAndWrite(data, ReadOutputSettings, [](SWriteStream& stream, const OutputSettings& settings) {
         WriteOutputSettings(settings, stream);
       });
     }},
    {"caption",
     [](Data data) {
       const auto read = [](SReadStream& stream) {
         IPTCRecord record;
         record.Read(stream);
         return record;
       };
       ReadAndWrite(data, read, [](SWriteStream& stream, const IPTCRecord& record) { record.Write(stream); });
     }},
    {"image_maps", [](Data data) { ReadAndWrite(data, ReadImageMaps, WriteImageMaps); }},
    {"old_image_maps", [](Data data) { ReadAndWrite(data, ReadOldImageMaps, WriteImageMaps); }},
    {"rollover", [](Data data) { ReadAndWrite(data, ReadRollover, WriteRollover); }},
    {"guides",
     [](Data data) {
       SReadStream stream(data, std::endian::big);
       DocumentGuides().ReadGuides(stream);
     }},
    {"image_resources",
     [](Data data) {
       LProgressScope progress;
       const auto read = [&](SReadStream& stream) {
         ImageResources resources;
         resources.Read(data.size(), stream, progress);
         return resources;
       };
       ReadAndWrite(data, read,
                    [&](SWriteStream& stream, const ImageResources& resources) { resources.Write(stream, progress); });
     }},
    {"contour",
     [](Data data) {
       const auto read = [](SReadStream& stream) { return ReadContourDescriptor(ReadActionDescriptor(stream)); };
       ReadAndWrite(data, read, [](SWriteStream& stream, const EffectContour& contour) {
         BuildContourTable16(InterpolateContours(contour, EffectContour(2), 0.5));
         WriteActionDescriptor(stream, WriteContourDescriptor(contour).GetDictionary());
       });
     }},
    {"gradient_descriptor", ReadGradient<ReadDescribedGradient>},
    {"gradient_record", ReadGradient<Tamarind::ReadRecord>},
    {"old_gradient_record", ReadGradient<Tamarind::ReadLegacyRecord>},
    {"gradient_presets",
     [](Data data) {
       SReadStream stream(data, std::endian::big);
       std::vector<Tamarind::NamedGradient> presets;
       ReadGradientFile(stream, presets);
       if (!presets.empty()) BuildRamps(presets.back().gradient);
     }},
    {"patterns",
     [](Data data) {
       const auto read = [&](SReadStream& stream) {
         Tamarind::VDPatternList list;
         ReadPatterns(stream, data.size(), list);
         // A few bytes may describe a huge pattern of one colour, which only takes long to write.
         std::erase_if(list, [](const auto& pattern) { return pattern.GetTile().GetBounds().Area() > 1 << 20; });
         return list;
       };
       ReadAndWrite(data, read, Tamarind::WritePatterns);
     }},
    {"old_pattern_pixels",
     [](Data data) {
       SReadStream stream(data, std::endian::big);
       Tamarind::ReadPatternPixels(stream);
     }},
    {"adjustment_layer", ReadLayerRecord<Tamarind::AdjustmentLayerFactory>},
    {"fill_layer", ReadLayerRecord<Tamarind::GeneratedLayerFactory>},
    {"divider_layer", ReadLayerRecord<Tamarind::SectionDividerLayerFactory>},
    {"effects_descriptor",
     [](Data data) {
       const auto read = [](SReadStream& stream) { return MakeEffectsFromDescriptor(ReadActionDescriptor(stream)); };
       ReadAndWrite(data, read, UseEffects);
     }},
    {"old_effects_record",
     [](Data data) {
       EffectsPoint phase;
       const auto read = [&](SReadStream& stream) { return ReadLegacyEffects(stream, phase); };
       ReadAndWrite(data, read, UseEffects);
     }},
    {"blend_ranges",
     [](Data data) {
       SReadStream stream(data, std::endian::big);
       const ValueDictionary descriptor = ReadActionDescriptor(stream);
       BlendRanges ranges;
       ranges.ReadRangesList(descriptor);
       ranges.ReadDescriptorList(descriptor.Get("_Blnd").GetList(), Tamarind::ColorCode::kHSB);
     }},
    {"hdr_toning",
     [](Data data) {
       const auto read = [](SReadStream& stream) {
         HDRToningSettings settings;
         ReadHDRToning(stream, settings);
         return settings;
       };
       ReadAndWrite(data, read, [](SWriteStream& stream, const auto& settings) { WriteHDRToning(settings, stream); });
     }},
    {"vector_mask",
     [](Data data) {
       const GRect document = GRect::FromSize(64, 48);
       SReadStream stream(data, std::endian::big);
       if (const VDPathRef path = ReadVectorMaskData(stream, data.size(), document).path) RenderPath(*path);
     }},
    {"clipboard_path_records",
     [](Data data) {
       SReadStream stream(data, std::endian::big);
       RenderPath(*ReadClipboardPathRecords(stream, data.size()).path);
     }},
    {"clipboard_path_text",
     [](Data data) {
       SReadStream stream(data, std::endian::big);
       ProbeClipboardPath(stream);
       RenderPath(*ReadClipboardPath(stream).path);
     }},
    {"packbits_rows",
     [](Data data) {
       const uint8_t* const sources[] = {data.data(), data.data() + data.size() / 2};
       FileSuite::PackBitsDecodeRows(sources, std::vector<uint8_t>(600).data(), 2, 300, 300, data.data() + data.size());
     }},
    {"packbits_counted",
     [](Data data) {
       FileSuite::PackBitsDecodeCounted(data.data(), std::vector<uint8_t>(300).data(), int32_t(data.size()), 300);
     }},
    {"packbits_16",
     [](Data data) {
       std::vector<uint16_t> row(300);
       const uint8_t* source = data.data();
       uint16_t* destination = row.data();
       FileSuite::PackBitsDecode16(source, destination, 300, source + data.size());
     }},
    {"exif",
     [](Data data) {
       std::vector<NanoTrellis::StringKey> warnings;
       const std::vector<ExifField> fields = ReadExifBlock(data, warnings);
       WriteExifBlock(fields, std::endian::big);
       XmpObject xmp;
       ExifFieldsToXMP(fields, xmp);
       WriteExifBlock(MakeExifFields(xmp), std::endian::big);
     }},
    {"iptc_metadata", ReadAndWriteMetadata<ResourceID::kCaption>},
    {"xmp_metadata", ReadAndWriteMetadata<ResourceID::kXMP>},
    {"xmp",
     [](Data data) {
       if (const auto xmp = ReadXmpPacket({reinterpret_cast<const char*>(data.data()), data.size()}))
         WriteXmpPacket(*xmp);
     }},
    {"public_copy", CopyWithoutNotes},
    {"value_markup",
     [](Data data) {
       ReadAndWrite(
           data, [&](SReadStream&) { return ReadXMLValue(data); },
           [](SWriteStream& stream, const Value& value) { WriteValueXML(value, stream); });
     }},
    {"layout", ReadLayout},
    {"layout_cache", [](Data data) { ParseLayoutCache(data, ""); }},
    {"url_history", [](Data data) { WriteURLHistory(ReadURLHistory(data, 20), 20); }},
    {"desktop_entry", [](Data data) { platform::GetBrowserOfDesktopEntry(std::string(data.begin(), data.end())); }},
    {"message",
     [](Data data) {
       setenv("XDG_DATA_HOME", "/proc/none", true);  // a signature needs the user's identifier: make none
       for (const Tanager::Message& message : Tanager::ParseMessages(std::string(data.begin(), data.end()))) {
         std::string text = message.Dump("", true);
         message.AppendDiagnostics(Tanager::DiagnosticsNode(text, ""));
         message.WriteMessage(text);
         Tanager::MakeReadableReport(text);
       }
     }},
    {"specifier", [](Data data) { Tanager::ThreadAddress(Tanager::Specifier(std::string(data.begin(), data.end()))); }},
    {"product_store",
     [](Data data) {
       if (const auto entries = Tanager::ProductStore::Parse(std::string(data.begin(), data.end())))
         Tanager::ReadApplicationRecord("", *entries);
     }},
    {"recording", WriteRecordingAgain},
    {"document_update", UpdateDocument},
    {"plugin_library",
     [](Data data) {
       std::istringstream library(std::string(data.begin(), data.end()));
       ReadEntryName(library);
     }},
    {"plugin_properties", [](Data data) { ParsePropertyList(std::string(data.begin(), data.end())); }},
    {"png_document", [](Data data) { DecodePNG(WithRightChecksums(data)); }},
    {"jpeg_document", [](Data data) { DecodeJPEG(data); }},
    {"exif_notes", [](Data data) { ReadExifNotes(data); }},
    {"settings", ExportWithSettings},
};

}  // namespace

std::span<const FuzzTarget> GetFuzzTargets() { return kTargets; }

void Feed(const FuzzTarget& target, std::span<const uint8_t> data) {
  [[maybe_unused]] static const bool is_registered = (RegisterImagingCore(), true);
  try {
    target.read(data);
  } catch (const NanoTrellis::BaseException&) {
  } catch (const Failure&) {
  }
}
