/*
 * Turns layer settings into a descriptor that holds what differs from a reference, and rebuilds
 * them by laying such a descriptor over a reference. WriteLayerSettings gathers mask, effects,
 * blend and layer-specific parts and leaves out those that come back empty. ReadLayerSettings
 * starts from a copy of the reference and lets the items it finds overwrite their settings. A
 * reader must therefore pass the reference that the writer used, or omitted items can come out
 * wrong. ReadAppearance chooses between the current and the old form of effects and blending,
 * while masks and places are read alike for both.
 */
#include "imaging/persistence/frames/layer_settings_descriptor.h"

#include <algorithm>

#include "foundation/values/descriptor.h"
#include "imaging/core/layers/blending/blend_mode_keys.h"
#include "imaging/core/layers/layer_specific_makers.h"
#include "imaging/core/styles/descriptor_values.h"
#include "imaging/core/styles/effects_descriptor.h"
#include "imaging/pixels/colors/color_space.h"

using namespace Tamarind;
using Settings = CLayerSettings;

namespace {

// These strings are what files hold. If one is changed, values stored under the former key are no
// longer found, and reading leaves the reference's setting in place.
constexpr char kEnabled[] = "_enab";
constexpr char kLinked[] = "_Lnkd";
constexpr char kOffset[] = "_Ofst";
constexpr char kHorizontal[] = "_Hrzn";
constexpr char kVertical[] = "_Vrtc";
constexpr char kEffects[] = "_Lefx";
constexpr char kBlendOptions[] = "blendOptions";  // the class, too
constexpr char kOpacity[] = "_Opct";
constexpr char kMode[] = "_Md__";
constexpr char kBlendRanges[] = "_Blnd";
constexpr char kAllowedChannels[] = "channelRestrictions";
constexpr char kFillOpacity[] = "fillOpacity";
constexpr char kKnockout[] = "knockout";
constexpr char kKnockoutBlocking[] = "knockoutBlocking";

// A key with two spellings. In picks the one to write; Find takes the long name if the descriptor
// has it and the code otherwise, so the long one wins where both are present. Callers test the
// result for void to tell that neither is there.
struct TwoSpellings {
  const char* name;
  const char* code;

