#pragma once

#include <cstdint>
#include <memory>
#include <optional>
#include <set>
#include <span>
#include <vector>

#include "foundation/regions/grect.h"
#include "foundation/text/unicode_string.h"
#include "framework/core/listener.h"
#include "imaging/core/image/composite_cache.h"
#include "imaging/core/image/image_extension.h"
#include "imaging/core/image/invalidation.h"
#include "imaging/core/image/layer_filter.h"
#include "imaging/core/image/layer_renderer.h"
#include "imaging/core/layers/layer.h"
#include "imaging/pixels/colors/color.h"
#include "imaging/pixels/patterns/pattern.h"
#include "imaging/pixels/tiles/channel.h"
#include "imaging/pixels/tiles/image_tile_array.h"
#include "platform/colors/color_engine.h"

class LProgressScope;

namespace Tamarind {
class Compositor;
}

// What an image knows about a channel beside its layers, such as a stored selection or a spot colour.
struct CImageChannelInfo {
  NanoTrellis::UnicodeString name;
  int32_t id = 0;
  Tamarind::Color color;  // in which the channel is shown
  uint16_t opacity = 50;  // of that colour, in percent
  uint16_t kind = 1;      // what it marks, as layered files number it; only carried along

  friend bool operator==(const CImageChannelInfo&, const CImageChannelInfo&) = default;
};

struct ExtraChannel {
  Tamarind::Channel pixels;
  CImageChannelInfo info;
};

struct AddLayerOptions {
  bool show_in_other_frames = true;  // else it is hidden in all frames but the current one
  bool replace_empty_below = false;  // takes the place, ID and settings of an empty layer right beneath it
};

// A picture of layers, numbered from the bottom, with the objects that other folders attach to it, above all its
// animation. Copying it is cheap: pixels are shared until they are written to.
//
// Changes and messages belong to one thread. While nothing changes, any number of threads may read layers and composite
// tiles.
class CImage : public SBroadcaster {
 public:
  static constexpr int32_t kOnTop = -1;

  explicit CImage(int32_t width = 0, int32_t height = 0,
                  const Tamarind::ColorSpace* color_space = nullptr);  // null: RGB
  CImage(const CImage& other);
  CImage& operator=(const CImage& other);  // listeners stay and hear what became different
  ~CImage() override;

  int32_t GetWidth() const { return width_; }
  int32_t GetHeight() const { return height_; }
  GRect GetBounds() const { return GRect::FromSize(width_, height_); }
  const Tamarind::ColorSpace* GetColorSpace() const { return color_space_; }
  int GetCompositeChannelCount() const { return color_space_->GetChannelCount() + 1; }  // with the transparency
  // Areas of this size are the quickest to work in.
  static GPoint GetTileSize() { return {Tamarind::Channel::kTileSize, Tamarind::Channel::kTileSize}; }
  double GetHorizontalResolution() const { return settings_.horizontal_resolution; }  // pixels an inch
  double GetVerticalResolution() const { return settings_.vertical_resolution; }
  void SetResolution(double horizontal, double vertical);
  void SetSize(int32_t width, int32_t height);  // moves no layer
  // Called after a change of size and of all layers with it: `transform` leads from the old positions to the new ones.
  void BroadcastSizeChange(const FloatMatrix& transform);
  const platform::ColorProfile& GetColorProfile() const { return settings_.color_profile; }  // may be none
  void SetColorProfile(const platform::ColorProfile& profile);
  // The patterns that fills and effects refer to. Setting them tells nobody.
  const Tamarind::VDPatternList& GetPatterns() const { return settings_.patterns; }
  void SetPatterns(Tamarind::VDPatternList patterns) { settings_.patterns = std::move(patterns); }

  // The light that layer effects may share, in degrees, and the switch that shows or hides all of them.
  int32_t GetGlobalAngle() const { return settings_.global_angle; }
  int32_t GetGlobalAltitude() const { return settings_.global_altitude; }
  bool AreLayerEffectsVisible() const { return settings_.effects_visible; }
  void SetGlobalAngle(int32_t angle);
  void SetGlobalAltitude(int32_t altitude);
  void SetLayerEffectsVisible(bool visible);
  bool AnyLayerHasEffects() const;
  bool AnyLayerHasActiveEffects() const;
  bool AnyLayerShowsEffects() const;  // active ones, with both switches on

