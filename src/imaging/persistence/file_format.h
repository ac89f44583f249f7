#pragma once

#include <cstdint>
#include <memory>
#include <string_view>

#include "foundation/streams/mem_block.h"
#include "foundation/streams/read_stream.h"
#include "foundation/streams/write_stream.h"
#include "framework/core/progress_scope.h"
#include "imaging/core/image_ids.h"
#include "imaging/persistence/image_resources.h"
#include "imaging/pixels/colors/color_space.h"
#include "imaging/pixels/tiles/image_tile_array.h"

class CImage;
class OptimizedLayerStore;
struct CFileFormatInfo;

// Base of everything that reads or writes image files. An object serves one file; most serve one direction, and
// fail an assertion when asked for the other. For reading: Open() reads the header, which gives the size for the image
// that ReadImage() then fills. For writing: set what shall go into the file beside the pixels, then write.
class CFileFormat {
 public:
  CFileFormat();
  virtual ~CFileFormat() = default;
  CFileFormat(const CFileFormat&) = delete;
  CFileFormat& operator=(const CFileFormat&) = delete;

  void Open(SReadStream& source);  // which must outlive the object
  virtual void ReadImage(CImage& image, LProgressScope& progress);
  // Reads into tiles that exist already. Only for formats that are previewed from their own files.
  virtual void DecodeIntoTiles(Tamarind::ImageTileArray& tiles, LProgressScope& progress);

  // Writes a whole file. The comment goes into formats that have a place for one.
  virtual void WriteImage(const CImage& image, SWriteStream& stream, LProgressScope& progress,
                          std::string_view comment = {});
  // The same with the frames of the store, in the timing of a frame set of the document.
  virtual void WriteAnimation(const OptimizedLayerStore& frames, const CImage& document, FrameSetID timing,
                              SWriteStream& stream, LProgressScope& progress, std::string_view comment = {});

  int32_t GetWidth() const { return width_; }
  int32_t GetHeight() const { return height_; }
  uint16_t GetDepth() const { return depth_; }  // bits a channel
  const Tamarind::ColorSpace* GetColorSpace() const { return color_space_; }

  // What a file holds beside its pixels. A format that can't hold it answers false, ignores what is set, and fails an
  // assertion when asked for it.
  virtual bool HasColorProfile() const { return false; }
  virtual MemBlockRef GetColorProfile() const;
  virtual void SetColorProfile(const MemBlockRef& /*profile*/) {}
  virtual bool HasOptionB() const { return false; }  // bytes whose meaning is up to the format
  virtual MemBlockRef GetOptionB() const;
  virtual void SetOptionB(const MemBlockRef& /*bytes*/) {}
  virtual bool HasImageResources() const { return false; }
  virtual ImageResources GetImageResources() const;
  virtual void SetImageResources(const ImageResources& /*resources*/) {}

  // The settings with which the file that was read would be written again; null when the format has none.
  virtual std::shared_ptr<CFileFormatInfo> CreateFormatInfo() const { return nullptr; }

 protected:
  // Reads the header from the source and sets the fields below.
  virtual void ReadHeader();
  SReadStream& GetSource() const;

  int32_t width_ = 0;
  int32_t height_ = 0;
  uint16_t depth_ = 0;
  const Tamarind::ColorSpace* color_space_;

 private:
  SReadStream* source_ = nullptr;
};