  Atom In(KeySpelling spelling) const { return spelling == KeySpelling::kLong ? name : code; }
  const Value& Find(const ValueDictionary& descriptor) const {
    return descriptor.Get(descriptor.Contains(name) ? name : code);
  }
};
constexpr TwoSpellings kLayerMask{"imageMask", "_IMsk"};
constexpr TwoSpellings kVectorMask{"vectorMask", "_VMsk"};
constexpr TwoSpellings kReferencePoint{"FXRefPoint", "_FXRf"};
constexpr TwoSpellings kSpecific{"layerSpecific", "_LSpc"};
// Consulted when kSpecific finds nothing under either of its spellings. It is read but not written
// here.
constexpr char kOldSpecific[] = "_LSpec";

// The numbers are cast to and from Knockout, so they have to change together with that
// enumeration.
constexpr EnumCode kKnockouts[] = {{0, "none"}, {1, "shallow"}, {2, "deep"}};
// The same numbers under other codes, so that both forms end in the same Knockout.
constexpr EnumCode kOldKnockouts[] = {{0, "_Undr"}, {1, "_Locl"}, {2, "_Glob"}};
constexpr EnumCodeTable kKnockoutCodes{"knockout", kKnockouts};
constexpr EnumCodeTable kOldKnockoutCodes{"_BkDp", kOldKnockouts};

// A boolean setting as a key with its getter and setter. WriteFlags and ReadFlags walk the same
// tables, so one new row is both written and read.
struct Flag {
  const char* key;
  bool (Settings::*get)() const;
  void (Settings::*set)(bool);
};
constexpr Flag kLayerMaskFlags[] = {
    {kEnabled, &Settings::GetLayerMaskEnabled, &Settings::SetLayerMaskEnabled},
    {kLinked, &Settings::GetLayerMaskLinked, &Settings::SetLayerMaskLinked},
};
constexpr Flag kVectorMaskFlags[] = {
    {"_Invr", &Settings::GetVectorMaskInverted, &Settings::SetVectorMaskInverted},
    {kEnabled, &Settings::GetVectorMaskEnabled, &Settings::SetVectorMaskEnabled},
    {kLinked, &Settings::GetVectorMaskLinked, &Settings::SetVectorMaskLinked},
};
constexpr Flag kBlendFlags[] = {
    {"blendClipped", &Settings::GetBlendClipped, &Settings::SetBlendClipped},
    {"blendInterior", &Settings::GetBlendInterior, &Settings::SetBlendInterior},
    {"transparencyShapesLayer", &Settings::GetTransparencyShapesLayer, &Settings::SetTransparencyShapesLayer},
    {"layerMaskAsGlobalMask", &Settings::GetLayerMaskAsGlobalMask, &Settings::SetLayerMaskAsGlobalMask},
    {"vectorMaskAsGlobalMask", &Settings::GetVectorMaskAsGlobalMask, &Settings::SetVectorMaskAsGlobalMask},
};
// The old form has just these two flags. The other three of kBlendFlags keep the reference's value
// when it is read.
constexpr Flag kOldBlendFlags[] = {
    {"_Bclp", &Settings::GetBlendClipped, &Settings::SetBlendClipped},
    {"_BiFX", &Settings::GetBlendInterior, &Settings::SetBlendInterior},
};

// Where the effects' reference point lies unless it is stored: it moves with the layer.
EffectsPoint GetImpliedReferencePoint(const Settings& reference, GPoint origin) {
  // The cast to double comes before the subtraction, so origins far apart can't overflow 32 bits.
  return {reference.FXReferencePoint().x + (double(origin.x) - reference.Origin().x),
          reference.FXReferencePoint().y + (double(origin.y) - reference.Origin().y)};
}

// Writing

ValueDictionary WritePoint(GPoint point) { return {{kHorizontal, point.x}, {kVertical, point.y}}; }

// A number that has no name in its enumeration can't be stored.
void SetNamed(ValueDictionary& descriptor, Atom key, const Value& value) {
  // Leaving the key out makes the reader keep the reference's value.
  if (!value.IsVoid()) descriptor.Set(key, value);
}

// A part without differences leaves no key behind, which keeps the whole descriptor free of empty
// dictionaries.
void SetUnlessEmpty(ValueDictionary& descriptor, Atom key, const ValueDictionary& part) {
  if (part.GetCount() > 0) descriptor.Set(key, part);
}

// Stores the new value, not the fact of a change: where the reference has true and the settings
// false, false is written.
ValueDictionary WriteFlags(std::span<const Flag> flags, const Settings& settings, const Settings& reference) {
  ValueDictionary descriptor;
  for (const Flag& flag : flags)
    if ((settings.*flag.get)() != (reference.*flag.get)()) descriptor.Set(flag.key, (settings.*flag.get)());
  return descriptor;
}

ValueDictionary WriteLayerMask(const Settings& settings, const Settings& reference) {
  ValueDictionary mask = WriteFlags(kLayerMaskFlags, settings, reference);
  // The layer mask's place is stored as it is, so ReadLayerMask needs no base to add it to.
  if (settings.LayerMaskOffset() != reference.LayerMaskOffset())
    mask.Set(kOffset, WritePoint(settings.LayerMaskOffset()));
  return mask;
}

ValueDictionary WriteVectorMask(const Settings& settings, const Settings& reference) {
  ValueDictionary mask = WriteFlags(kVectorMaskFlags, settings, reference);
  // Unlike the layer mask's place, this one is stored as a distance. With the reference at (10, 5)
  // and the settings at (12, 5), (2, 0) is written, and ReadVectorMask adds it to the reference's
  // place again.
  const GPoint distance = settings.VectorMaskOffset() - reference.VectorMaskOffset();
  if (distance != GPoint{}) mask.Set(kOffset, WritePoint(distance));
  return mask;
}

// Settings hold the disabled channels, the descriptor the allowed ones. With three channels of
// which 1 is disabled, the names of 0 and 2 are written. An empty list means that all are
// disabled, while a missing key means no difference.
ValueList WriteAllowedChannels(ChannelBitSet disabled, const ColorSpace& space) {
  ValueList channels;
  for (int channel = 0; channel < space.GetChannelCount(); ++channel) {
    const Value name = MakeChannelValue(channel, space.GetColorCode());
    if (!disabled.Contains(uint32_t(channel)) && !name.IsVoid()) channels.Append(name);
  }
  return channels;
}

// Either pointer may be null. The reference decides on equality, and a DictLayerSpecificSettings
// never calls itself equal, so beside such a reference the settings go on to
// GetLayerSpecificDescriptor even if nothing changed.
ValueDictionary WriteSpecific(const LayerSpecificSettings* settings, const LayerSpecificSettings* reference) {
  if (settings && reference && reference->IsEqual(*settings)) return {};
  return GetLayerSpecificDescriptor(settings, reference);
}

// Compares identity, not values: it relies on default-constructed settings sharing one body.
bool IsTheDefault(const Settings& settings) { return settings.SharesBodyWith(Settings()); }

// Reading

template <class Read>
void IfPresent(const Value& item, Read read) {
  // Void stands for a missing key, and the setting then stays as it was.
  if (!item.IsVoid()) read(item);
}

// Goes through OffsetStoredPlace even without a base, so that a number from the file is brought
// into range before anything else adds to it.
GPoint ReadPlace(const Value& item, GPoint from = {}) {
  GPoint point;
  ReadDescriptorKey(item.GetDictionary(), kHorizontal, point.x);
  ReadDescriptorKey(item.GetDictionary(), kVertical, point.y);
  return OffsetStoredPlace(from, point);
}

void ReadFlags(std::span<const Flag> flags, const ValueDictionary& descriptor, Settings& settings) {
  for (const Flag& flag : flags)
    IfPresent(descriptor.Get(flag.key), [&](const Value& item) { (settings.*flag.set)(item.GetBool()); });
}

void ReadLayerMask(const ValueDictionary& mask, Settings& settings) {
  IfPresent(mask.Get(kOffset), [&](const Value& item) { settings.SetLayerMaskOffset(ReadPlace(item)); });
  ReadFlags(kLayerMaskFlags, mask, settings);
}

void ReadVectorMask(const ValueDictionary& mask, Settings& settings) {
  // At this point the settings still hold the reference's place, which is the base that
  // WriteVectorMask subtracted.
  IfPresent(mask.Get(kOffset),
            [&](const Value& item) { settings.SetVectorMaskOffset(ReadPlace(item, settings.VectorMaskOffset())); });
  ReadFlags(kVectorMaskFlags, mask, settings);
}

// Effects that are switched off keep their settings, since the next frame may show them.
void ReadEffects(const Value& item, Settings& settings) {
  if (item.IsVoid()) return;
  // Starts from fresh effects rather than from those of the reference, because the writer stores
  // the effects whole as soon as they differ.
  CLayerFX effects;
  ReadEffectsDescriptor(effects, item.GetDictionary());
  settings.SetEffects(effects);
}

void ReadOpacity(const Value& item, Settings& settings) {
  if (!item.IsVoid()) settings.SetOpacity(GetOpacityByte(item));
}

void ReadMode(const Value& item, Settings& settings) {
  if (item.IsVoid()) return;
  // A lookup that gives 0 leaves the blend mode as it was.
  if (const int32_t code = LookupEnumCode(kBlendModeCodes, item)) settings.SetBlendMode(BlendMode(code));
}

ChannelBitSet ReadDisabledChannels(const ValueList& allowed, const ColorSpace& space) {
  ChannelBitSet disabled;
  // Begins with all channels disabled and takes out those that the list names. With four channels
  // and a list of 0, 1 and 3, channel 2 stays disabled.
  for (int channel = 0; channel < space.GetChannelCount(); ++channel) disabled.Add(uint32_t(channel));
  for (const Value& channel : allowed) disabled.Remove(uint32_t(LookupChannel(channel, space.GetColorCode())));
  return disabled;
}

void ReadOldBlending(const ValueDictionary& options, Settings& settings) {
  ReadMode(options.Get(kMode), settings);
  IfPresent(options.Get("_BRng"), [&](const Value& item) {
    BlendRanges ranges;
    ranges.ReadRangesList(item.GetDictionary());
    settings.SetBlendRanges(ranges);
  });
  // Here the list gives the disabled channels themselves, by number, where the current form names
  // the allowed ones.
  IfPresent(options.Get("_RChn"), [&](const Value& item) {
    ChannelBitSet disabled;
    for (const Value& channel : item.GetList()) disabled.Add(uint32_t(channel.GetLong()));
    settings.SetDisabledChannels(disabled);
  });
  IfPresent(options.Get("_IOpc"), [&](const Value& item) { settings.SetFillOpacity(uint8_t(item.GetLong())); });
  IfPresent(options.Get("_BkDp"),
            [&](const Value& item) { settings.SetKnockout(Knockout(LookupEnumCode(kOldKnockoutCodes, item))); });
  ReadFlags(kOldBlendFlags, options, settings);
}

void ReadAppearance(const ValueDictionary& descriptor, const ColorSpace& space, FrameDataFormat format,
                    Settings& settings) {
  if (format == FrameDataFormat::kCurrent) {
    ReadEffects(descriptor.Get(kEffects), settings);
    // The settings read so far serve as the reference, because the result replaces them whole.
    // With the original reference, the effects, masks and places already read would be lost.
    IfPresent(descriptor.Get(kBlendOptions),
              [&](const Value& item) { settings = ReadBlendOptions(item.GetDictionary(), settings, space); });
  } else if (format == FrameDataFormat::kOld) {
    // In the old form the opacity lies beside the blend options, in the layer's own descriptor,
    // and so is read separately.
    ReadEffects(descriptor.Get("_LaFX"), settings);
    ReadOpacity(descriptor.Get(kOpacity), settings);
    IfPresent(descriptor.Get("_LaBl"), [&](const Value& item) { ReadOldBlending(item.GetDictionary(), settings); });
  }
}

void ReadSpecific(const ValueDictionary& descriptor, Settings& settings) {
  // A known kind is tried first, with the present settings to build on. If that gives nothing, the
  // present ones are cleared, since they belong to the reference, and the descriptor is kept as it
  // is.
  if (const auto made = MakeLayerSpecificSettings(descriptor, settings.GetLayerSpecificSettings()))
    return settings.SetLayerSpecificSettings(*made);
  settings.ClearLayerSpecificSettings();
  // A descriptor with nothing besides its class key holds no settings to keep, so they stay
  // cleared.
  if (std::any_of(descriptor.begin(), descriptor.end(), [](auto& item) { return !IsDescriptorClassKey(item.first); }))
    settings.SetLayerSpecificSettings(DictLayerSpecificSettings(descriptor));
}

}  // namespace