  // Layers. A position outside the stack throws.
  int32_t GetLayerCount() const { return int32_t(layers_.size()); }
  const CLayer& GetLayer(int32_t position) const;
  CLayer& GetLayer(int32_t position);
  const CLayer* FindLayerByID(LayerID id) const;  // null when there is none
  CLayer* FindLayerByID(LayerID id);
  const CLayer& GetLayerByID(LayerID id) const;  // throws when there is none
  CLayer& GetLayerByID(LayerID id);
  bool HasLayerID(LayerID id) const { return GetLayerPositionByID(id) >= 0; }
  LayerID GetLayerIDAt(int32_t position) const;         // kNoLayer above the stack
  int32_t GetLayerPosition(const CLayer& layer) const;  // -1 when it is no layer of the image
  int32_t GetLayerPositionByID(LayerID id) const;       // likewise
  std::vector<const CLayer*> GetLayerStack() const;
  LayerID NewLayerID() const;
  bool HasLayerOfType(LayerType type) const;
  bool HasIndexedLayer() const { return HasLayerOfType(LayerType::kIndexed); }
  // No kind of layer here has these two numbers, but a fill layer that is cut by a path counts as the second.
  bool HasLayerOfType5() const { return HasLayerOfType(LayerType{5}); }
  bool HasLayerOfType6() const;

  // A layer gets an ID when it has none, or that of another layer here. Unless it goes on top of all, its clipping is
  // fitted to its neighbours.
  CLayer& AddLayer(std::unique_ptr<CLayer> layer, int32_t position = kOnTop, const AddLayerOptions& options = {});
  // Throws for the last layer, for locked ones and for a group that holds all layers.
  std::unique_ptr<CLayer> RemoveLayer(CLayer& layer);
  void DeleteLayerByID(LayerID id);  // likewise; nothing when there is none
  // Deletes the layers from `first` to `last` that the filter accepts, locked or not. Throws if none would remain.
  void DeleteLayerRange(int32_t first, int32_t last, const CLayer* keep = nullptr,
                        const CLayerFilterProc& filter = CIncludeAll());
  // The new layer takes over ID, blend mode and link group; with `keep_settings` also the masks and a name that isn't
  // made up.
  CLayer& ReplaceLayer(LayerID id, std::unique_ptr<CLayer> layer, bool keep_settings);
  bool CanDeleteLayer(const CLayer& layer) const;

  // The background is the bottom layer when it is opaque and can't be moved.
  bool HasBackground() const { return has_background_ && !layers_.empty(); }
  bool IsBackgroundLayer(const CLayer& layer) const { return HasBackground() && layers_.front().get() == &layer; }
  void SetHasBackground(bool has_background);

  // The masks of a layer. Unlike the layer's own calls, these tell the other frames and broadcast
  // kLayerMaskChangedMessage. Adding a mask that is there and deleting one that isn't throw.
  bool HasLayerMask(LayerID id) const { return GetLayerByID(id).HasLayerMask(); }
  bool HasVectorMask(LayerID id) const { return GetLayerByID(id).HasVectorMask(); }
  Tamarind::Channel GetLayerMask(const GRect& area, LayerID id) const;  // over `area`; 0 outside the mask
  void AddLayerMask(LayerID id, uint8_t default_color, const GRect& at_least = {});
  void SetLayerMask(LayerID id, const Tamarind::Channel& mask);
  void DeleteLayerMask(LayerID id);
  void DeleteVectorMask(LayerID id);

