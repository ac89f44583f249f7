/*
 * Moves URLs and cell texts between a document and flat lists of entries, each with a kind, an ID
 * and a text, which are kept as an image resource. UpdateFrom starts from the stored resource,
 * replaces the entries of the container's own kinds with what the document holds now, and leaves
 * other kinds alone. ApplyTo goes the other way and writes the texts into copies of the slice
 * lists and image maps, which are then set in the document. Slices are addressed by slice ID,
 * image maps by their own ID or by the layer they are linked to.
 */
#include "webdoc/string_containers.h"

#include <map>

#include "imaging/core/image/image.h"
#include "imaging/persistence/image_resource_reader.h"
#include "webdoc/image_doc_data.h"
#include "webdoc/layers/layer_image_map.h"
#include "webdoc/slices/slice_iterator.h"

using NanoTrellis::UnicodeString;
using Vireo::Slice;

namespace {

constexpr uint32_t kLeastEntrySize = 12;

using GetSliceText = const UnicodeString& (Slice::*)() const;
using SetSliceText = void (Slice::*)(const UnicodeString&);

// Objects without a text get no entry. On applying, a missing entry leaves the object as it is,
// whereas an entry with an empty text clears it.
void AddUnlessEmpty(StringContainer& container, const StringEntry& entry) {
  if (entry.text.IsNotEmpty()) container.AddEntry(entry);
}

void CollectFromSlices(StringContainer& container, uint32_t kind, const CImageDocData& document, GetSliceText get) {
  for (const Slice& slice : SliceIterator(document.GetSliceLists(), SliceDepth::kSets, SliceMask::kNotSets))
    AddUnlessEmpty(container, {kind, slice.GetSliceID().value, (slice.*get)()});
}

using SliceTexts = std::map<SliceID, UnicodeString>;

// Brings each list up to date once, and not after each of its slices.
void SetTexts(Vireo::SliceList& list, const SliceTexts& texts, SetSliceText set) {
  for (Slice& slice : list.WriteRecord().slices) {
    if (const auto text = texts.find(slice.GetSliceID()); text != texts.end()) (slice.*set)(text->second);
    if (Vireo::SliceList* nested = slice.WriteNestedList()) SetTexts(*nested, texts, set);
  }
  // Nested lists were refreshed in the recursion above, so this list's cells are rebuilt when the
  // tables and sets within it are already up to date.
  list.RefreshGroupsAndCells();
}

// Works in two steps, because an automatic slice must become the user's to keep a text, and
// UpdateSlice does that one slice at a time. Slices that are the user's already are then set
// together by SetTexts. IDs that no slice has are ignored.
void ApplyToSlices(const StringContainer& container, uint32_t kind, CImageDocData& document, SetSliceText set) {
  SliceTexts texts;
  // When two entries have the same kind and ID, the later one wins.
  for (const StringEntry& entry : container.GetEntries())
    if (entry.kind == kind) texts[SliceID(entry.id)] = entry.text;
  Vireo::SliceList slices = document.GetSliceLists();
  for (Slice slice : SliceIterator(slices, SliceDepth::kAll, SliceMask::kEvery)) {
    const auto text = slice.IsAutomatic() ? texts.find(slice.GetSliceID()) : texts.end();
    if (text == texts.end()) continue;
    (slice.*set)(text->second);
    slices.UpdateSlice(slice);  // makes it the user's
    // This text has been applied, and the slice may now have another ID. If nothing is left, the
    // second step is skipped.
    texts.erase(text);
  }
  if (!texts.empty()) SetTexts(slices, texts, set);
  document.SetSliceLists(slices, true);
}

// A missing layer, a layer without image map data and one without a link give null, so callers
// need no checks of their own.
const CImageMap* FindImageMapOfLayer(const CImageMapList& maps, const CLayer* layer) {
  const CLayerImageMap* link = layer ? GetLayerImageMap(*layer) : nullptr;
  return link && link->HasLink() ? maps.FindLayerBasedImageMap(link->GetImageMapID()) : nullptr;
}

const CImageMap* FindImageMapOfEntry(const CImageMapList& maps, const CImage& image, const StringEntry& entry) {
  // IDs are unsigned for image maps but signed in an entry; the cast undoes the one in
  // CollectFrom, so large IDs come back unchanged.
  if (entry.kind == URLContainer::kImageMap) return maps.FindImageMap(ImageMapID(uint32_t(entry.id)));
  if (entry.kind == URLContainer::kLayer) return FindImageMapOfLayer(maps, image.FindLayerByID(LayerID(entry.id)));
  // Slice entries end up here and are passed over; ApplyToSlices deals with them.
  return nullptr;
}

}  // namespace

