#include "export/layered_web_document.h"

#include "export/load_optimization_settings.h"
#include "imaging/core/image/image.h"
#include "imaging/editing/image_editor.h"
#include "imaging/persistence/image_resource_reader.h"
#include "imaging/persistence/image_resource_writers.h"
#include "imaging/persistence/layered/layered_format.h"
#include "webdoc/hot_spots/image_map_storage.h"
#include "webdoc/image_back_door.h"
#include "webdoc/image_doc_data.h"
#include "webdoc/layers/change_propagator.h"
#include "webdoc/layers/layer_image_map.h"
#include "webdoc/output/output_settings_io.h"
#include "webdoc/slices/reconcile.h"
#include "webdoc/slices/slices_data.h"
#include "webdoc/string_containers.h"

namespace {

// Our own resources.
constexpr uint32_t kGeneralSettings = FourCC("mgen");
constexpr uint32_t kBackground = FourCC("mpvw");
constexpr uint32_t kOutputSettings = FourCC("mset");
constexpr uint32_t kLayerIDs = FourCC("mlyo");
constexpr uint32_t kOldFrames = FourCC("mfri");
constexpr uint32_t kFrames = FourCC("mani");
constexpr uint32_t kOptimization = FourCC("mopt");
constexpr uint32_t kSlices = FourCC("mslc");
constexpr uint32_t kLayerSliceLinks = FourCC("mslm");
constexpr uint32_t kNamedSliceSets = FourCC("mssl");
constexpr uint32_t kImageMaps = FourCC("miml");
constexpr uint32_t kOldImageMaps = FourCC("mimm");

// The editor's resources.
constexpr uint16_t kTargetLayer = 1024;
constexpr uint16_t kLinkGroups = 1026;
constexpr uint16_t kGlobalAngle = 1037;
constexpr uint16_t kEffectsVisible = 1042;
constexpr uint16_t kGlobalAltitude = 1049;
constexpr uint16_t kEditorSlices = 1050;

constexpr uint64_t kVersionSize = sizeof(int32_t);  // where one stands that all versions can be read without
constexpr int32_t kOldFramesVersion = 1;
constexpr int32_t kGeneralVersion = 1;

template <class Read>
bool ReadOwn(const CImageDocData& document, uint32_t type, Read read) {
  return ReadUnlessEmpty(document.GetImageResources().FindPlugin(type, 0), read);
}

// The newer resources replace what the older ones say.
void ReadOutput(CImageDocData& document) {
  OutputSettings output = document.GetOutputSettings();
  ReadOwn(document, kGeneralSettings, [&](SReadStream& stream) {
    if (stream.GetRemaining() < kVersionSize) return;
    stream.Skip(kVersionSize);
    output = {};
    output.background.use_image_as_background = stream.ReadBoolean();
    document.SetText(DocText::kCaption, stream.ReadUnicodeString());
    document.SetText(DocText::kCopyright, stream.ReadUnicodeString());
    stream.ReadUnicodeString();
  });
  ReadOwn(document, kBackground, [&](SReadStream& stream) {
    if (stream.GetRemaining() <= kVersionSize) return;
    stream.Skip(kVersionSize);
    output.background.color_state = BackgroundColorState(stream.ReadByte());
    output.background.color = RGBColor::FromPacked(stream.ReadULong());
    output.background.image_path = stream.ReadUnicodeString();
  });
  ReadOwn(document, kOutputSettings, [&](SReadStream& stream) { output = ReadOutputSettings(stream); });
  document.SetOutputSettings(output);
}

void ReadLayerIDs(const CImageDocData& document, CImage& image) {
  ReadOwn(document, kLayerIDs, [&](SReadStream& stream) {
    stream.Skip(kVersionSize);
    CImageBackDoor(image).ReadLayerIDs(stream);
  });
}

void ReadFramesAndRollovers(CImageDocData& document, CImage& image) {
  bool has_old = false;
  ReadOwn(document, kOldFrames, [&](SReadStream& stream) {
    has_old = stream.ReadLong() == kOldFramesVersion;
    stream.SetPosition(0);
    if (has_old) CImageBackDoor(image).ReadFrameInfo(stream, &document, FrameInfoLayout::kRecords, true);
  });
  if (has_old) return;
  ReadOwn(document, kFrames, [&](SReadStream& stream) {
    CImageBackDoor(image).ReadFrameInfo(stream, &document, FrameInfoLayout::kSections, true);
  });
}

void ReadLightAndLayerStates(const ImageResources& resources, CImage& image) {
  ReadUnlessEmpty(resources.GetData(kGlobalAngle), [&](SReadStream& stream) {
    if (stream.GetRemaining() >= sizeof(int32_t)) image.SetGlobalAngle(stream.ReadLong());
  });
  ReadUnlessEmpty(resources.GetData(kGlobalAltitude), [&](SReadStream& stream) {
    if (stream.GetRemaining() >= sizeof(int32_t)) image.SetGlobalAltitude(stream.ReadLong());
  });
  ReadUnlessEmpty(resources.GetData(kEffectsVisible),
                  [&](SReadStream& stream) { image.SetLayerEffectsVisible(stream.ReadBoolean()); });
  ReadUnlessEmpty(resources.GetData(kLinkGroups), [&](SReadStream& stream) {
    for (int32_t position = 0; position < image.GetLayerCount(); ++position)
      image.GetLayer(position).SetLinkGroup(stream.ReadShort());
  });
  ReadUnlessEmpty(resources.GetData(kTargetLayer), [&](SReadStream& stream) {
    const int32_t position = stream.ReadShort();
    Tamarind::GetImageEditor(image).SelectOnlyLayerAt(position >= 0 && position < image.GetLayerCount() ? position : 0);
  });
}

// The slices are only stored: what refers to them is reconciled when all of it has been read.
void ReadSlices(CImageDocData& document) {
  Vireo::SliceList slices = document.GetSliceLists();
  const auto read = [&](SReadStream& stream) { slices = ReadSlicesData(stream); };
  if (ReadOwn(document, kSlices, read))
    document.GetImageResources().Remove(kEditorSlices);
  else
    ReadUnlessEmpty(document.GetImageResources().GetData(kEditorSlices), read);
  ReadOwn(document, kLayerSliceLinks, [&](SReadStream& stream) { ReadLayerSliceLinks(slices, stream); });
  document.SetSliceLists(slices, false);
}

void ReadNamedSliceSets(CImageDocData& document) {
  ReadOwn(document, kNamedSliceSets, [&](SReadStream& stream) {
    constexpr uint32_t kLeastSetSize = 8;
    for (uint32_t left = stream.ReadCount(kLeastSetSize); left > 0; --left) {
      const NanoTrellis::UnicodeString name = stream.ReadUnicodeString();
      std::vector<SliceID> slices(stream.ReadCount(sizeof(int32_t)));
      for (SliceID& slice : slices) slice = SliceID(stream.ReadLong());
      document.SetNamedSliceSet(name, slices);
    }
  });
}

void ReadAllImageMaps(CImageDocData& document, const CImage& image) {
  CImageMapList maps = document.GetImageMaps();
  ReadOwn(document, kImageMaps, [&](SReadStream& stream) { maps = ReadVersionedImageMaps(stream).value_or(maps); });
  ReadOwn(document, kOldImageMaps, [&](SReadStream& stream) {
    for (const auto& map : ReadOldImageMaps(stream))
      if (image.HasLayerID(map->associated_layer)) maps.AddImageMap(*map);
  });
  document.SetImageMaps(maps, false);
}

// A file doesn't hold the shapes of these maps.
void FitImageMapsToLayers(CImageDocData& document) {
  LinkLayersToImageMaps(document);
  std::vector<ImageMapID> ids;
  for (const auto& map : document.GetImageMaps()) ids.push_back(map->id);
  RefitImageMaps(document, ids, document.GetImage());
}

void ApplyTexts(StringContainer&& texts, CImageDocData& document) {
  texts.ReadFromResources(document.GetImageResources());
  if (texts.GetCount() > 0) texts.ApplyTo(document);
}

// What stays where a file has none of its own. All else went with the image that the document had.
void KeepFrom(const CImageDocData& former, CImageDocData& document) {
  document.SetOutputSettings(former.GetOutputSettings());
  document.SetSliceLists(former.GetSliceLists(), false);
  CImageMapList maps = former.GetImageMaps();
  for (const auto& map : former.GetImageMaps())
    if (map->IsLayerBased()) maps.RemoveImageMap(map->id);
  document.SetImageMaps(maps, false);
}

void ReadInto(FilePort& file, CImageDocData& document) {
  ImageResources resources;
  SReadStream stream(file, std::endian::big);
  Tamarind::VandelFormat format(resources);
  format.Open(stream);
  CImage image(format.GetWidth(), format.GetHeight());
  LProgressScope progress;
  format.ReadImage(image, progress);
  document.GetImageResources() = resources;

  if (format.HasGeneratedLayerIDs()) ReadLayerIDs(document, image);
  ReadFramesAndRollovers(document, image);
  ReadLightAndLayerStates(resources, image);
  ReadSlices(document);
  ReadNamedSliceSets(document);
  ReadAllImageMaps(document, image);
  ReadOutput(document);

  document.SetImage(image);
  document.SetHasOwnLayers(true);
  LoadOptimizationSettings(document.GetImageResources(), document, format.CreateFormatInfo().get());
  ReconcileAfterSliceChange(document);
  FitImageMapsToLayers(document);
  ChangePropagator::SnapshotAll(document);
  ApplyTexts(URLContainer(), document);
  ApplyTexts(HTMLSnippetContainer(), document);
}

void ReplaceAndTell(CImageDocData& document, const CImageDocData& read) {
  const CImageDocData before = document;
  document = read;
  const auto tell = [&](bool has_changed, MessageId message) {
    if (has_changed) document.BroadcastMessageNoThrow(message);
  };
  tell(read.GetOutputSettings() != before.GetOutputSettings(), CImageDocData::kOutputSettingsChangedMessage);
  tell(read.GetSliceLists() != before.GetSliceLists(), CImageDocData::kSliceListChangedMessage);
  tell(read.GetSelectedSlices() != before.GetSelectedSlices(), CImageDocData::kSliceSelectionChangedMessage);
  tell(read.GetImageMaps() != before.GetImageMaps(), CImageDocData::kImageMapListChangedMessage);

  CImageDocData::Rollovers either = before.GetRollovers();
  either.insert(read.GetRollovers().begin(), read.GetRollovers().end());
  for (const auto& entry : either)
    if (HotSpotID hot_spot = entry.first; read.GetRollover(hot_spot) != before.GetRollover(hot_spot))
      document.BroadcastMessageNoThrow(CImageDocData::kRolloverChangedMessage, &hot_spot);
}

void WriteOutput(const CImageDocData& document, ImageResources& resources) {
  SetPluginResource(resources, kGeneralSettings, [&](SWriteStream& stream) {
    stream.WriteLong(kGeneralVersion);
    stream.WriteBoolean(document.GetOutputSettings().background.use_image_as_background);
    stream.WriteUnicodeString(document.GetText(DocText::kCaption));
    stream.WriteUnicodeString(document.GetText(DocText::kCopyright));
    stream.WriteUnicodeString({});
  });
  SetPluginResource(resources, kOutputSettings,
                    [&](SWriteStream& stream) { WriteOutputSettings(document.GetOutputSettings(), stream); });
  SetPluginResource(resources, kOptimization,
                    [&](SWriteStream& stream) { WriteOptimizationRecord(document.GetOptimizationSettings(), stream); });
}

void WriteLightAndLayerStates(const CImageDocData& document, ImageResources& resources) {
  const CImage& image = document.GetImage();
  SetResource(resources, kGlobalAngle, [&](SWriteStream& stream) { stream.WriteLong(image.GetGlobalAngle()); });
  SetResource(resources, kGlobalAltitude, [&](SWriteStream& stream) { stream.WriteLong(image.GetGlobalAltitude()); });
  SetResource(resources, kEffectsVisible,
              [&](SWriteStream& stream) { stream.WriteBoolean(image.AreLayerEffectsVisible()); });
  SetResource(resources, kLinkGroups, [&](SWriteStream& stream) {
    for (int32_t position = 0; position < image.GetLayerCount(); ++position)
      stream.WriteShort(int16_t(image.GetLayer(position).GetLinkGroup()));
  });
  resources.Remove(kTargetLayer);
  if (const LayerIDList& selected = document.GetLayerSelection(); selected.GetCount() > 0)
    SetResource(resources, kTargetLayer,
                [&](SWriteStream& stream) { stream.WriteShort(int16_t(image.GetLayerPositionByID(selected[0]))); });
}

void WriteNamedSliceSets(const CImageDocData& document, ImageResources& resources) {
  SetPluginResource(resources, kNamedSliceSets, [&](SWriteStream& stream) {
    stream.WriteCount(document.GetNamedSliceSets().size());
    for (const NamedSliceSet& set : document.GetNamedSliceSets()) {
      stream.WriteUnicodeString(set.name);
      stream.WriteCount(set.slices.size());
      for (const SliceID slice : set.slices) stream.WriteLong(slice.value);
    }
  });
}

void WriteTexts(const StringContainer& texts, ImageResources& resources) {
  SetResource(resources, texts.GetResourceID(), [&](SWriteStream& stream) { texts.Write(stream); });
}

}  // namespace

