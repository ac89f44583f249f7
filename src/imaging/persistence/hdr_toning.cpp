/*
 * Reads, writes and applies the toning settings of a layered file. The reader accepts three
 * versions of the record, fills a copy of the settings and hands it over at the end, while the
 * writer knows the newest version alone. GetHDRToningRecordLength() has to be changed together
 * with the writer, since it adds up the same fields. The toning functions choose between three
 * ways: leaving the samples as they are, compressing them, or applying exposure and gamma.
 */
#include "imaging/persistence/hdr_toning.h"

#include <cmath>
#include <span>
#include <tuple>

#include "foundation/streams/read_stream.h"
#include "foundation/streams/write_stream.h"
#include "foundation/text/four_char_code.h"
#include "imaging/suites/memory/memory_suite.h"
#include "imaging/suites/support_error.h"

using namespace FilterSuite;

namespace {

constexpr uint32_t kToningSignature = FourCC("hdrt");
constexpr int32_t kToningVersion = 3;
constexpr int32_t kCurveVersion = 2;
constexpr int16_t kPointsVersion = 2;
constexpr uint32_t kLastMethod = 3;

void RequireCompatible(bool is_compatible) {
  if (!is_compatible) ThrowVDSupportError(SupportError::kFileNotCompatible);
}

int32_t ReadVersion(SReadStream& stream, int32_t newest) {
  const int32_t version = stream.ReadLong();
  // Versions count from 1, so zero and negative numbers fail like those newer than `newest`.
  RequireCompatible(version >= 1 && version <= newest);
  return version;
}

void ReadCurveBlock(SReadStream& stream, HDRToningSettings& settings) {
  const int32_t version = ReadVersion(stream, kCurveVersion);
  settings.curve_name = stream.ReadUnicodeString();
  ContourCurve& curve = settings.curve;
  if (version == kCurveVersion) {
    RequireCompatible(stream.ReadShort() == kPointsVersion && curve.TryRead(stream));
    // The flags stand together behind all points, as the writer puts them, so `count` has to be
    // read before them. A curve of version 1 has no such flags.
    for (ContourCurve::Point& point : std::span(curve.points).first(size_t(curve.count)))
      point.smooth = stream.ReadBoolean();
  } else {
    curve.Read(stream);
  }
  // Stands for the eight zero bytes at the end of the writer's curve block. Without this step the
  // radius would be read from them.
  stream.Skip(8);
}

// Limits a value in the precision of the record. What is no number becomes `low`.
void Limit(double& value, double low, double high) { value = std::fmin(std::fmax(double{float(value)}, low), high); }

void Copy(KernelArea<float> area, int32_t floats_per_pixel) {
  // In place there is nothing to copy.
  if (area.source.base == area.destination.base) return;
  MemorySuite::CopyRect(area.source.base, area.destination.base, area.rows, area.columns * floats_per_pixel,
                        area.source.row_bytes, area.destination.row_bytes);
}

bool Compresses(const HDRToningSettings& settings) { return settings.method != HDRToningSettings::kExposureAndGamma; }
// One stop doubles the light: an exposure of 2 gives a factor of 4, and -1 gives 0.5.
float GetScale(const HDRToningSettings& settings) { return float(std::exp2(settings.exposure)); }

}  // namespace

void HDRToningSettings::SetNeutral() {
  method = kExposureAndGamma;
  exposure = 0;
  gamma = 1;
}

HDRToningSettings HDRToningSettings::CopyWithExposure(double more) const {
  HDRToningSettings copy = *this;
  // With 0 the method stays, so a compressing copy still compresses. Otherwise the kept gamma
  // takes effect too, which compressing doesn't use.
  if (more != 0) copy.method = kExposureAndGamma;
  copy.exposure += more;
  return copy;
}

bool operator==(const HDRToningSettings& a, const HDRToningSettings& b) {
  const auto fields = [](const HDRToningSettings& s) {
    return std::tie(s.method, s.exposure, s.gamma, s.radius, s.threshold, s.curve);
  };
  return fields(a) == fields(b);
}

uint64_t GetHDRToningRecordLength(const HDRToningSettings& settings) {
  // The writer's own fixed fields take 42 bytes: 12 up to the threshold, 14 around the curve and
  // 16 behind it. The other 6 are for what the name and the curve store besides characters and
  // points. A point takes 5 bytes, one of them its flag. With 3 points and a name of length 4 the
  // record has 48 + 15 + 8 = 71 bytes.
  return 48 + 5 * uint64_t(settings.curve.count) + 2 * settings.curve_name.GetLength();
}

void WriteHDRToning(const HDRToningSettings& settings, SWriteStream& stream) {
  stream.WriteLong(int32_t(kToningSignature));
  stream.WriteLong(kToningVersion);
  stream.WriteFloat(float(settings.threshold));

  stream.WriteLong(kCurveVersion);
  stream.WriteUnicodeString(settings.curve_name);
  stream.WriteShort(kPointsVersion);
  settings.curve.Write(stream);
  for (const ContourCurve::Point& point : std::span(settings.curve.points).first(size_t(settings.curve.count)))
    stream.WriteBoolean(point.smooth);
  stream.WriteZeros(8);

  stream.WriteFloat(float(settings.radius));
  stream.WriteLong(int32_t(settings.method));
  stream.WriteFloat(float(settings.exposure));
  stream.WriteFloat(float(settings.gamma));
}

void ReadHDRToning(SReadStream& stream, HDRToningSettings& settings) {
  RequireCompatible(stream.ReadULong() == kToningSignature);
  const int32_t version = ReadVersion(stream, kToningVersion);
  HDRToningSettings read = settings;
  // Newer versions put their additions in front: version 1 begins with the method, version 2 with
  // the radius, version 3 with the threshold and the curve.
  if (version >= 3) {
    read.threshold = stream.ReadFloat();
    ReadCurveBlock(stream, read);
  }
  if (version >= 2) read.radius = stream.ReadFloat();
  read.method = stream.ReadULong();
  read.exposure = stream.ReadFloat();
  read.gamma = stream.ReadFloat();
  RequireCompatible(read.method <= kLastMethod);
  // An exposure of 25 becomes 20. The limits also hold for a radius or threshold that an old
  // record lacks and that came from the caller's settings.
  Limit(read.exposure, -20, 20);
  Limit(read.gamma, 0.1, 9.99);
  Limit(read.radius, 1, 250);
  Limit(read.threshold, 0.1, 4);
  settings = read;
}

void ToneHDRPlane(KernelArea<float> area, const HDRToningSettings& settings) {
  // Even without a change the destination needs the samples, unless it is the source.
  if (settings.IsIdentity()) return Copy(area, 1);
  Compresses(settings) ? CompressKernel(area) : PowerKernel(area, GetScale(settings), float(settings.gamma));
}

void ToneHDRPixels(KernelArea<float> area, const HDRToningSettings& settings, const LuminanceWeights& weights) {
  if (settings.IsIdentity()) return Copy(area, 4);
  Compresses(settings) ? CompressColourKernel(area, weights)
                       : PowerColourKernel(area, weights, GetScale(settings), float(settings.gamma));
}

void ToneHDRPixelsInPlace(const ColourPlanes& planes, int32_t rows, int32_t columns, const HDRToningSettings& settings,
                          const LuminanceWeights& weights) {
  if (settings.IsIdentity()) return;
  Compresses(settings) ? CompressColourPlanes(planes, rows, columns, weights)
                       : PowerColourPlanes(planes, rows, columns, weights, GetScale(settings), float(settings.gamma));
}
