#pragma once

#include "foundation/values/md5.h"

class ImageResources;

// Whoever writes IPTC beside XMP leaves the digest of the IPTC record with it. When the two differ later, the record
// was changed by a program that knows no XMP. Where there is nothing, a digest is all zeros.

MD5::Digest ComputeIPTCDigest(const ImageResources& records);
MD5::Digest ReadCaptionDigest(const ImageResources& records);
void WriteCaptionDigest(const MD5::Digest& digest, ImageResources& records);
