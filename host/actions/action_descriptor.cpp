#include "host/actions/action_descriptor.h"

#include <algorithm>

#include "api/descriptor_suite.h"
#include "host/actions/string_ids.h"

Alias MakeAlias(std::string_view path) {
  Bytes bytes(path.begin(), path.end());
  bytes.push_back(0);
  return {std::move(bytes)};
}

std::string GetPath(const Alias& alias) {
  return std::string(alias.bytes.begin(), std::find(alias.bytes.begin(), alias.bytes.end(), 0));
}

size_t EditorDescriptor::size() const { return items_.size(); }
const ActionItem& EditorDescriptor::operator[](size_t index) const { return items_[index]; }
std::vector<ActionItem>::const_iterator EditorDescriptor::begin() const { return items_.begin(); }
std::vector<ActionItem>::const_iterator EditorDescriptor::end() const { return items_.end(); }
bool EditorDescriptor::operator==(const EditorDescriptor&) const = default;
bool ActionItem::operator==(const ActionItem&) const = default;

const ActionValue* EditorDescriptor::Find(Key key) const {
  const auto found = std::find_if(begin(), end(), [&](const ActionItem& item) { return item.key == key; });
  return found == end() ? nullptr : &found->value;
}

void EditorDescriptor::Put(Key key, ActionValue value) {
  if (const ActionValue* old = Find(key)) {
    const_cast<ActionValue&>(*old) = std::move(value);
  } else {
    items_.push_back({key, std::move(value)});
  }
}

void EditorDescriptor::Remove(Key key) {
  std::erase_if(items_, [&](const ActionItem& item) { return item.key == key; });
}

namespace {

constexpr uint32_t kStreamVersion = 16;
constexpr int kDeepestNesting = 32;

constexpr uint32_t kInteger = VD_CODE('l', 'o', 'n', 'g');
constexpr uint32_t kBoolean = VD_CODE('b', 'o', 'o', 'l');
constexpr uint32_t kDouble = VD_CODE('d', 'o', 'u', 'b');
constexpr uint32_t kUnitNumber = VD_CODE('U', 'n', 't', 'F');
constexpr uint32_t kText = VD_CODE('T', 'E', 'X', 'T');
constexpr uint32_t kEnumerated = VD_CODE('e', 'n', 'u', 'm');
constexpr uint32_t kAlias = VD_CODE('a', 'l', 'i', 's');
constexpr uint32_t kData = VD_CODE('t', 'd', 't', 'a');
constexpr uint32_t kList = VD_CODE('V', 'l', 'L', 's');
constexpr uint32_t kObject = VD_CODE('O', 'b', 'j', 'c');

class StreamWriter {
 public:
  Bytes Write(const EditorDescriptor& descriptor) {
    out_.Put32(kStreamVersion);
    (*this)(descriptor);
    return out_.Take();
  }

  void operator()(int32_t value) { out_.Put32(uint32_t(value)); }
  void operator()(bool value) { out_.Put8(value); }
  void operator()(double value) { out_.PutDouble(value); }
  void operator()(const UnitNumber& number) {
    out_.Put32(number.unit);
    out_.PutDouble(number.value);
  }
  void operator()(const std::string& text) { out_.PutUTF16(ToUTF16(text) + u'\0'); }
  void operator()(const Enumerated& enumerated) {
    PutKey(enumerated.type);
    PutKey(enumerated.value);
  }
  void operator()(const Alias& alias) { (*this)(alias.bytes); }
  void operator()(const Bytes& bytes) {
    out_.Put32(uint32_t(bytes.size()));
    out_.PutBytes(bytes);
  }
  void operator()(const ActionList& list) {
    out_.Put32(uint32_t(list.size()));
    for (const ActionValue& value : list) PutValue(value);
  }
  void operator()(const EditorDescriptor& descriptor) {
    out_.PutUTF16(std::u16string_view(u"\0", 1));  // no name
    PutName("null");                               // no class
    out_.Put32(uint32_t(descriptor.size()));
    for (const ActionItem& item : descriptor) {
      PutKey(item.key);
      PutValue(item.value);
    }
  }

 private:
  void PutValue(const ActionValue& value) {
    // In the order of the variant.
    constexpr uint32_t kTypes[] = {kInteger,    kBoolean, kDouble, kUnitNumber, kText,
                                   kEnumerated, kAlias,   kData,   kList,       kObject};
    out_.Put32(kTypes[value.index()]);
    std::visit(*this, static_cast<const ActionValue::variant&>(value));
  }

  void PutName(std::string_view name) {
    out_.Put32(uint32_t(name.size()));
    out_.PutText(name);
  }

  void PutKey(Key key) {
    const std::string name = NameOfCode(key);
    PutName(name);
    if (name.empty()) out_.Put32(key);
  }

  BigEndianWriter out_;
};

class StreamReader {
 public:
  explicit StreamReader(std::span<const uint8_t> bytes) : in_(bytes) {}

  EditorDescriptor Read() {
    if (in_.Get32() != kStreamVersion) throw Failure("it isn't a recorded action");
    return GetDescriptor(0);
  }

 private:
  EditorDescriptor GetDescriptor(int depth) {
    if (depth > kDeepestNesting) throw Failure("the recorded action is damaged");
    in_.GetUTF16();
    GetKey();
    EditorDescriptor descriptor;
    for (uint32_t count = in_.Get32(); count > 0; --count) {
      const Key key = GetKey();
      descriptor.Put(key, GetValue(depth));
    }
    return descriptor;
  }

  ActionValue GetValue(int depth) {
    switch (in_.Get32()) {
      case kInteger:
        return int32_t(in_.Get32());
      case kBoolean:
        return in_.Get8() != 0;
      case kDouble:
        return in_.GetDouble();
      case kUnitNumber: {
        const uint32_t unit = in_.Get32();
        return UnitNumber{unit, in_.GetDouble()};
      }
      case kText: {
        const std::u16string units = in_.GetUTF16();
        return ToUTF8(std::u16string_view(units).substr(0, units.find(u'\0')));
      }
      case kEnumerated: {
        const Key type = GetKey();
        return Enumerated{type, GetKey()};
      }
      case kAlias:
        return Alias{GetData()};
      case kData:
        return GetData();
      case kList: {
        ActionList list;
        if (depth > kDeepestNesting) throw Failure("the recorded action is damaged");
        for (uint32_t count = in_.Get32(); count > 0; --count) list.push_back(GetValue(depth + 1));
        return list;
      }
      case kObject:
        return GetDescriptor(depth + 1);
      default:
        throw Failure("the recorded action holds a value of an unknown type");
    }
  }

  Bytes GetData() {
    const std::span<const uint8_t> bytes = in_.GetBytes(in_.Get32());
    return Bytes(bytes.begin(), bytes.end());
  }

  Key GetKey() {
    const uint32_t length = in_.Get32();
    return length == 0 ? in_.Get32() : CodeOfName(in_.GetText(length));
  }

  BigEndianReader in_;
};

}  // namespace

Bytes WriteDescriptor(const EditorDescriptor& descriptor) { return StreamWriter().Write(descriptor); }
EditorDescriptor ReadDescriptor(std::span<const uint8_t> bytes) { return StreamReader(bytes).Read(); }
bool IsDescriptor(std::span<const uint8_t> beginning) {
  return beginning.size() >= 4 && BigEndianReader(beginning).Get32() == kStreamVersion;
}