std::unique_ptr<LayerSpecificSettings> DictLayerSpecificSettings::Clone() const {
  return std::make_unique<DictLayerSpecificSettings>(*this);
}

// Ignores the reference and gives back the whole descriptor, replacing what the caller's held.
// This is how settings of an unknown kind get from one file into the next.
bool DictLayerSpecificSettings::GetDescriptor(ValueDictionary& descriptor, const LayerSpecificSettings*) const {
  descriptor = descriptor_;
  return true;
}

ValueDictionary WriteLayerSettings(const Settings& settings, const Settings& reference, const ColorSpace& space,
                                   KeySpelling spelling) {
  // The default stands for "nothing known yet", and differs from settings that only happen to equal it.
  if (IsTheDefault(settings) == IsTheDefault(reference) && settings == reference) return {};

  // Visibility goes in as soon as there is a difference, even if it is the same in both. So the
  // result isn't empty where the values are equal but just one side is the default, and an empty
  // one can stand for no difference.
  ValueDictionary descriptor{{kEnabled, settings.GetVisible()}};
  if (settings.Origin() != reference.Origin()) descriptor.Set(kOffset, WritePoint(settings.Origin()));
  SetUnlessEmpty(descriptor, kLayerMask.In(spelling), WriteLayerMask(settings, reference));
  SetUnlessEmpty(descriptor, kVectorMask.In(spelling), WriteVectorMask(settings, reference));
  if (settings.GetEffects().Differs(reference.GetEffects()))
    descriptor.Set(kEffects, MakeEffectsDescriptor(settings.GetEffects()));
  SetUnlessEmpty(descriptor, kBlendOptions, WriteBlendOptions(settings, reference, space));
  // The point is compared with where the reader will put it by itself. If the reference has its
  // origin at (0, 0) and its point at (50, 50), a layer at (10, 0) with its point at (60, 50)
  // stores none. Had the point stayed at (50, 50), it would be stored.
  if (settings.FXReferencePoint() != GetImpliedReferencePoint(reference, settings.Origin()))
    descriptor.Set(kReferencePoint.In(spelling), WriteEffectsPoint(settings.FXReferencePoint()));
  SetUnlessEmpty(descriptor, kSpecific.In(spelling),
                 WriteSpecific(settings.GetLayerSpecificSettings(), reference.GetLayerSpecificSettings()));
  return descriptor;
}

