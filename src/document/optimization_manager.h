#pragma once

#include <cstdint>
#include <map>
#include <optional>
#include <vector>

#include "framework/core/listener.h"
#include "imaging/pixels/tiles/image_tile_array.h"
#include "optimise/targets/target_manager.h"
#include "target_settings/optimization_settings.h"

class CImageDocument;
class LProgressScope;
struct ImageInvalidation;

// Shows a dialog how the document will look on the web: the current frame of its current frame set as the saved files
// show it, their palettes, and their sizes to the byte. What was made is kept by the settings that it was made with, so
// that one manager serves all panes and going back to earlier settings costs nothing. The manager follows the changes
// of the document by itself, in whatever order its listeners hear of them.
//
// Calls with a progress may work for long, and a cancel comes through them as CancelException. Those without one only
// look at what is there: they are for code that draws, also from within a progress report. Slices whose settings have
// no format that can be written are transparent, have no palette and take no bytes.
class COptimizationManager : public SBroadcaster, private SListener {
 public:
  // Pictures or sizes were made that weren't there before. The parameter is their const COptimizationSettings*.
  static const MessageId kOptimizedImageValidatedMessage;

  explicit COptimizationManager(CImageDocument& document);  // which must outlive the manager
  ~COptimizationManager() override;

  // The whole page in RGB with transparency. Making it also measures all of its files.
  Tamarind::ImageTileArray MakeOptimizedImage(const COptimizationSettings& settings, LProgressScope& progress);
  // What was made last with these settings, even if the document has changed since; transparent where nothing was.
  Tamarind::ImageTileArray GetCachedImage(const COptimizationSettings& settings, bool browser_dither = false);
  // The one or the other, as the preference "AutoOptimize" says.
  Tamarind::ImageTileArray GetOptimizedImage(const COptimizationSettings& settings, LProgressScope& progress);
  // The first and the last as a display of 216 colours shows the page.
  Tamarind::ImageTileArray MakeBrowserDitheredImage(const COptimizationSettings& settings, LProgressScope& progress);
  Tamarind::ImageTileArray GetBrowserDitheredImage(const COptimizationSettings& settings, LProgressScope& progress);

  // Whether pictures and sizes are there and up to date: of the page, or of one slice.
  bool IsOptimized(const COptimizationSettings& settings) const;
  bool IsOptimized(const COptimizationSettings& settings, SliceID slice) const;
  bool IsBrowserDithered(const COptimizationSettings& settings) const;

  // Bytes of all files that a slice becomes; 0 when it becomes none. No picture of the page is made for them.
  int64_t MakeFileSize(const COptimizationSettings& settings, SliceID slice, LProgressScope& progress);
  int64_t MakeFileSize(const COptimizationSettings& settings, const std::vector<SliceID>& slices,
                       LProgressScope& progress);
  // -1 in place of any failure, a cancel too.
  int64_t GetFileSize(const COptimizationSettings& settings, SliceID slice, LProgressScope& progress);
  std::optional<int64_t> PeekFileSize(const COptimizationSettings& settings, SliceID slice) const;

  // The palette of a group of slices as its files hold it, and as it was before the user's edits; empty for formats
  // without one. The latter has the colours alone, as settings do: a custom palette mustn't depend on what else the
  // optimiser has noted.
  ColorTable GetFinalColorTable(const COptimizationSettings& settings, SliceGroupID group,
                                LProgressScope* progress = nullptr);
  ColorTable GetGeneratedColorTable(const COptimizationSettings& settings, SliceGroupID group,
                                    LProgressScope* progress = nullptr);
  // These are also empty until the palette is made.
  ColorTable PeekFinalColorTable(const COptimizationSettings& settings, SliceGroupID group) const;
  ColorTable PeekGeneratedColorTable(const COptimizationSettings& settings, SliceGroupID group) const;
  bool IsColorTableCached(const COptimizationSettings& settings, SliceGroupID group) const;  // true without a palette

  // How many panes show results, each with settings of its own: these are kept, however large they are.
  void SetPaneCount(int count) { targets_.SetShownPages(count); }

  // Nothing is up to date afterwards. Not from within a progress report.
  void FlushCaches();

 private:
  void ListenToMessage(MessageId message, void* parameter) override;
  void FollowImage(const ImageInvalidation& change);
  void FollowSlices();

  FrameSetID GetFrameSet() const;
  TargetRegions CollectTargets(const COptimizationSettings& settings) const;
  std::vector<TargetSlice> ListFiles(const COptimizationSettings& settings, std::optional<SliceID> slice) const;
  FileExtras GetExtras() const;

  CImageDocument& document_;
  CTargetManager targets_;
  Vireo::SliceList slices_;                  // that the manager has followed last,
  std::map<SliceGroupID, GRegion> regions_;  // and their groups
};
