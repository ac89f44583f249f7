/*
 * Stores descriptors and lists as a version number followed by their contents, in which each value
 * begins with a four-character type. Writer and Reader mirror each other: bodies and lists call
 * the value functions, which come back to them for nested ones, so a change of layout has to be
 * made on both sides. The writer uses one layout, while the reader carries the version through all
 * levels to accept older ones. Nothing in the data tells how long a value of an unknown type is,
 * so reading stops there with an exception.
 */
#include "foundation/values/descriptor_stream.h"

#include <algorithm>
#include <string_view>
#include <vector>

#include "foundation/exceptions.h"
#include "foundation/text/four_char_code.h"
#include "foundation/values/descriptor_keys.h"
#include "foundation/values/enum_value.h"

namespace {

constexpr int32_t kVersion = 16;
constexpr int32_t kFirstVersionWithClass = 14;  // older bodies begin with their items
constexpr int32_t kFirstVersionWithNames = 13;  // older references name their class by a bare code
// Nesting in the file is followed by recursion, so this bounds the use of the stack.
constexpr int kMaxDescriptorDepth = 512;
constexpr uint32_t kLeastElementSize = 5;                   // a type and a truth value
// 4 bytes of length, 1 letter, 4 bytes of type and 1 of value make 10.
constexpr uint32_t kLeastItemSize = 5 + kLeastElementSize;  // after a key of one letter

constexpr uint32_t kLong = FourCC("long");
constexpr uint32_t kBool = FourCC("bool");
constexpr uint32_t kDouble = FourCC("doub");
constexpr uint32_t kUnitDouble = FourCC("UntF");
constexpr uint32_t kText = FourCC("TEXT");
constexpr uint32_t kRawData = FourCC("tdta");
constexpr uint32_t kList = FourCC("VlLs");
constexpr uint32_t kEnum = FourCC("enum");
constexpr uint32_t kReference = FourCC("obj ");
constexpr uint32_t kEnumReference = FourCC("Enmr");
constexpr uint32_t kObject = FourCC("Objc");

struct Unit {
  uint32_t code;
  std::string_view name;
};
// Also stands in for a unit that the table below doesn't list, on writing and on reading.
constexpr Unit kNoUnit = {FourCC("#Nne"), "noneUnit"};
constexpr Unit kUnits[] = {
    {FourCC("#Pxl"), "pixelsUnit"},  {FourCC("#Ang"), "angleUnit"},   kNoUnit,
    {FourCC("#Prc"), "percentUnit"}, {FourCC("#Rsl"), "densityUnit"}, {FourCC("#Rlt"), "distanceUnit"}};

[[noreturn]] void FailFormat() {
  NanoTrellis::ThrowOperationFailedText(
      "$$$/Err/Coppice/TActionDescriptorIO/UnknownFormat=This is an unknown file format.");
}

class Writer {
 public:
  explicit Writer(SWriteStream& stream) : stream_(stream) {}

  void WriteBody(const ValueDictionary& descriptor) {
    WriteClass(descriptor);
    // The items go by the bytes of their key texts: the order of the atoms differs from run to run.
    std::vector<std::pair<std::string_view, const Value*>> items;
    for (const auto& [key, value] : descriptor) {
      // The class has been written already, and WriteValue() refuses the std::string that holds
      // it. Leaving it out here also keeps it out of the count.
      if (!IsDescriptorClassKey(key)) items.emplace_back(key.GetText(), &value);
    }
    std::ranges::sort(items, {}, &std::pair<std::string_view, const Value*>::first);
    stream_.WriteCount(items.size());
    for (const auto& [key, value] : items) {
      WriteKey(key);
      WriteValue(*value);
    }
  }

  void WriteList(const ValueList& list) {
    stream_.WriteCount(list.GetCount());
    for (const Value& value : list) WriteValue(value);
  }

