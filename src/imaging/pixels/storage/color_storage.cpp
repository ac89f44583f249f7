#include <algorithm>
#include <span>

#include "foundation/rounding.h"
#include "foundation/streams/read_stream.h"
#include "foundation/streams/write_stream.h"
#include "foundation/values/descriptor.h"
#include "imaging/pixels/colors/color.h"
#include "imaging/pixels/colors/color_space.h"

namespace Tamarind {
namespace {

// The code of CMYK colours whose inks lie beyond 0 to 100 %, and are stored as they are.
constexpr int16_t kPlainCMYK = 9;

uint16_t StoredInk(uint32_t ink) { return uint16_t((65535 * 10000 + 5000 - ink * 65535) / 10000); }
uint16_t InkFromStored(uint32_t stored) { return uint16_t(10000 - (stored * 10000 + 32768) / 65535); }

void WriteRecord(SWriteStream& stream, const ColorRecord& record) {
  stream.WriteShort(int16_t(record.code));
  for (const uint16_t component : record.components) stream.WriteShort(int16_t(component));
}

// How one component of a model stands in a descriptor.
struct ComponentForm {
  const char* key;
  double unit;  // what the value 1 is worth
  int32_t minimum;
  int32_t maximum;
};

struct ModelForm {
  ColorCode code;
  const char* class_key;
  std::span<const ComponentForm> components;
};

constexpr double kHueUnit = 65536 / 360.0;
constexpr ComponentForm kRGB[] = {{"_Rd__", 257, 0, 65535}, {"_Grn_", 257, 0, 65535}, {"_Bl__", 257, 0, 65535}};
constexpr ComponentForm kHSB[] = {
    {"_H___", kHueUnit, 0, 65535}, {"_Strt", 655.35, 0, 65535}, {"_Brgh", 655.35, 0, 65535}};
constexpr ComponentForm kCMYK[] = {{"_Cyn_", 100, -9900, 19900},
                                   {"_Mgnt", 100, -9900, 19900},
                                   {"_Ylw_", 100, -9900, 19900},
                                   {"_Blck", 100, -9900, 19900}};
constexpr ComponentForm kLab[] = {
    {"_Lmnc", 100, 0, 10000}, {"_A___", 100, -12800, 12700}, {"_B___", 100, -12800, 12700}};
constexpr ComponentForm kGray[] = {{"_Gry_", 100, -9900, 19900}};
constexpr ModelForm kModels[] = {{ColorCode::kRGB, "_RGBC", kRGB},
                                 {ColorCode::kHSB, "_HSBC", kHSB},
                                 {ColorCode::kCMYK, "_CMYC", kCMYK},
                                 {ColorCode::kLab, "_LbCl", kLab},
                                 {ColorCode::kGray, "_Grsc", kGray}};

}  // namespace

void Color::Write(SWriteStream& stream) const {
  ColorRecord stored = record_;
  if (stored.code == ColorCode::kCMYK) {
    if (std::ranges::any_of(stored.components, [](uint16_t ink) { return ink > 10000; })) {
      stored.code = ColorCode(kPlainCMYK);
    } else {
      for (uint16_t& ink : stored.components) ink = StoredInk(ink);
    }
  }
  WriteRecord(stream, stored);
}

void Color::WriteUnconverted(SWriteStream& stream) const { WriteRecord(stream, record_); }

void Color::WriteInColorSpace(SWriteStream& stream, const ColorSpace& space) const {
  ConvertTo(space.GetColorCode()).Write(stream);
}

void Color::ReadConvertedForm(SReadStream& stream) { Color().Read(stream); }

void Color::Read(SReadStream& stream) {
  const int16_t code = stream.ReadShort();
  ColorRecord record{code == kPlainCMYK ? ColorCode::kCMYK : ColorCode(code), {}};
  for (uint16_t& component : record.components) {
    component = stream.ReadUShort();
    if (ColorCode(code) == ColorCode::kCMYK) component = InkFromStored(component);
  }
  Set(record);
}

Value Color::WriteToDescriptor() const {
  ValueDictionary dictionary;
  for (const ModelForm& model : kModels) {
    if (model.code != record_.code) continue;
    SetDescriptorClass(dictionary, model.class_key);
    for (size_t i = 0; i < model.components.size(); ++i) {
      const ComponentForm& form = model.components[i];
      const uint16_t component = record_.components[i];
      const int32_t number = form.maximum == 65535 ? component : int16_t(component);
      dictionary.Set(form.key, number / form.unit);
    }
  }
  if (book_) {
    dictionary.Set("_Bk__", book_->book);
    dictionary.Set("_Nm__", book_->name);
  }
  return dictionary;
}

void Color::ReadFromDescriptor(const ValueDictionary& dictionary) {
  Color color = *this;
  const Atom class_key = GetDescriptorClass(dictionary);
  for (const ModelForm& model : kModels) {
    if (Atom(model.class_key) != class_key) continue;
    ColorRecord record{model.code, {}};
    for (size_t i = 0; i < model.components.size(); ++i) {
      const ComponentForm& form = model.components[i];
      const int32_t number = RoundToLong(dictionary.Get(form.key).GetDouble() * form.unit);
      record.components[i] = uint16_t(std::clamp(number, form.minimum, form.maximum));
    }
    color.Set(record);
  }
  if (dictionary.Contains("_Bk__") && dictionary.Contains("_Nm__")) {
    color.SetBookInfo({dictionary.Get("_Bk__").GetString(), dictionary.Get("_Nm__").GetString()});
  }
  *this = color;
}

}  // namespace Tamarind
