/*
 * Turns values into bytes and back, recursing through lists and dictionaries. A type byte stands
 * before each value and a count before the content of a list or dictionary, and the readers must
 * take these fields in the order in which the writers put them. Depth, key length and type are
 * checked while reading, so that bad data ends in an exception.
 */
#include "foundation/values/value_stream.h"

#include "foundation/exceptions.h"

using NanoTrellis::Require;

namespace {

constexpr int kMaxValueDepth = 100;
constexpr size_t kMaxKeyLength = 255;
// The smallest entry is an empty key with a void value: 4 bytes of length and 1 of type.
constexpr uint32_t kLeastEntrySize = 5;  // a key length and a type byte

[[noreturn]] void FailUnknownData() { NanoTrellis::ThrowOperationFailed(NanoTrellis::GetUnknownErrorKey()); }

Value ReadValue(SReadStream& stream, int depth);

void WriteText(SWriteStream& stream, std::string_view text) {
  stream.WriteCount(text.size());
  stream.WriteCString(text);
}

ValueList ReadList(SReadStream& stream, int depth) {
  ValueList list;
  for (uint32_t left = stream.ReadCount(); left > 0; --left) list.Append(ReadValue(stream, depth));
  return list;
}

ValueDictionary ReadDictionary(SReadStream& stream, int depth) {
  ValueDictionary dictionary;
  for (uint32_t left = stream.ReadCount(kLeastEntrySize); left > 0; --left) {
    uint32_t key_length = stream.ReadCount();
    // Checked before the text is read, so a damaged length can't ask for a huge key.
    if (key_length > kMaxKeyLength) FailUnknownData();
    Atom key(stream.ReadText(key_length));
    dictionary.Set(key, ReadValue(stream, depth));
  }
  return dictionary;
}

Value ReadValue(SReadStream& stream, int depth) {
  // Bounds the recursion. The outermost value has depth 0 and each container adds 1, so a value
  // inside 101 containers fails.
  if (depth > kMaxValueDepth) FailUnknownData();
  // Any byte converts to the enum, whose types run from 0 to 8; a 9 matches no case and reaches
  // the failure below the switch.
  switch (ValueType(stream.ReadByte())) {
    case ValueType::kVoid:
      return {};
    case ValueType::kLong:
      return stream.ReadLong();
    case ValueType::kBool:
      return stream.ReadBoolean();
    case ValueType::kDouble:
      return stream.ReadDouble();
    case ValueType::kString:
      return stream.ReadUnicodeString();
    case ValueType::kStdString:
      return stream.ReadText(stream.ReadCount());
    case ValueType::kBytes:
      return ByteArray(stream.ReadBlock(stream.ReadCount()));
    case ValueType::kList:
      return ReadList(stream, depth + 1);
    case ValueType::kDictionary:
      return ReadDictionary(stream, depth + 1);
  }
  FailUnknownData();
}

}  // namespace

void WriteValueToStream(SWriteStream& stream, const Value& value) {
  // The enumerator's number goes into the file: reordering ValueType would make stored values read
  // as other types.
  stream.WriteByte(uint8_t(value.GetType()));
  switch (value.GetType()) {
    case ValueType::kVoid:
      return;
    case ValueType::kLong:
      return stream.WriteLong(value.GetLong());
    case ValueType::kBool:
      return stream.WriteBoolean(value.GetBool());
    case ValueType::kDouble:
      return stream.WriteDouble(value.GetDouble());
    case ValueType::kString:
      return stream.WriteUnicodeString(value.GetString());
    case ValueType::kStdString:
      return WriteText(stream, value.GetStdString());
    case ValueType::kBytes:
      stream.WriteCount(value.GetByteArray().GetSize());
      return stream.WriteBytes(value.GetByteArray().GetBytes());
    case ValueType::kList:
      return WriteValueListToStream(stream, value.GetList());
    case ValueType::kDictionary:
      return WriteValueDictionaryToStream(stream, value.GetDictionary());
  }
}

Value ReadValueFromStream(SReadStream& stream) { return ReadValue(stream, 0); }

void WriteValueListToStream(SWriteStream& stream, const ValueList& list) {
  stream.WriteCount(list.GetCount());
  for (const Value& value : list) WriteValueToStream(stream, value);
}

void WriteValueDictionaryToStream(SWriteStream& stream, const ValueDictionary& dictionary) {
  stream.WriteCount(dictionary.GetCount());
  for (const auto& [key, value] : dictionary) {
    // ReadDictionary refuses longer keys, so one written here could never be read back. The count
    // and earlier entries are already in the stream when this fails.
    Require(key.GetText().size() <= kMaxKeyLength);
    WriteText(stream, key.GetText());
    WriteValueToStream(stream, value);
  }
}

// Starts at 1, as if ReadValue had met the container at 0, so that both ways in share one depth
// limit.
ValueList ReadValueListFromStream(SReadStream& stream) { return ReadList(stream, 1); }
ValueDictionary ReadValueDictionaryFromStream(SReadStream& stream) { return ReadDictionary(stream, 1); }
