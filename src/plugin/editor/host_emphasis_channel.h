#pragma once

#include <array>
#include <mutex>

#include "api/export_record.h"
#include "imaging/pixels/scaling/resample_channel.h"
#include "optimise/targets/sources/emphasis_channel.h"

class CImageDocument;

// Where the editor's document shows texts and vectors: the masks that the editor keeps of them, in the size of the
// export as it is now. Each is read once. Record and document must outlive the object.
class HostEmphasisChannel : public CMakeCBOChannelFromDocContent {
 public:
  HostEmphasisChannel(const VDExportRecord& record, const CImageDocument& document)
      : record_(record), document_(document) {}

  std::optional<Tamarind::Channel> MakeChannel(const CImage& image, bool emphasize_text,
                                               bool emphasize_vectors) const override;

 private:
  std::optional<Tamarind::Channel> ReadMask(VDCode property) const;

  struct Mask {
    bool was_read = false;
    std::optional<Tamarind::Channel> pixels;  // in the document's own size
    std::optional<Tamarind::Channel> scaled;  // as it was asked for last
    ResampleMethod scaled_by = ResampleMethod::kBicubic;
  };

  const VDExportRecord& record_;
  const CImageDocument& document_;
  mutable std::mutex mutex_;
  mutable std::array<Mask, 3> masks_;  // of vectors, texts, both
};

// Has the optimiser use the masks of a document for the length of a block.
class StHostEmphasisChannel {
 public:
  StHostEmphasisChannel(const VDExportRecord& record, const CImageDocument& document) {
    SetDocContentChannelMaker(std::make_shared<HostEmphasisChannel>(record, document));
  }
  ~StHostEmphasisChannel() { SetDocContentChannelMaker(nullptr); }
  StHostEmphasisChannel(const StHostEmphasisChannel&) = delete;
  StHostEmphasisChannel& operator=(const StHostEmphasisChannel&) = delete;
};
