/*
 * Reads and writes the flattened picture and the alpha channels behind it. Reading takes the
 * channels in file order and sends each to a new background, to the image's alpha channels, or
 * past. For writing, PlanMergedChannels() decides which channels there are, CollectChannels()
 * fetches their pixels, and a ChannelRecord for each supplies its row counts and rows. The plan is
 * worked out from the image and the settings, so both must stay the same while one file is
 * written.
 */
#include "imaging/persistence/layered/merged_image.h"

#include "imaging/core/image/image.h"
#include "imaging/core/layers/pixel_layer.h"
#include "imaging/editing/image_merging.h"
#include "imaging/persistence/layered/channel_reader.h"
#include "imaging/persistence/layered/channel_record.h"
#include "imaging/persistence/layered/layer_section.h"
#include "imaging/persistence/layered/layered_resources.h"
#include "imaging/pixels/storage/unknown_format.h"

namespace Tamarind {
namespace {

CLayer& AddBackground(const LayeredFileInfo& file, CImage& image) {
  CLayer& layer =
      file.mode == ImageMode::kIndexed
          ? image.AddLayer(std::make_unique<IndexedLayer>(Channel(file.bounds), file.palette))
          : image.AddLayer(std::make_unique<PixelLayer>(ImageTileArray(file.bounds, file.color_space, 255, 255, true)));
  image.SetHasBackground(true);
  return layer;
}

// For programs that don't look at the transparency, the colours are laid over white.
ImageTileArray MakeMattedComposite(const CImage& image, LProgressScope& progress) {
  ImageTileArray composite = image.GetCompositeArea(image.GetBounds(), &progress);
  if (composite.IsOpaque()) return composite;
  // Taken out before the matting and put back after it, so that the file gets colours laid over
  // white together with the transparency as it was.
  const Channel transparency = composite.GetChannel(kAlphaChannel);
  composite.ProcessTiles(image.GetBounds(), [](ImageTile& tile) {
    tile.MatteWithMask(MatteKind::kWhite);
    return true;
  });
  composite.SetChannel(transparency, kAlphaChannel);
  return composite;
}

std::vector<Channel> CollectChannels(const CImage& image, const VandelFormatSettings& settings,
                                     LProgressScope& progress) {
  const MergedChannels plan = PlanMergedChannels(image, settings);
  // With write_composite off these stay filled with 255, unless the image is indexed, so the file
  // still has the channels that the plan counts. Three colours and transparency make four, and
  // back() below is then the transparency.
  std::vector<Channel> channels(size_t(plan.Count() - plan.alphas), Channel(image.GetBounds(), 255));
  const IndexedLayer* indexed = GetSoleIndexedLayer(image);
  if (!channels.empty() && indexed) {
    channels[0] = indexed->GetIndexChannel();  // whatever the settings say: they stand nowhere else
  } else if (!channels.empty() && settings.write_composite) {
    const ImageTileArray composite = MakeMattedComposite(image, progress);
    for (int i = 0; i < plan.colors; ++i) channels[size_t(i)] = composite.GetChannel(i);
    if (plan.transparency) channels.back() = composite.GetChannel(kAlphaChannel);
  }
  for (int32_t i = 0; i < plan.alphas; ++i) channels.push_back(image.GetChannel(i));
  return channels;
}

}  // namespace

void ReadMergedImage(SReadStream& stream, const LayeredFileInfo& file, const ImageResources& resources,
                     bool has_transparency, CImage& image, LProgressScope& progress) {
  const std::optional<ChannelCompression> compression = ReadCompression(stream);
  if (!compression || (compression == ChannelCompression::kPackedInline && !file.is_version3))
    ThrowUnknownLayeredFormat();
  const size_t height = size_t(file.bounds.Height());
  // The sizes for all channels precede the first row. With 4 channels of 100 rows there are 400,
  // and channel 2 takes those from 200 to 299.
  const std::vector<uint16_t> sizes = ReadRowSizes(stream, *compression, size_t(file.channels) * height);

  // Version 3 may do without the composite; then every channel is described as an alpha channel.
  const bool has_composite = !file.is_version3 || !IsAlphaChannelListed(resources, file.channels - 1);
  // An RGB file with transparency has colors 3 and first_alpha 4, so channel 3 falls between them
  // and is skipped below. Version 3 without a composite has 0 for both, which makes its channels
  // alpha channels from the first on.
  const int32_t colors = has_composite ? file.CountColorChannels() : 0;
  const int32_t first_alpha = colors + (has_composite && has_transparency ? 1 : 0);
  std::optional<LayerChannelReader> background;
  if (!file.is_version3 && image.GetLayerCount() == 0)
    background.emplace(stream, file, AddBackground(file, image), false);

  for (int32_t channel = 0; channel < file.channels; ++channel) {
    StoredChannel stored{file.bounds, *compression};
    if (!sizes.empty()) stored.row_sizes = std::span(sizes).subspan(size_t(channel) * height, height);
    if (channel < colors && background) {
      background->ReadChannelRowsIntoLayer(stored, channel);
    } else if (channel >= first_alpha && channel < kMaxFileChannels) {
      // The index counts from colors and not from first_alpha, as the lists have an entry for the
      // transparency too.
      image.AddChannel(ReadChannelRows(stream, file.depth, stored), GetAlphaChannelInfo(resources, channel - colors));
    } else {
      // The rows must be passed even though they are not used, since the next channel starts right
      // behind them.
      SkipChannelRows(stream, file.depth, stored);
    }
    progress.SetProgress(double(channel + 1) / file.channels);
  }
  if (background) background->Finish();
}

MergedChannels PlanMergedChannels(const CImage& image, const VandelFormatSettings& settings) {
  MergedChannels plan;
  if (!settings.use_version3) {
    plan.colors = GetSoleIndexedLayer(image) ? 1 : image.GetColorSpace()->GetChannelCount();
    // The transparency is announced by the sign of the number of records, so that there must be some.
    plan.transparency =
        !HasVisibleBackground(image) && WritesLayerRecords(image, settings) && !GetRecordedLayers(image).empty();
  }
  // Here alphas is still 0, so Count() gives the colours and the transparency, and the alpha
  // channels get the room that is left. Those beyond it are not written.
  plan.alphas = std::min(image.GetChannelCount(), kMaxFileChannels - plan.Count());
  return plan;
}

void WriteImageData(const CImage& image, const VandelFormatSettings& settings, SWriteStream& stream,
                    LProgressScope& progress) {
  LProgressScope compositing(&progress, 0.4);
  const std::vector<Channel> channels = CollectChannels(image, settings, compositing);
  const double count = double(channels.size());

  LProgressScope measuring(&progress, 0.6);
  // The records are finished before any is written, because the row counts of all channels stand
  // before the first row.
  std::vector<ChannelRecord> records;
  for (const Channel& channel : channels) {
    LProgressScope step(&measuring, double(records.size() + 1) / count);
    records.push_back(ChannelRecord::ForChannel(channel, image.GetBounds(), settings.compression, step));
  }

  LProgressScope writing(&progress);
  stream.WriteShort(int16_t(settings.compression));
  for (const ChannelRecord& record : records) record.WriteRowCounts(stream);
  for (size_t i = 0; i < records.size(); ++i) {
    LProgressScope step(&writing, double(i + 1) / count);
    records[i].WriteRows(stream, step);
  }
}

}  // namespace Tamarind
