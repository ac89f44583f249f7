#pragma once

#include <compare>
#include <cstdint>
#include <map>
#include <string>
#include <string_view>
#include <vector>

#include "foundation/text/four_char_code.h"
#include "framework/core/progress_scope.h"
#include "imaging/persistence/vm_buffer.h"
#include "imaging/suites/editor_signature.h"

// The editor's own numbered resources that an export or a layered file reads or writes.
enum class ResourceID : uint16_t {
  kResolution = 1005,
  kAlphaChannelNames = 1006,
  kAlphaChannelDisplay = 1007,
  kCaption = 1028,  // title, author, keywords and the like
  kCopyrightFlag = 1034,
  kURL = 1035,
  kColorProfile = 1039,
  kAlphaChannelUnicodeNames = 1045,
  kPaletteCount = 1046,
  kTransparentIndex = 1047,
  kAlphaChannelIDs = 1053,
  kVersionCompatibility = 1057,
  kEXIF = 1058,
  kSecondEXIF = 1059,
  kXMP = 1060,
  kCaptionDigest = 1061,
};

// The records that a document keeps beside its pixels: numbered ones, each with a signature, a number and a name, and
// those of plug-ins, several under one type code. Copies share everything until one of them changes.
class ImageResources {
 public:
  struct Key {
    Key(ResourceID id) : signature(kEditorSignature), id(uint16_t(id)) {}
    Key(uint16_t number, uint32_t code = kEditorSignature) : signature(code), id(number) {}

    uint32_t signature;
    uint16_t id;

    friend auto operator<=>(const Key&, const Key&) = default;
  };
  struct Resource {
    VMBuffer data;
    std::string name;
  };

  bool Has(Key key) const { return Find(key) != nullptr; }
  const Resource* Find(Key key) const;  // null when there is none; valid until the table's next change
  VMBuffer GetData(Key key) const;      // empty when there is none
  std::string GetText(Key key) const;   // the data up to its first zero byte
  // A name is cut after 255 bytes, between characters.
  void Set(Key key, const VMBuffer& data, std::string_view name = {});
  void Remove(Key key);

  // Resources of plug-ins, counted from 0 within their type.
  size_t CountPlugin(uint32_t type) const { return GetPlugins(type).size(); }
  const VMBuffer& GetPlugin(uint32_t type, size_t index) const;  // an index behind the end fails an assertion
  bool HasPlugin(uint32_t type, size_t index) const { return index < CountPlugin(type); }
  VMBuffer FindPlugin(uint32_t type, size_t index) const;  // empty when there is none
  void AppendPlugin(uint32_t type, const VMBuffer& data);
  void ReplacePlugin(uint32_t type, const VMBuffer& data);  // which then is the only one of its type
  void RemovePlugin(uint32_t type, size_t index);           // nothing happens when there is none

  // A section of a file: its length, then the resources. An empty table writes nothing, not even the length.
  void Write(SWriteStream& stream, LProgressScope& progress) const;
  // Adds what a section holds, `length` bytes behind its length field; equal keys are replaced. A damaged section
  // fails; what stands before the damage is in the table then.
  void Read(uint64_t length, SReadStream& stream, LProgressScope& progress);

 private:
  struct Body {
    std::map<Key, Resource> numbered;
    std::map<uint32_t, std::vector<VMBuffer>> plugins;  // no type without entries
  };

  const std::vector<VMBuffer>& GetPlugins(uint32_t type) const;
  static void ReadBlock(Body& body, SReadStream& stream, uint64_t section_end);

  SharedHandle<Body> body_;
};

// The data of a resolution resource: 72 pixels an inch both ways, with sizes shown in the units of the user's country.
void WriteResolutionInfo(SWriteStream& stream);
