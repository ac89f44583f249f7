/*
 * Gives the base its defaults: the RGB color space until a format sets another, a source that is
 * borrowed and not owned, and operations that fail an assertion unless overridden.
 */
#include "imaging/persistence/file_format.h"

#include "foundation/exceptions.h"
#include "imaging/pixels/colors/rgb_color_space.h"

CFileFormat::CFileFormat() : color_space_(Tamarind::RGBColorSpace::Instance()) {}

void CFileFormat::Open(SReadStream& source) {
  // Set before ReadHeader(), since an override reaches the stream through GetSource(), which
  // throws while the pointer is null.
  source_ = &source;
  ReadHeader();
}

SReadStream& CFileFormat::GetSource() const {
  if (!source_) NanoTrellis::ThrowNullPointerException();
  return *source_;
}

// Not pure virtual, so a format that only writes can leave it out.
void CFileFormat::ReadHeader() { NanoTrellis::ThrowAssertionFailed(); }

void CFileFormat::ReadImage(CImage&, LProgressScope&) { NanoTrellis::ThrowAssertionFailed(); }

void CFileFormat::WriteImage(const CImage&, SWriteStream&, LProgressScope&, std::string_view) {
  NanoTrellis::ThrowAssertionFailed();
}

void CFileFormat::DecodeIntoTiles(Tamarind::ImageTileArray&, LProgressScope&) { NanoTrellis::ThrowAssertionFailed(); }

void CFileFormat::WriteAnimation(const OptimizedLayerStore&, const CImage&, FrameSetID, SWriteStream&, LProgressScope&,
                                 std::string_view) {
  NanoTrellis::ThrowAssertionFailed();
}

MemBlockRef CFileFormat::GetColorProfile() const { NanoTrellis::ThrowAssertionFailed(); }

MemBlockRef CFileFormat::GetOptionB() const { NanoTrellis::ThrowAssertionFailed(); }

ImageResources CFileFormat::GetImageResources() const { NanoTrellis::ThrowAssertionFailed(); }