 private:
  void WriteKey(std::string_view key) {
    // "_Md__" is written as a 0 and 'Md  '. Any other length goes out as a name, also short codes
    // such as "_ab".
    if (key.size() == 5 && key[0] == '_') {
      stream_.WriteLong(0);
      for (char letter : key.substr(1)) stream_.WriteByte(letter == '_' ? ' ' : uint8_t(letter));
    } else {
      // A count of 0 announces a code, so that an empty name has no form of its own.
      if (key.empty()) key = "null";
      stream_.WriteCount(key.size());
      stream_.WriteCString(key);
    }
  }

  void WriteClass(const ValueDictionary& descriptor) {
    stream_.WriteUnicodeStringWithNul({});  // its name, which nobody uses
    WriteKey(GetDescriptorClass(descriptor).GetText());
  }

  void WriteDouble(const Value& value) {
    Atom unit;
    double number = value.GetDoubleWithUnit(unit);
    if (unit) {
      // The unit's name must match the table letter for letter. A name that isn't there is written
      // as '#Nne', which keeps the number but loses the unit.
      const Unit* found = std::ranges::find(kUnits, std::string_view(unit.GetText()), &Unit::name);
      stream_.WriteLong(kUnitDouble);
      stream_.WriteLong(found == std::end(kUnits) ? kNoUnit.code : found->code);
    } else {
      stream_.WriteLong(kDouble);
    }
    stream_.WriteDouble(number);
  }

  void WriteEnum(const Value& value) {
    // A reference puts the class of the object in front; the type and the value follow in both
    // forms.
    if (IsEnumReference(value)) {
      stream_.WriteLong(kReference);
      stream_.WriteLong(1);  // one step leads to the object
      stream_.WriteLong(kEnumReference);
      WriteClass(value.GetDictionary());
    } else {
      stream_.WriteLong(kEnum);
    }
    WriteKey(GetEnumType(value).GetText());
    WriteKey(GetEnumValue(value).GetText());
  }

  void WriteValue(const Value& value) {
    switch (value.GetType()) {
      case ValueType::kLong:
        stream_.WriteLong(kLong);
        return stream_.WriteLong(value.GetLong());
      case ValueType::kBool:
        stream_.WriteLong(kBool);
        return stream_.WriteBoolean(value.GetBool());
      case ValueType::kDouble:
        return WriteDouble(value);
      case ValueType::kString:
        stream_.WriteLong(kText);
        return stream_.WriteUnicodeStringWithNul(value.GetString());
      case ValueType::kBytes:
        stream_.WriteLong(kRawData);
        stream_.WriteCount(value.GetByteArray().GetSize());
        return stream_.WriteBytes(value.GetByteArray().GetBytes());
      case ValueType::kList:
        stream_.WriteLong(kList);
        return WriteList(value.GetList());
      case ValueType::kDictionary:
        // Must come before the general case, because an enumerated value is a dictionary as well.
        if (IsEnumValue(value)) return WriteEnum(value);
        stream_.WriteLong(kObject);
        return WriteBody(value.GetDictionary());
      case ValueType::kVoid:
      case ValueType::kStdString:
        break;
    }
    // Void and std::string values have no form in the stream.
    NanoTrellis::ThrowAssertionFailed();
  }

  SWriteStream& stream_;
};

class Reader {
 public:
  Reader(SReadStream& stream, int32_t version) : stream_(stream), version_(version) {}

  ValueDictionary ReadBody() {
    ValueDictionary descriptor;
    // The class is set even when it is "null", so a descriptor that was read has this entry in any
    // case.
    SetDescriptorClass(descriptor, version_ >= kFirstVersionWithClass ? ReadClass() : Atom("null"));
    for (uint32_t left = stream_.ReadCount(kLeastItemSize); left > 0; --left) {
      // Read in a statement of its own: as arguments of one call, key and value could be read in
      // either order.
      Atom key = ReadKey();
      descriptor.Set(key, ReadValue());
    }
    return descriptor;
  }

