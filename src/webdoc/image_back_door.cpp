/*
 * Stores the frame information of an image together with the rollovers of its document, gives
 * layers their stored IDs back, and finds the layer that covers a point. The rollovers pass
 * through callbacks into the frame information: first those of slices, then those of image maps,
 * each list as a count followed by IDs and rollover records. Reading must keep that order, as
 * nothing tells the lists apart. For the search, FindLayerAt goes down the layers and asks
 * GetLayerCoverage how much each one covers a single pixel.
 */
#include "webdoc/image_back_door.h"

#include <vector>

#include "foundation/streams/read_stream.h"
#include "foundation/streams/write_stream.h"
#include "imaging/core/animation/animation.h"
#include "imaging/core/image/image.h"
#include "imaging/core/image/layer_structure.h"
#include "imaging/editing/image_editor.h"
#include "imaging/persistence/frames/animation_storage.h"
#include "imaging/suites/sample_math.h"
#include "webdoc/hot_spots/rollover_storage.h"
#include "webdoc/image_doc_data.h"
#include "webdoc/layers/change_propagator.h"
#include "webdoc/slices/slice_iterator.h"

using namespace Tamarind;

namespace {

// Automatic slices get other IDs whenever they are made, but for the null slice.
std::vector<SliceID> ListSlicesWithRollovers(const CImageDocData& document) {
  std::vector<SliceID> slices;
  for (const Vireo::Slice& slice : SliceIterator(document.GetSliceLists(), SliceDepth::kAll, SliceMask::kNotSets))
    if (!slice.IsAutomatic() && document.HasRollover(slice.GetSliceID())) slices.push_back(slice.GetSliceID());
  // The loop passes over the null slice when it is automatic, so it is added here. The search
  // keeps it from being listed, and then stored, twice.
  if (document.HasRollover(kNullSlice) && std::ranges::find(slices, kNullSlice) == slices.end())
    slices.push_back(kNullSlice);
  return slices;
}

std::vector<ImageMapID> ListImageMapsWithRollovers(const CImageDocData& document) {
  std::vector<ImageMapID> maps;
  for (const auto& map : document.GetImageMaps())
    if (document.HasRollover(map->id)) maps.push_back(map->id);
  return maps;
}

template <class ID>
void WriteRollovers(SWriteStream& stream, const CImageDocData* document,
                    std::vector<ID> (*list)(const CImageDocData&)) {
  // Without a document the list is empty, but its count of 0 is still written, so that a reader
  // finds both lists in their places.
  const std::vector<ID> hot_spots = document ? list(*document) : std::vector<ID>();
  stream.WriteCount(hot_spots.size());
  for (const ID hot_spot : hot_spots) {
    stream.WriteLong(int32_t(hot_spot.value));
    WriteRollover(stream, document->GetRollover(hot_spot));
  }
}

template <class ID>
void ReadRollovers(SReadStream& stream, CImageDocData& document) {
  if (stream.GetRemaining() < sizeof(uint32_t)) return;  // older files end before those of image maps
  for (uint32_t left = stream.ReadCount(sizeof(ID)); left > 0; --left) {
    // IDs are stored as signed numbers. The cast to the ID's own type brings back unsigned ones
    // above the signed range.
    const ID hot_spot(decltype(ID::value)(stream.ReadLong()));
    document.SetRollover(hot_spot, ReadRollover(stream));
  }
}

uint64_t SumProducts(const Channel& a, const Channel& b, const GRect& rect) {
  // Room for one row of each channel is used again for all rows. The rect must not be empty, since
  // a negative width would turn into a huge size; GetLayerCoverage sees to that.
  std::vector<uint8_t> row_a(size_t(rect.Width())), row_b(row_a.size());
  uint64_t sum = 0;
  for (int32_t y = rect.top; y < rect.bottom; ++y) {
    const GRect row{rect.left, y, rect.right, y + 1};
    a.ReadPixels(row, row_a.data(), rect.Width());
    b.ReadPixels(row, row_b.data(), rect.Width());
    for (size_t x = 0; x < row_a.size(); ++x) sum += Mul8(row_a[x], row_b[x]);
  }
  return sum;
}

}  // namespace