ValueDictionary WriteBlendOptions(const Settings& settings, const Settings& reference, const ColorSpace& space) {
  const auto differs = [&](auto get) { return (settings.*get)() != (reference.*get)(); };
  ValueDictionary options = WriteFlags(kBlendFlags, settings, reference);
  if (differs(&Settings::GetOpacity)) options.Set(kOpacity, MakeOpacityValue(settings.GetOpacity()));
  if (differs(&Settings::GetBlendMode)) SetNamed(options, kMode, MakeBlendModeValue(settings.GetBlendMode()));
  if (differs(&Settings::GetBlendRanges))
    options.Set(kBlendRanges, settings.GetBlendRanges().WriteDescriptorList(space.GetColorCode()));
  if (differs(&Settings::GetDisabledChannels))
    options.Set(kAllowedChannels, WriteAllowedChannels(settings.GetDisabledChannels(), space));
  if (differs(&Settings::GetFillOpacity)) options.Set(kFillOpacity, MakeOpacityValue(settings.GetFillOpacity()));
  if (differs(&Settings::GetKnockout))
    SetNamed(options, kKnockout, MakeEnumValue(kKnockoutCodes, int32_t(settings.GetKnockout())));
  if (differs(&Settings::GetKnockoutBlocking))
    SetNamed(options, kKnockoutBlocking, MakeEnumValue(kKnockoutCodes, int32_t(settings.GetKnockoutBlocking())));
  // The class is set last and just for options that exist. On its own it would make the descriptor
  // count as not empty, and SetUnlessEmpty would store it.
  if (options.GetCount() > 0) SetDescriptorClass(options, kBlendOptions);
  return options;
}