  // The pixels of one layer, without its masks but with what the extensions lay over it, such as floating pixels. A
  // layer without pixels is transparent white. These may run on several threads.
  void GetLayerTile(Tamarind::ImageTile& tile, const CLayer& layer) const;
  Tamarind::ImageTileArray ReadLayerTiles(const GRect& area, LayerID id) const;
  // A colour channel, kAlphaChannel or kLayerMaskChannel, which is the layer's own mask, enabled or not.
  void ReadLayerChannel(Tamarind::ChannelBuffer& buffer, const CLayer& layer, int channel) const;
  // Values up to the threshold become 0.
  Tamarind::Channel GetLayerTransparency(const CLayer& layer, const GRect& area, uint8_t threshold = 0) const;
  // An enabled layer mask replaces what the buffer holds, an enabled vector mask multiplies it: begin with 255.
  void ApplyLayerMasks(Tamarind::ChannelBuffer& buffer, const CLayer& layer, bool with_vector_mask) const;
  bool ExtensionOverridesLayer(const CLayer& layer) const;
  // These grow a rectangle by what lies over a layer, or over its mask.
  void AdjustLayerBounds(GRect& bounds, LayerID id) const;
  void AdjustLayerMaskBounds(GRect& bounds, LayerID id) const;

  // The composite of all visible layers; transparent white outside the image. These may run on several threads.
  void CompositeTile(Tamarind::ImageTile& tile) const;
  void CompositeChannel(Tamarind::ChannelBuffer& buffer, int channel) const;
  void RenderCompositeTile(Tamarind::ImageTile& tile) const;  // always drawn anew, and also beyond the image
  Tamarind::ImageTileArray GetCompositeArea(const GRect& area, LProgressScope* progress = nullptr) const;
  Tamarind::Channel GetFlattenedChannel(int channel, LProgressScope* progress = nullptr) const;
  std::vector<Tamarind::Channel> GetFlattenedChannels(bool with_transparency, LProgressScope* progress = nullptr) const;
  bool IsSingleSimpleLayer() const;  // the composite is one layer's pixels, at its opacity
  // These keep what they composite for the next time. The scaled tile's bounds are in scaled coordinates.
  void CacheComposite(const GRect& area, LProgressScope* progress = nullptr);
  Tamarind::ImageTileArray GetComposite(LProgressScope* progress = nullptr);
  void CompositeScaledTile(Tamarind::ImageTile& tile, double scale, LProgressScope* progress = nullptr);

  const Tamarind::ImageCompositeCache& GetCompositeCache() const { return composite_cache_; }
  void SetCompositeCache(const Tamarind::ImageCompositeCache& cache) { composite_cache_ = cache; }
  void SetCompositeCaching(bool caching) { composite_cache_.SetCaching(caching); }
  // The compositor answers these requests until null takes its place. A copy has none, and an assignment drops it.
  void SetCompositor(std::shared_ptr<Tamarind::Compositor> compositor);

  // Reports a change to the cache, the extensions and the listeners, or keeps it while reports are deferred.
  void Invalidate(ImageInvalidation change);
  // In an empty rectangle no pixels change, and a change without pixels concerns no other frame.
  void InvalidateLayer(LayerID id, const GRect& rect, bool pixels_changed, bool all_frames, ChangeReason reason);
  void InvalidateRect(const GRect& rect, bool pixels_changed, bool all_frames, ChangeReason reason) {
    InvalidateLayer(kNoLayer, rect, pixels_changed, all_frames, reason);
  }
  // Until the last EndInvalDefer() of as many, changes are merged into one report. A listener given here hears each of
  // them as it comes; `merged` gets what has come together so far.
  void BeginInvalDefer(SListener* listener = nullptr);
  void EndInvalDefer(SListener* listener = nullptr, std::optional<ImageInvalidation>* merged = nullptr) noexcept;
  bool IsDeferringInvalidation() const { return defer_depth_ > 0; }

