#include "webdoc/output/file_name_components_io.h"

#include "foundation/values/descriptor.h"

namespace {

constexpr EnumCode kKeywords[] = {{0, "docName"},
                                  {1, "sliceName"},
                                  {2, "triggerName"},
                                  {3, "sliceType"},
                                  {4, "slice"},
                                  {5, "triggerNum"},
                                  {6, "rolloverState"},
                                  {7, "rolloverAbbrev"},
                                  {8, "123"},
                                  {9, "010203"},
                                  {10, "abc"},
                                  {11, "ABC"},
                                  {12, "mmddyy"},
                                  {13, "mmdd"},
                                  {14, "ddmmyy"},
                                  {15, "ddmm"},
                                  {16, "yyyymmdd"},
                                  {17, "yymmdd"},
                                  {18, "yyddmm"},
                                  {19, "underscore"},
                                  {20, "hyphen"},
                                  {21, "space"},
                                  {22, "ext"},
                                  {23, "EXT"},
                                  {24, "none"},
                                  {25, "userString"},
                                  {26, "mmddyyyy"},
                                  {27, "layerName"},
                                  {28, "layerNameOrSliceNo"},
                                  {29, "layer123"},
                                  {30, "layer010203"},
                                  {31, "layerabc"},
                                  {32, "layerABC"},
                                  {38, "frame123"},
                                  {39, "frame010203"},
                                  {40, "frameABC"},
                                  {41, "frameabc"}};
constexpr EnumCodeTable kComponents{"EFileNameComponent", kKeywords};
constexpr const char* kTypeKey = "FileNameComponentType";
constexpr const char* kTextKey = "FileNameComponentString";

FileNameComponent ReadComponent(const ValueDictionary& descriptor) {
  const auto type = EFileNameComponent(GetDescriptorEnumCode(descriptor, kTypeKey, kComponents));
  if (type != EFileNameComponent::kUserText) return type;
  NanoTrellis::UnicodeString text;
  ReadDescriptorKey(descriptor, kTextKey, text);
  return FileNameComponent(text);
}

}  // namespace

ValueList WriteFileNameComponentsDescriptor(const FileNameComponents& components) {
  ValueList list;
  for (const FileNameComponent& component : components) {
    ValueDictionary descriptor = NewDescriptor("FileNameComponent");
    SetDescriptorEnum(descriptor, kTypeKey, kComponents, int32_t(component.GetType()));
    if (component.GetType() == EFileNameComponent::kUserText)
      SetDescriptorString(descriptor, kTextKey, component.GetText());
    list.Append(descriptor);
  }
  return list;
}

void ReadFileNameComponentsDescriptor(FileNameComponents& components, const ValueList& list) {
  FileNameComponents read = components;
  size_t slot = 0;
  for (const Value& entry : list) {
    if (slot == read.GetCount()) break;
    if (DescriptorHasKey(entry.GetDictionary(), kTypeKey))
      read.SetComponent(slot, ReadComponent(entry.GetDictionary()));
    ++slot;
  }
  components = read;
}
