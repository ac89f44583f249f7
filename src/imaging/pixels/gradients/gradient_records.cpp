/*
 * Stores gradients as bytes in three layouts: the full record, the legacy record, and files of
 * presets, which are only read. Fields carry no tags, so the order of the calls is the format, and
 * a reader must take the same fields in the same widths as its writer. The full record and the
 * preset file share the readers of stops, but turn a stored opacity into a byte differently.
 */
#include "imaging/pixels/gradients/gradient_records.h"

#include <cmath>

#include "foundation/exceptions.h"
#include "foundation/rounding.h"
#include "foundation/streams/read_stream.h"
#include "foundation/streams/write_stream.h"
#include "foundation/text/four_char_code.h"
#include "imaging/geometry/fixed_point.h"

namespace Tamarind {
namespace {

// In bytes: location and midpoint take 4 each in the full record and 8 each in the legacy one, a
// colour 10, and the type 2 or 4. That makes 20 and 30; with an opacity of 2 instead of colour and
// type it is 10.
constexpr uint32_t kColorStopSize = 20, kTransparencyStopSize = 10, kLegacyStopSize = 30;
constexpr int16_t kExpansionCount = 2, kNoiseLength = 32;  // readers only ask whether these are 0
// Four shorts, which are 8 bytes, and the 32 bytes of WriteNoise.
constexpr uint32_t kTailSize = 40;                         // from the expansion count on
constexpr int32_t kLegacyVersion = 2;
constexpr uint32_t kPresetSignature = FourCC("7QGR");
constexpr int16_t kPresetVersion = 3;
constexpr uint32_t kUnusedPresetBytes = 6;

// Records number the models of noise in their own way.
constexpr int16_t kStoredRGB = 3, kStoredHSB = 4, kStoredLab = 6;

int16_t ModelToStored(ColorCode model) {
  return model == ColorCode::kHSB ? kStoredHSB : model == ColorCode::kLab ? kStoredLab : kStoredRGB;
}

// A number that isn't known reads as RGB instead of failing.
ColorCode ModelFromStored(int16_t stored) {
  return stored == kStoredHSB ? ColorCode::kHSB : stored == kStoredLab ? ColorCode::kLab : ColorCode::kRGB;
}

void RequireVersion(bool known) {
  if (known) return;
  NanoTrellis::ThrowOperationFailedText(
      "$$$/Err/Coppice/BadGradientVersion=The gradient is in a format this version of Coppice does not understand.");
}

void WritePaint(SWriteStream& stream, const GradientColorStop& stop) {
  stop.color.Write(stream);
  stream.WriteShort(int16_t(stop.type));
}

void WritePaint(SWriteStream& stream, const GradientTransparencyStop& stop) { stream.WriteShort(stop.opacity); }

void WriteStops(SWriteStream& stream, const auto& stops) {
  // The count is a signed short, and ReadStops takes a negative one as no stops, so a longer list
  // is refused.
  NanoTrellis::Require(stops.size() <= INT16_MAX);
  stream.WriteShort(int16_t(stops.size()));
  for (const auto& stop : stops) {
    stream.WriteLong(DoubleToLong(stop.location * kRampEnd + 0.5));
    stream.WriteLong(DoubleToLong(stop.midpoint * 100 + 0.5));
    WritePaint(stream, stop);
  }
}

void WriteNoise(SWriteStream& stream, const GradientNoise& noise) {
  stream.WriteLong(noise.random_seed);
  stream.WriteShort(noise.show_transparency);
  stream.WriteShort(noise.vector_colors);
  stream.WriteLong(noise.roughness);
  stream.WriteShort(ModelToStored(noise.color_model));
  // 32768 doesn't fit a signed short and becomes -32768, but the bits are the same and ReadUShort
  // gets 32768 back.
  for (uint16_t limit : noise.minimum) stream.WriteShort(int16_t(limit));
  for (uint16_t limit : noise.maximum) stream.WriteShort(int16_t(limit));
  // Fills the noise up to its 32 bytes; ReadNoise skips it.
  stream.WriteShort(0);
}

template <class Stop>
std::vector<Stop> ReadStops(SReadStream& stream, const auto& read_paint) {
  std::vector<Stop> stops;
  for (int count = stream.ReadShort(); count > 0; --count) {
    Stop& stop = stops.emplace_back();
    stop.location = stream.ReadLong() / double(kRampEnd);
    stop.midpoint = stream.ReadLong() / 100.0;
    read_paint(stop);
  }
  return stops;
}

Gradient::ColorStops ReadColorStops(SReadStream& stream) {
  return ReadStops<GradientColorStop>(stream, [&](GradientColorStop& stop) {
    stop.color.Read(stream);
    stop.type = GradientStopType(stream.ReadShort());
  });
}

// The caller chooses how a short becomes an opacity: ReadRecord keeps the low byte, so 300 gives
// 44, while ReadGradientFile limits it, so 300 gives 255.
Gradient::TransparencyStops ReadTransparencyStops(SReadStream& stream, uint8_t (*to_opacity)(int64_t)) {
  return ReadStops<GradientTransparencyStop>(stream,
                                             [&](auto& stop) { stop.opacity = to_opacity(stream.ReadShort()); });
}

GradientNoise ReadNoise(SReadStream& stream) {
  GradientNoise noise;
  noise.random_seed = stream.ReadLong();
  noise.show_transparency = stream.ReadShort() != 0;
  noise.vector_colors = stream.ReadShort() != 0;
  noise.roughness = stream.ReadLong();
  noise.color_model = ModelFromStored(stream.ReadShort());
  for (uint16_t& limit : noise.minimum) limit = stream.ReadUShort();
  for (uint16_t& limit : noise.maximum) limit = stream.ReadUShort();
  stream.Skip(2);
  return noise;
}

// Stops couldn't be sorted by anything else.
double ReadFinite(SReadStream& stream) {
  const double number = stream.ReadDouble();
  return std::isfinite(number) ? number : 0;
}

}  // namespace

uint64_t GetRecordLength(const Gradient& gradient) {
  const std::u16string_view name = gradient.GetName().UTF16();
  // The name has a 4-byte count and a closing NUL, unless it ends in one already. Named "Ab", with
  // two stops of each kind, a gradient takes 10 + 2 + 40 + 2 + 20 + 40 = 114 bytes. This sum must
  // keep in step with WriteRecord.
  const uint64_t name_size = 4 + 2 * (name.size() + !name.ends_with(u'\0'));
  return name_size + 2 + kColorStopSize * gradient.GetColorStops().size() + 2 +
         kTransparencyStopSize * gradient.GetTransparencyStops().size() + kTailSize;
}

void WriteRecord(SWriteStream& stream, const Gradient& gradient) {
  stream.WriteUnicodeStringWithNul(gradient.GetName());
  WriteStops(stream, gradient.GetColorStops());
  WriteStops(stream, gradient.GetTransparencyStops());
  stream.WriteShort(kExpansionCount);
  stream.WriteShort(gradient.GetSmoothness());
  stream.WriteShort(kNoiseLength);
  stream.WriteShort(int16_t(gradient.GetForm()));
  WriteNoise(stream, gradient.GetNoise());
}

void ReadRecord(SReadStream& stream, Gradient& gradient) {
  // The record may end before it gives a form, so a gradient that was of noise is reset first.
  // Fields are set as they are read: a stream that fails half way leaves the gradient partly
  // changed.
  gradient.SetForm(GradientForm::kCustomStops);
  gradient.SetName(stream.ReadUnicodeString());
  gradient.SetColorStops(ReadColorStops(stream));
  if (gradient.GetColorStops().empty()) gradient.SetColorStops({{0, 0.5, Color()}, {1, 0.5, Color(255, 255, 255)}});
  gradient.SetTransparencyStops(ReadTransparencyStops(stream, [](int64_t stored) { return uint8_t(stored); }));
  if (gradient.GetTransparencyStops().empty()) gradient.SetTransparencyStops({{.location = 0}, {.location = 1}});

  const bool has_smoothness = stream.ReadShort() != 0;
  // The short is there whether or not it counts, so it is read in both cases to keep the stream in
  // step.
  const int16_t smoothness = stream.ReadShort();
  gradient.SetSmoothness(has_smoothness ? smoothness : Gradient::kSmoothest);
  // 0 means that the record stops here; the gradient's noise settings then stay as they were.
  if (stream.ReadShort() == 0) return;
  gradient.SetForm(stream.ReadShort() == 1 ? GradientForm::kColorNoise : GradientForm::kCustomStops);
  gradient.SetNoise(ReadNoise(stream));
}

void WriteLegacyRecord(SWriteStream& stream, const Gradient& gradient) {
  stream.WriteLong(kLegacyVersion);
  stream.WriteCount(gradient.GetColorStops().size());
  for (const GradientColorStop& stop : gradient.GetColorStops()) {
    stream.WriteDouble(stop.location);
    stream.WriteDouble(stop.midpoint);
    stop.color.Write(stream);
    stream.WriteLong(int32_t(stop.type));
  }
  // The length of further data, of which there is none; the reader skips as many bytes as this
  // says.
  stream.WriteLong(0);
}

void ReadLegacyRecord(SReadStream& stream, Gradient& gradient) {
  RequireVersion(stream.ReadLong() == kLegacyVersion);
  // The stops are gathered in a list of their own first, so a stream that fails leaves the
  // gradient as it was.
  Gradient::ColorStops stops(stream.ReadCount(kLegacyStopSize));
  for (GradientColorStop& stop : stops) {
    stop.location = ReadFinite(stream);
    stop.midpoint = ReadFinite(stream);
    stop.color.Read(stream);
    stop.type = GradientStopType(stream.ReadLong());
  }
  stream.Skip(stream.ReadULong());
  gradient.SetForm(GradientForm::kCustomStops);
  gradient.SetName({});
  gradient.SetColorStops(std::move(stops));
}

void ReadGradientFile(SReadStream& stream, std::vector<NamedGradient>& presets) {
  const uint32_t signature = stream.ReadOSType();
  const int16_t version = stream.ReadShort();
  RequireVersion(signature == kPresetSignature && version == kPresetVersion);
  for (int count = stream.ReadShort(); count > 0; --count) {
    // Each preset starts from a new gradient, as nothing here reads a form, smoothness or noise.
    NamedGradient preset{stream.ReadCountedString(), {}};
    preset.gradient.SetColorStops(ReadColorStops(stream));
    preset.gradient.SetTransparencyStops(ReadTransparencyStops(stream, Saturate<uint8_t>));
    stream.Skip(kUnusedPresetBytes);
    presets.push_back(std::move(preset));
  }
}

}  // namespace Tamarind