CImage& ReadLayeredWebDocument(FilePort& file, CImageDocData& document) {
  CImageDocData read;
  KeepFrom(document, read);
  ReadInto(file, read);
  ReplaceAndTell(document, read);
  return document.GetImage();
}

void WriteLayeredWebDocument(const CImageDocData& document, SWriteStream& stream, LProgressScope& progress) {
  CImageDocData written = document;  // frames number its layers anew
  ImageResources resources = document.GetImageResources();
  // What older ones said would count beside the new ones, or before them.
  for (const uint32_t older : {kOldFrames, kLayerSliceLinks}) resources.RemovePlugin(older, 0);
  resources.Remove(kEditorSlices);

  SetPluginResource(resources, kFrames,
                    [&](SWriteStream& out) { CImageBackDoor(written.GetImage()).WriteFrameInfo(out, &written); });
  SetPluginResource(resources, kSlices, [&](SWriteStream& out) { WriteSlicesData(document.GetSliceLists(), out); });
  WriteImageMapsResource(resources, document.GetImageMaps());
  WriteNamedSliceSets(document, resources);
  WriteOutput(document, resources);
  WriteLightAndLayerStates(document, resources);
  WriteTexts(URLContainer(document), resources);
  WriteTexts(HTMLSnippetContainer(document), resources);
  Tamarind::VandelFormat(resources).WriteImage(written.GetImage(), stream, progress);
}
