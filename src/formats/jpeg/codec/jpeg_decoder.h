#pragma once

#include <array>
#include <cstdint>
#include <functional>
#include <optional>
#include <span>
#include <vector>

#include "formats/jpeg/codec/entropy/jpeg_symbol_reader.h"
#include "formats/jpeg/codec/jpeg_extension.h"
#include "formats/jpeg/codec/jpeg_picture.h"
#include "foundation/streams/read_stream.h"

struct JpegScanHeader;

// Reads a JPEG file, sequential or progressive, with 8 bits a sample and one to four components: first everything up to
// the picture's data, then the picture. It is good as soon as its data are complete, whatever follows them or is
// missing behind them. Any other damage raises a JpegError or a ReadOffEndException.
class JpegDecoder {
 public:
  explicit JpegDecoder(std::span<const uint8_t> file);  // which must outlive the object

  // Application segments and comments.
  const std::vector<JpegSegmentContent>& GetSegments() const { return segments_; }
  const std::optional<JpegExtension>& GetExtension() const { return extension_; }  // which is none of them
  int GetRestartInterval() const { return restart_interval_; }
  bool IsProgressive() const { return progressive_; }

  // The picture is empty until ReadScans(), but its size is known. `report` hears how much is done, from 0 to 1.
  const JpegPicture& GetPicture() const { return picture_; }
  void ReadScans(const std::function<void(double)>& report = {});

 private:
  // What the frame says about a component, and how many low bits of each coefficient are still to come.
  struct ComponentState {
    uint8_t id;
    uint8_t quant_table;
    std::array<uint8_t, kBlockArea> missing_bits;
  };

  bool FindScan();  // reads on to the next scan; false when the file says that it ends before
  JpegMarker ReadMarker();
  void ReadSegment(JpegMarker marker);
  void ReadFrame(SReadStream& content);
  void ReadQuantTables(SReadStream& content);
  void ReadHuffmanTables(SReadStream& content);
  void AllocatePlanes();
  JpegScanHeader ReadScanHeader();
  void AddToScan(size_t component, const JpegScanHeader& scan);
  bool IsComplete() const;

  std::span<const uint8_t> file_;
  SReadStream stream_;
  std::vector<JpegSegmentContent> segments_;
  bool progressive_ = false;
  bool has_begun_scans_ = false;
  std::optional<JpegExtension> extension_;
  JpegPicture picture_;
  std::vector<ComponentState> states_;
  int restart_interval_ = 0;
  std::array<std::optional<QuantSteps>, 4> quant_tables_;
  std::array<HuffmanDecoder, 4> dc_tables_;
  std::array<HuffmanDecoder, 4> ac_tables_;
};