void CImageBackDoor::ReadLayerIDs(SReadStream& stream) {
  // The IDs are stored from the highest place down. If 3 are stored and the image has 5 layers,
  // they go to positions 2, 1 and 0; a negative count changes nothing.
  for (int32_t left = std::min(stream.ReadLong(), image_.GetLayerCount()); left > 0; --left) {
    const LayerID id(stream.ReadLong());
    // The ID has been read by now, so skipping it keeps the stream in step. An ID that a layer of
    // the image already has is passed over, as IDs must stay unique.
    if (id == LayerID(0) || id == kNoLayer || image_.HasLayerID(id)) continue;
    CLayer& layer = image_.GetLayer(left - 1);
    // Taken before SetLayerID replaces it, because the animation has to be told which ID the layer
    // had.
    const LayerID old_id = layer.GetLayerID();
    layer.SetLayerID(id);
    GetAnimation(image_).LayerIDChanged(old_id, layer);
  }
}

void CImageBackDoor::WriteFrameInfo(SWriteStream& stream, CImageDocData* document) {
  WriteFrameInfoBlock(image_, stream, [&](SWriteStream& section) {
    WriteRollovers(section, document, ListSlicesWithRollovers);
    WriteRollovers(section, document, ListImageMapsWithRollovers);
  });
  // The layers' places have other numbers now.
  if (CImageDocData* owner = CImageDocData::FindForImage(&image_)) ChangePropagator::SnapshotAll(*owner);
}

void CImageBackDoor::ReadFrameInfo(SReadStream& stream, CImageDocData* document, FrameInfoLayout layout,
                                   bool show_new_layers) {
  // Without a document the rollovers stay unread in their section.
  const auto read_rollovers = [&](SReadStream& section) {
    if (!document) return;
    ReadRollovers<SliceID>(section, *document);
    ReadRollovers<ImageMapID>(section, *document);
  };
  const auto read = layout == FrameInfoLayout::kRecords ? ReadOldFrameInfo : ReadFrameInfoBlock;
  read(image_, stream, read_rollovers, show_new_layers);
}

uint8_t CImageBackDoor::GetLayerCoverage(const CLayer* layer, const GRect& rect, std::optional<LayerType> type) const {
  if (!layer || rect.IsEmpty() || !layer->IsVisible() || !layer->HasPixels()) return 0;
  if (type && *type != layer->GetLayerType()) return 0;
  if (const CLayer* group = GetParentSection(*layer); group && !group->IsVisible()) return 0;
  const uint64_t sum = SumProducts(image_.GetLayerTransparency(*layer, rect), GetLayerMaskChannel(rect, *layer), rect);
  // The average over the rect, rounded down: products of 255 and 0 on two pixels give 127. The
  // test for an empty rect above keeps the area from being 0.
  return uint8_t(sum / uint64_t(rect.Area()));
}

CLayer* CImageBackDoor::FindLayerAt(GPoint point, int32_t percent, std::optional<LayerType> type,
                                    std::optional<LayerLocks::Kind> unless_locked) const {
  if (!image_.GetBounds().Contains(point)) return nullptr;
  const GRect pixel = GRect::FromSize(1, 1).MovedBy(point);
  // Rounded down as well: 50 percent asks for a coverage of 127, and 1 percent for 2.
  const int64_t least_coverage = int64_t{percent} * 255 / 100;
  // The highest position comes first, so the first layer that covers enough wins and those below
  // it aren't asked.
  for (int32_t position = image_.GetLayerCount() - 1; position >= 0; --position) {
    CLayer& layer = image_.GetLayer(position);
    if (AsDivider(layer) || (unless_locked && layer.IsLocked(*unless_locked, true))) continue;
    if (GetLayerCoverage(&layer, pixel, type) >= least_coverage) return &layer;
  }
  return nullptr;
}
