/*
 * Turns a gradient into a descriptor and back. Writing follows the form: a noise gradient gives
 * its settings, the other kind its stops. Reading looks for both kinds of data whatever the form,
 * and fills a new gradient with what it finds. Both kinds of stop share the code for their place,
 * while overloads of Describe and ReadPaint add the colour or the opacity.
 */
#include "imaging/pixels/gradients/gradient_descriptor.h"

#include <algorithm>

#include "foundation/rounding.h"
#include "foundation/tick_clock.h"
#include "foundation/values/descriptor.h"
#include "imaging/geometry/fixed_point.h"

namespace Tamarind {
namespace {

constexpr char kGradientClass[] = "_Grdn";
constexpr char kNameKey[] = "_Nm__";
constexpr char kFormKey[] = "_GrdF";

constexpr char kColorStopsKey[] = "_Clrs";
constexpr char kColorStopClass[] = "_Clry";
constexpr char kTypeKey[] = "_Type";
constexpr char kColorKey[] = "_Clr_";
constexpr char kTransparencyStopsKey[] = "_Trns";
constexpr char kTransparencyStopClass[] = "_TrnS";
constexpr char kOpacityKey[] = "_Opct";
constexpr char kLocationKey[] = "_Lctn";
constexpr char kMidpointKey[] = "_Mdpn";

constexpr char kShowTransparencyKey[] = "_ShTr";
constexpr char kVectorColorsKey[] = "_VctC";
constexpr char kModelKey[] = "_ClrS";
constexpr char kSeedKey[] = "_RndS";
constexpr char kRoughnessKey[] = "_Smth";
constexpr char kMinimumKey[] = "_Mnm_";
constexpr char kMaximumKey[] = "_Mxm_";

// The numbers are the enumerators' own values, since the code casts straight between them and
// int32_t. A new enumerator needs a row here too.
constexpr EnumCode kForms[] = {{0, "_CstS"}, {1, "_ClNs"}};
constexpr EnumCode kTypes[] = {{0, "_UsrS"}, {1, "_FrgC"}, {2, "_BckC"}};
constexpr EnumCode kModels[] = {{0, "_RGBC"}, {1, "_HSBl"}, {7, "_LbCl"}};
constexpr EnumCodeTable kFormCodes{kFormKey, kForms};
constexpr EnumCodeTable kTypeCodes{kColorStopClass, kTypes};
constexpr EnumCodeTable kModelCodes{kModelKey, kModels};

// Places become whole numbers: location 0.25 is 1024 of 4096, midpoint 0.5 is 50 percent. Limiting
// them keeps to the ranges that ReadStops asks for, so a stop outside the gradient moves to its
// nearest end.
ValueDictionary DescribePlace(Atom stop_class, double location, double midpoint) {
  ValueDictionary descriptor = NewDescriptor(stop_class);
  SetDescriptorInteger(descriptor, kLocationKey, std::clamp(RoundToLong(location * kRampEnd), 0, kRampEnd));
  SetDescriptorInteger(descriptor, kMidpointKey, std::clamp(RoundToLong(midpoint * 100), 0, 100));
  return descriptor;
}

ValueDictionary Describe(const GradientColorStop& stop) {
  ValueDictionary descriptor = DescribePlace(kColorStopClass, stop.location, stop.midpoint);
  SetDescriptorEnum(descriptor, kTypeKey, kTypeCodes, int32_t(stop.type));
  SetDescriptorValue(descriptor, kColorKey, stop.color.WriteToDescriptor());
  return descriptor;
}

ValueDictionary Describe(const GradientTransparencyStop& stop) {
  ValueDictionary descriptor = DescribePlace(kTransparencyStopClass, stop.location, stop.midpoint);
  // Percent is coarser than the 256 opacities: 127 and 128 both become 50, so an opacity can come
  // back slightly changed.
  SetDescriptorInteger(descriptor, kOpacityKey, RoundToLong(stop.opacity / 2.55));
  return descriptor;
}

void WriteStops(ValueDictionary& descriptor, Atom key, const auto& stops) {
  ValueList list;
  for (const auto& stop : stops) list.Append(Describe(stop));
  // No stops means no key, which ReadStops turns back into an empty list.
  if (!stops.empty()) SetDescriptorList(descriptor, key, list);
}

void WriteLimits(ValueDictionary& descriptor, Atom key, const GradientNoise::Limits& limits) {
  ValueList list;
  for (int32_t limit : limits) list.Append(RoundToLong(limit * 100.0 / GradientNoise::kFullRange));
  SetDescriptorList(descriptor, key, list);
}

void WriteNoise(ValueDictionary& descriptor, const GradientNoise& noise) {
  SetDescriptorBoolean(descriptor, kShowTransparencyKey, noise.show_transparency);
  SetDescriptorBoolean(descriptor, kVectorColorsKey, noise.vector_colors);
  SetDescriptorEnum(descriptor, kModelKey, kModelCodes, int32_t(noise.color_model));
  SetDescriptorInteger(descriptor, kSeedKey, noise.random_seed);
  SetDescriptorInteger(descriptor, kRoughnessKey, noise.roughness);
  WriteLimits(descriptor, kMinimumKey, noise.minimum);
  WriteLimits(descriptor, kMaximumKey, noise.maximum);
}

void ReadPaint(const ValueDictionary& descriptor, GradientColorStop& stop) {
  stop.type = GradientStopType(GetDescriptorEnumCode(descriptor, kTypeKey, kTypeCodes));
  // Describe writes a colour for each stop, but that of a foreground or background stop is passed
  // over here, and the stop keeps the default colour.
  if (stop.type == GradientStopType::kUser) stop.color.ReadFromDescriptor(GetDescriptorObject(descriptor, kColorKey));
}

void ReadPaint(const ValueDictionary& descriptor, GradientTransparencyStop& stop) {
  // The percentage may have a fraction. It is limited only after scaling: 120 percent is 306,
  // which becomes 255.
  stop.opacity = Saturate<uint8_t>(DoubleToLong(GetDescriptorDouble(descriptor, kOpacityKey) / 100 * 255));
}

template <class Stop>
std::vector<Stop> ReadStops(const ValueDictionary& descriptor, Atom key) {
  std::vector<Stop> stops;
  if (!DescriptorHasKey(descriptor, key)) return stops;
  for (const Value& element : GetDescriptorList(descriptor, key)) {
    const ValueDictionary& entry = element.GetDictionary();
    Stop& stop = stops.emplace_back();
    stop.location = GetDescriptorIntegerInRange(entry, kLocationKey, 0, kRampEnd) / double(kRampEnd);
    stop.midpoint = GetDescriptorIntegerInRange(entry, kMidpointKey, 0, 100) / 100.0;
    ReadPaint(entry, stop);
  }
  return stops;
}

void ReadLimits(const ValueDictionary& descriptor, Atom key, GradientNoise::Limits& limits) {
  // Without the list the limits keep what the caller had in them, for ReadNoise the full range
  // from 0 to 32768.
  if (!DescriptorHasKey(descriptor, key)) return;
  const ValueList& list = GetDescriptorList(descriptor, key);
  // The cast drops the fraction: 33 percent is 10813.44 and gives 10813, which WriteLimits rounds
  // back to 33.
  for (size_t c = 0; c < limits.size(); ++c)
    limits[c] = uint16_t(GetListIntegerInRange(list, c, 0, 100) * (GradientNoise::kFullRange / 100.0));
}

GradientNoise ReadNoise(const ValueDictionary& descriptor) {
  // The settings to start from, before any key is read. The seed comes from the clock, and vector
  // colours are off here although GradientNoise itself starts with them on.
  GradientNoise noise{.random_seed = int32_t(GetTicks()), .vector_colors = false};
  ReadDescriptorKey(descriptor, kShowTransparencyKey, noise.show_transparency);
  ReadDescriptorKey(descriptor, kVectorColorsKey, noise.vector_colors);
  if (DescriptorHasKey(descriptor, kModelKey))
    noise.color_model = ColorCode(GetDescriptorEnumCode(descriptor, kModelKey, kModelCodes));
  ReadDescriptorKey(descriptor, kSeedKey, noise.random_seed);
  ReadDescriptorKey(descriptor, kRoughnessKey, noise.roughness);
  // Roughness is read without a range, so it is limited here to 0 to 4096.
  noise.roughness = std::clamp(noise.roughness, 0, GradientNoise::kRoughest);
  ReadLimits(descriptor, kMinimumKey, noise.minimum);
  ReadLimits(descriptor, kMaximumKey, noise.maximum);
  return noise;
}

}  // namespace

Value MakeGradientDescriptor(const Gradient& gradient) {
  ValueDictionary descriptor = NewDescriptor(kGradientClass);
  SetDescriptorString(descriptor, kNameKey, gradient.GetName());
  SetDescriptorEnum(descriptor, kFormKey, kFormCodes, int32_t(gradient.GetForm()));
  if (gradient.IsNoise()) {
    WriteNoise(descriptor, gradient.GetNoise());
  } else {
    WriteStops(descriptor, kColorStopsKey, gradient.GetColorStops());
    WriteStops(descriptor, kTransparencyStopsKey, gradient.GetTransparencyStops());
  }
  return descriptor;
}

// A name or form is set only if its key is there. Stops and noise are set in any case: without
// their keys the gradient gets empty lists, and noise settings with a seed from the clock.
Gradient ReadGradientDescriptor(const Value& value) {
  const ValueDictionary& descriptor = value.GetDictionary();
  Gradient gradient;
  if (DescriptorHasKey(descriptor, kNameKey)) gradient.SetName(GetDescriptorString(descriptor, kNameKey));
  if (DescriptorHasKey(descriptor, kFormKey))
    gradient.SetForm(GradientForm(GetDescriptorEnumCode(descriptor, kFormKey, kFormCodes)));
  // The list may come in any order, as the gradient keeps its stops sorted by location.
  gradient.SetColorStops(ReadStops<GradientColorStop>(descriptor, kColorStopsKey));
  gradient.SetTransparencyStops(ReadStops<GradientTransparencyStop>(descriptor, kTransparencyStopsKey));
  gradient.SetNoise(ReadNoise(descriptor));
  return gradient;
}

}  // namespace Tamarind