// The order of the three fields is the stored format, and Read must follow it.
void StringEntry::Write(SWriteStream& stream) const {
  stream.WriteOSType(kind);
  stream.WriteLong(id);
  stream.WriteUnicodeString(text);
}

void StringEntry::Read(SReadStream& stream) {
  kind = stream.ReadOSType();
  id = stream.ReadLong();
  text = stream.ReadUnicodeString();
}

const StringEntry& StringContainer::GetEntry(size_t index) const {
  NanoTrellis::Require(index < GetCount());
  return entries_[index];
}

size_t StringContainer::AddEntry(const StringEntry& entry) {
  entries_.push_back(entry);
  return GetCount() - 1;
}

// Entries of kinds that this container doesn't know stay, so they are written back as they were
// read.
void StringContainer::RemoveOwnKinds() {
  std::erase_if(entries_, [kinds = GetKinds()](const StringEntry& entry) { return kinds.contains(entry.kind); });
}

void StringContainer::Write(SWriteStream& stream) const {
  stream.WriteCount(GetCount());
  for (const StringEntry& entry : entries_) entry.Write(stream);
}

void StringContainer::Read(SReadStream& stream) {
  // Reads into a vector of its own and takes it over at the end, so a stream that fails midway
  // leaves the present entries intact.
  std::vector<StringEntry> entries(stream.ReadCount(kLeastEntrySize));
  for (StringEntry& entry : entries) entry.Read(stream);
  entries_ = std::move(entries);
}

void StringContainer::ReadFromResources(const ImageResources& resources) {
  ReadUnlessEmpty(resources.GetData(GetResourceID()), [this](SReadStream& stream) { Read(stream); });
}

void StringContainer::UpdateFrom(const CImageDocData& document) {
  ReadFromResources(document.GetImageResources());
  // CollectFrom appends, so the stored entries of the own kinds must go first, or each text would
  // appear both as stored and as it is now.
  RemoveOwnKinds();
  CollectFrom(document);
}

void URLContainer::CollectFrom(const CImageDocData& document) {
  CollectFromSlices(*this, kSlice, document, &Slice::GetURL);
  for (const auto& map : document.GetImageMaps()) AddUnlessEmpty(*this, {kImageMap, int32_t(map->id.value), map->url});
  // A layer's entry holds the URL of the image map linked to it, so one map can be listed under
  // its own ID and under its layer's.
  for (const CLayer* layer : document.GetImage().GetLayerStack())
    if (const CImageMap* map = FindImageMapOfLayer(document.GetImageMaps(), layer))
      AddUnlessEmpty(*this, {kLayer, layer->GetLayerID().value, map->url});
}

void URLContainer::ApplyTo(CImageDocData& document) const {
  CImageMapList maps = document.GetImageMaps();
  for (const StringEntry& entry : GetEntries()) {
    const CImageMap* found = FindImageMapOfEntry(maps, document.GetImage(), entry);
    if (!found) continue;
    // `found` points into `maps`, so the change is made on a copy and put back. Lookups go to
    // `maps` and not to the document, so a later entry for the same map builds on the earlier
    // change, and its URL wins.
    CImageMap map = *found;
    map.url = entry.text;
    maps.ReplaceImageMap(map);
  }
  ApplyToSlices(*this, kSlice, document, &Slice::SetURL);
  document.SetImageMaps(maps, true);
}

void HTMLSnippetContainer::CollectFrom(const CImageDocData& document) {
  // Reading replaces the entries instead of adding to them, so cell texts aren't doubled when
  // UpdateFrom has read the resource just before.
  ReadFromResources(document.GetImageResources());
  RemoveOwnKinds();
  CollectFromSlices(*this, kCellText, document, &Slice::GetCellText);
}

void HTMLSnippetContainer::ApplyTo(CImageDocData& document) const {
  ApplyToSlices(*this, kCellText, document, &Slice::SetCellText);
}