  ValueList ReadList() {
    ValueList list;
    for (uint32_t left = stream_.ReadCount(kLeastElementSize); left > 0; --left) list.Append(ReadValue());
    return list;
  }

 private:
  Atom ReadKey() {
    uint32_t length = stream_.ReadCount();
    return length == 0 ? KeyFromFourCharCode(stream_.ReadOSType()) : MakeKeyAtom(stream_.ReadText(length));
  }

  Atom ReadClass() {
    stream_.ReadUnicodeString();
    return ReadKey();
  }

  Value ReadUnitDouble() {
    // An unknown unit becomes "noneUnit"; its number is read all the same, which keeps the stream
    // in step.
    const Unit* unit = std::ranges::find(kUnits, stream_.ReadULong(), &Unit::code);
    return Value(stream_.ReadDouble(), Atom((unit == std::end(kUnits) ? kNoUnit : *unit).name));
  }

  Value ReadReference() {
    // Only a reference of one step to an enumerated value is accepted. The second number is read
    // only if the first was 1.
    if (stream_.ReadLong() != 1 || stream_.ReadULong() != kEnumReference) FailFormat();
    Atom object_class = version_ >= kFirstVersionWithNames ? ReadClass() : KeyFromFourCharCode(stream_.ReadOSType());
    return ReadEnum(object_class);
  }

  Value ReadEnum(Atom object_class = {}) {
    Atom type = ReadKey();
    return BuildEnumValue(type, ReadKey(), object_class);
  }

  Value ReadValue() {
    // 512 values may lie inside one another, and the 513th fails. An exception leaves the depth
    // raised, which doesn't matter as the Reader is given up with it.
    if (depth_ >= kMaxDescriptorDepth) FailFormat();
    ++depth_;
    Value value = ReadPayload(stream_.ReadULong());
    --depth_;
    return value;
  }

  Value ReadPayload(uint32_t type) {
    switch (type) {
      case kLong:
        return stream_.ReadLong();
      case kBool:
        return stream_.ReadBoolean();
      case kDouble:
        return stream_.ReadDouble();
      case kUnitDouble:
        return ReadUnitDouble();
      case kText:
        return stream_.ReadUnicodeString();
      case kRawData:
        return ByteArray(stream_.ReadBlock(stream_.ReadCount()));
      case kList:
        return ReadList();
      case kEnum:
        return ReadEnum();
      case kReference:
        return ReadReference();
      case kObject:
        return ReadBody();
      default:
        FailFormat();
    }
  }

  SReadStream& stream_;
  int32_t version_;
  int depth_ = 0;
};

}  // namespace

void WriteActionDescriptor(SWriteStream& stream, const ValueDictionary& descriptor, bool with_leading_zero) {
  if (with_leading_zero) stream.WriteLong(0);
  stream.WriteLong(kVersion);
  Writer(stream).WriteBody(descriptor);
}

ValueDictionary ReadActionDescriptor(SReadStream& stream) {
  int32_t version = stream.ReadLong();
  // Takes both forms that WriteActionDescriptor() produces: a leading 0 is no version, and the
  // real one follows it.
  if (version == 0) version = stream.ReadLong();
  return Reader(stream, version).ReadBody();
}

ValueDictionary ReadDescriptorFromStream(SReadStream& stream, Atom class_key) {
  ValueDictionary descriptor = ReadActionDescriptor(stream);
  if (class_key) SetDescriptorClass(descriptor, MakeDescriptorKey(class_key));
  return descriptor;
}

void WriteListToStream(SWriteStream& stream, const ValueList& list) {
  stream.WriteLong(kVersion);
  Writer(stream).WriteList(list);
}

// Unlike a descriptor, a list has no leading 0 to skip. The version still matters for descriptors
// inside the list.
ValueList ReadListFromStream(SReadStream& stream) { return Reader(stream, stream.ReadLong()).ReadList(); }