  // Alpha and spot channels beside the layers. An index outside the list fails.
  int32_t GetChannelCount() const { return int32_t(extra_channels_.size()); }
  const Tamarind::Channel& GetChannel(int32_t index) const;
  const CImageChannelInfo& GetChannelInfo(int32_t index) const;
  const Tamarind::Channel& GetChannelByID(int32_t id) const;  // throws when there is none
  int32_t FindChannelByID(int32_t id) const;                  // the last one with it; -1 when there is none
  int32_t FindChannelByName(const NanoTrellis::UnicodeString& name) const;  // likewise
  int32_t NewChannelID() const;
  std::optional<uint8_t> ReadChannelPixels(int32_t index, const GRect& rect, uint8_t* destination, ptrdiff_t row_bytes,
                                           ptrdiff_t column_bytes, uint8_t outside) const;  // as Channel::ReadPixels()
  void WriteChannelPixels(int32_t index, const GRect& rect, const uint8_t* source, ptrdiff_t row_bytes,
                          ptrdiff_t column_bytes = 1);
  void SetChannel(int32_t index, const Tamarind::Channel& pixels);
  void SetChannelName(int32_t index, const NanoTrellis::UnicodeString& name);
  void SetChannelInfo(int32_t index, const CImageChannelInfo& info);
  void SetExtraChannels(std::vector<ExtraChannel> channels);
  void AddChannel(const Tamarind::Channel& pixels, const CImageChannelInfo& info);

  Tamarind::ImageExtension* GetExtension(size_t slot) const { return extensions_.Get(slot); }
  // Each of these reaches all extensions; see ImageExtension.
  void CommitExtensionEdits();
  void NotifyLayersMerged(LayerID into);
  void NotifyLayersMoved(std::span<const Tamarind::LayerMove> moves);
  void NotifyWillWrite();
  void WriteExtensionResources(SWriteStream& out);
  void NotifyDidWrite(bool was_current);
  void NotifyBlocksBegin();
  bool ReadExtensionResource(uint32_t signature, uint32_t key, SReadStream& in,
                             uint64_t data_end);  // until one takes it
  void NotifyBlocksEnd();

 private:
  friend class CLayer;

  using Layers = std::vector<std::unique_ptr<CLayer>>;

  // Every change of a layer looks it up by its ID. Of layers that share one, as those of a file may at first, the
  // lowest comes first; that order outlasts the coming and going of others.
  struct IndexEntry {
    LayerID id;
    const CLayer* layer;  // null stands before all

    bool operator<(const IndexEntry& other) const;
  };
  using Index = std::set<IndexEntry>;

  // What a copy of the image takes over as it is.
  struct Settings {
    double horizontal_resolution = 72;
    double vertical_resolution = 72;
    int32_t global_angle = 120;
    int32_t global_altitude = 30;
    bool effects_visible = true;
    platform::ColorProfile color_profile;
    Tamarind::VDPatternList patterns;
  };

  const ExtraChannel& ExtraChannelAt(int32_t index) const;
  ExtraChannel& ExtraChannelAt(int32_t index);
  Layers CloneLayersOf(const CImage& other);
  static Index MakeIndex(const Layers& layers);
  void UpdateIndex(const CLayer& layer, LayerID old_id);
  void NumberLayersFrom(int32_t position);
  bool AnyLayer(const std::function<bool(const CLayer&)>& test) const;
  CLayer* FindEmptyLayerBelow(int32_t position);
  std::unique_ptr<CLayer> TakeLayerOut(CLayer& layer);
  template <class Value>
  void ChangeViewOfEffects(Value& setting, Value value);
  void ReportExtraChannelChange();
  void Report(ImageInvalidation change);  // to the listeners alone

  int32_t width_;
  int32_t height_;
  const Tamarind::ColorSpace* color_space_;
  Settings settings_;
  bool has_background_ = false;
  Layers layers_;  // the bottom one first
  Index index_;
  std::vector<ExtraChannel> extra_channels_;
  Tamarind::ImageCompositeCache composite_cache_;
  std::shared_ptr<Tamarind::Compositor> compositor_;
  int defer_depth_ = 0;
  std::optional<ImageInvalidation> deferred_change_;
  SBroadcaster deferral_;  // to those who hear each deferred change
  ExtensionList<CImage, Tamarind::ImageExtension> extensions_;
};

// Merges the reports of a block into one.
class StInvalDefer {
 public:
  explicit StInvalDefer(CImage& image, SListener* listener = nullptr) : image_(image), listener_(listener) {
    image_.BeginInvalDefer(listener_);
  }
  ~StInvalDefer() { image_.EndInvalDefer(listener_); }
  StInvalDefer(const StInvalDefer&) = delete;
  StInvalDefer& operator=(const StInvalDefer&) = delete;

 private:
  CImage& image_;
  SListener* listener_;
};