Settings ReadLayerSettings(const ValueDictionary& descriptor, const Settings& reference, const ColorSpace& space,
                           FrameDataFormat format) {
  Settings settings = reference;
  IfPresent(descriptor.Get(kEnabled), [&](const Value& item) { settings.SetVisible(item.GetBool()); });
  // The reference point first follows the new origin, and a stored point, read further down, then
  // replaces it. In the opposite order the implied point would overwrite the stored one.
  IfPresent(descriptor.Get(kOffset), [&](const Value& item) {
    settings.SetOrigin(ReadPlace(item));
    settings.SetFXReferencePoint(GetImpliedReferencePoint(reference, settings.Origin()));
  });
  IfPresent(kLayerMask.Find(descriptor), [&](const Value& item) { ReadLayerMask(item.GetDictionary(), settings); });
  IfPresent(kVectorMask.Find(descriptor), [&](const Value& item) { ReadVectorMask(item.GetDictionary(), settings); });
  IfPresent(kReferencePoint.Find(descriptor),
            [&](const Value& item) { settings.SetFXReferencePoint(ReadEffectsPoint(item.GetDictionary())); });
  ReadAppearance(descriptor, space, format, settings);
  const Value& specific = kSpecific.Find(descriptor);
  IfPresent(specific.IsVoid() ? descriptor.Get(kOldSpecific) : specific,
            [&](const Value& item) { ReadSpecific(item.GetDictionary(), settings); });
  return settings;
}

// Options that are missing keep the reference's values. The color space must match the one used
// for writing, since channels and blend ranges are stored by its color code.
Settings ReadBlendOptions(const ValueDictionary& options, const Settings& reference, const ColorSpace& space) {
  Settings settings = reference;
  ReadOpacity(options.Get(kOpacity), settings);
  ReadMode(options.Get(kMode), settings);
  IfPresent(options.Get(kBlendRanges), [&](const Value& item) {
    BlendRanges ranges;
    ranges.ReadDescriptorList(item.GetList(), space.GetColorCode());
    settings.SetBlendRanges(ranges);
  });
  IfPresent(options.Get(kAllowedChannels),
            [&](const Value& item) { settings.SetDisabledChannels(ReadDisabledChannels(item.GetList(), space)); });
  IfPresent(options.Get(kFillOpacity), [&](const Value& item) { settings.SetFillOpacity(GetOpacityByte(item)); });
  IfPresent(options.Get(kKnockout),
            [&](const Value& item) { settings.SetKnockout(Knockout(LookupEnumCode(kKnockoutCodes, item))); });
  IfPresent(options.Get(kKnockoutBlocking),
            [&](const Value& item) { settings.SetKnockoutBlocking(Knockout(LookupEnumCode(kKnockoutCodes, item))); });
  ReadFlags(kBlendFlags, options, settings);
  return settings;
}

// Uses the same keys as WritePoint but keeps fractions, and reading it back clamps nothing.
ValueDictionary WriteEffectsPoint(EffectsPoint point) { return {{kHorizontal, point.x}, {kVertical, point.y}}; }

EffectsPoint ReadEffectsPoint(const ValueDictionary& descriptor) {
  EffectsPoint point;
  ReadDescriptorKey(descriptor, kHorizontal, point.x);
  ReadDescriptorKey(descriptor, kVertical, point.y);
  return point;
}

// Adds in 64 bits and clamps to 268,435,456 either way. A place of 2,000,000,000 moved by
// 1,000,000,000 makes 3,000,000,000, which would overflow 32 bits, and comes back as 268,435,456.
// The difference of two results is at most 536,870,912 and fits.
GPoint OffsetStoredPlace(GPoint place, GPoint offset) {
  constexpr int64_t kFarthest = 1 << 28;
  const auto add = [&](int64_t a, int64_t b) { return int32_t(std::clamp(a + b, -kFarthest, kFarthest)); };
  return {add(place.x, offset.x), add(place.y, offset.y)};
}
