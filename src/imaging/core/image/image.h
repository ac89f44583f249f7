#pragma once

#include <cstdint>
#include <memory>
#include <optional>
#include <vector>

#include "foundation/regions/grect.h"
#include "foundation/text/unicode_string.h"
#include "framework/core/listener.h"
#include "imaging/core/image/composite_cache.h"
#include "imaging/core/image/image_extension.h"
#include "imaging/core/image/invalidation.h"
#include "imaging/core/image/layer_renderer.h"
#include "imaging/core/layers/layer.h"
#include "imaging/core/pixels/channel.h"
#include "imaging/core/pixels/color.h"
#include "imaging/core/pixels/image_tile_array.h"

class LProgressScope;

// What an image knows about a channel beside its layers, such as a stored selection or a spot colour.
struct CImageChannelInfo {
  NanoTrellis::UnicodeString name;
  int32_t id = 0;
  Tamarind::Color color;  // in which the channel is shown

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
  double GetHorizontalResolution() const { return horizontal_resolution_; }  // pixels an inch
  double GetVerticalResolution() const { return vertical_resolution_; }
  void SetResolution(double horizontal, double vertical);
  void SetSize(int32_t width, int32_t height);  // moves no layer
  // After a change of size and of all layers with it: `transform` leads from the old positions to the new ones.
  void BroadcastSizeChange(const FloatMatrix& transform);

  // Layers. A position outside the stack throws.
  int32_t GetLayerCount() const { return int32_t(layers_.size()); }
  const CLayer& GetLayer(int32_t position) const;
  CLayer& GetLayer(int32_t position);
  const CLayer* FindLayerByID(LayerID id) const;  // null when there is none
  CLayer* FindLayerByID(LayerID id);
  int32_t GetLayerPosition(const CLayer& layer) const;  // -1 when it is no layer of the image
  std::vector<const CLayer*> GetLayerStack() const;
  LayerID NewLayerID() const;

  // A layer without an ID gets one. Unless it goes on top of all, its clipping is fitted to its neighbours.
  CLayer& AddLayer(std::unique_ptr<CLayer> layer, int32_t position = kOnTop, const AddLayerOptions& options = {});
  // Throws for the last layer, for locked ones and for a group that holds all layers.
  std::unique_ptr<CLayer> RemoveLayer(CLayer& layer);
  // The new layer takes over ID, blend mode and link group; with `keep_settings` also the mask and a name that isn't
  // made up.
  CLayer& ReplaceLayer(LayerID id, std::unique_ptr<CLayer> layer, bool keep_settings);
  bool CanDeleteLayer(const CLayer& layer) const;

  // The background is the bottom layer when it is opaque and can't be moved.
  bool HasBackground() const { return has_background_ && !layers_.empty(); }
  bool IsBackgroundLayer(const CLayer& layer) const { return HasBackground() && layers_.front().get() == &layer; }
  void SetHasBackground(bool has_background);

  // The composite of all visible layers. These two may run on several threads.
  void CompositeTile(Tamarind::ImageTile& tile) const;
  Tamarind::ImageTileArray GetCompositeArea(const GRect& area, LProgressScope* progress = nullptr) const;
  // The whole of it, which is kept for the next time.
  Tamarind::ImageTileArray GetComposite(LProgressScope* progress = nullptr);

  const Tamarind::ImageCompositeCache& GetCompositeCache() const { return composite_cache_; }
  void SetCompositeCache(const Tamarind::ImageCompositeCache& cache) { composite_cache_ = cache; }

  // Reports a change to the cache, the animation and the listeners, or keeps it while reports are deferred.
  void Invalidate(const ImageInvalidation& change);
  // Until the last EndInvalDefer() of as many, changes are merged into one report.
  void BeginInvalDefer() { ++defer_depth_; }
  void EndInvalDefer() noexcept;
  bool IsDeferringInvalidation() const { return defer_depth_ > 0; }

  // Alpha and spot channels beside the layers. An index outside the list fails.
  int32_t GetChannelCount() const { return int32_t(extra_channels_.size()); }
  const Tamarind::Channel& GetChannel(int32_t index) const;
  const CImageChannelInfo& GetChannelInfo(int32_t index) const;
  int32_t FindChannelByID(int32_t id) const;  // the last one with it; -1 when there is none
  void SetChannel(int32_t index, const Tamarind::Channel& pixels);
  void SetExtraChannels(std::vector<ExtraChannel> channels);
  void AddChannel(const Tamarind::Channel& pixels, const CImageChannelInfo& info);

  Tamarind::ImageExtension* GetExtension(size_t slot) const { return extensions_.Get(slot); }

 private:
  friend class CLayer;

  const ExtraChannel& ExtraChannelAt(int32_t index) const;
  using Layers = std::vector<std::unique_ptr<CLayer>>;

  Layers CloneLayersOf(const CImage& other);
  CLayer* FindEmptyLayerBelow(int32_t position);
  void InvalidateWholeLayer(const CLayer& layer, ChangeReason reason);
  void ReportExtraChannelChange();
  void Report(ImageInvalidation change);  // to the listeners alone
  Tamarind::TileFiller MakeTileRenderer() const;

  int32_t width_;
  int32_t height_;
  const Tamarind::ColorSpace* color_space_;
  double horizontal_resolution_ = 72;
  double vertical_resolution_ = 72;
  bool has_background_ = false;
  Layers layers_;  // the bottom one first
  std::vector<ExtraChannel> extra_channels_;
  Tamarind::ImageCompositeCache composite_cache_;
  int defer_depth_ = 0;
  std::optional<ImageInvalidation> deferred_change_;
  ExtensionList<CImage, Tamarind::ImageExtension> extensions_;
};

// Merges the reports of a block into one.
class StInvalDefer {
 public:
  explicit StInvalDefer(CImage& image) : image_(image) { image_.BeginInvalDefer(); }
  ~StInvalDefer() { image_.EndInvalDefer(); }
  StInvalDefer(const StInvalDefer&) = delete;
  StInvalDefer& operator=(const StInvalDefer&) = delete;

 private:
  CImage& image_;
};
