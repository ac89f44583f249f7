// The links and cell texts of a document in resources of their own, where programs that know nothing of slices and
// image maps can find and change them.
#pragma once

#include <cstddef>
#include <cstdint>
#include <set>
#include <vector>

#include "foundation/text/four_char_code.h"
#include "foundation/text/unicode_string.h"

class CImageDocData;
class ImageResources;
class SReadStream;
class SWriteStream;

struct StringEntry {
  uint32_t kind = 0;  // of the thing that the text belongs to
  int32_t id = 0;     // of that thing
  NanoTrellis::UnicodeString text = {};

  void Write(SWriteStream& stream) const;
  void Read(SReadStream& stream);

  friend bool operator==(const StringEntry&, const StringEntry&) = default;
};

// The entries of one resource. Those of kinds that it doesn't know are carried along.
class StringContainer {
 public:
  virtual ~StringContainer() = default;

  virtual uint16_t GetResourceID() const = 0;
  virtual std::set<uint32_t> GetKinds() const = 0;
  virtual void CollectFrom(const CImageDocData& document) = 0;  // adds the texts that aren't empty
  virtual void ApplyTo(CImageDocData& document) const = 0;      // passes over entries of things that are gone

  size_t GetCount() const { return entries_.size(); }
  const std::vector<StringEntry>& GetEntries() const { return entries_; }
  const StringEntry& GetEntry(size_t index) const;  // an index behind the end fails an assertion
  size_t AddEntry(const StringEntry& entry);        // answers its index
  void RemoveOwnKinds();

  void Write(SWriteStream& stream) const;
  void Read(SReadStream& stream);                           // replaces the entries; a failure leaves them
  void ReadFromResources(const ImageResources& resources);  // likewise, unless the resource is missing or empty
  // The entries of other kinds that the document's resource has, then the document's texts as they are now.
  void UpdateFrom(const CImageDocData& document);

 private:
  std::vector<StringEntry> entries_;
};

class URLContainer final : public StringContainer {
 public:
  static constexpr uint32_t kSlice = FourCC("slic");
  static constexpr uint32_t kImageMap = FourCC("imap");
  static constexpr uint32_t kLayer = FourCC("layr");  // stands for the map that follows it

  URLContainer() = default;
  explicit URLContainer(SReadStream& stream) { Read(stream); }
  explicit URLContainer(const ImageResources& resources) { ReadFromResources(resources); }
  explicit URLContainer(const CImageDocData& document) { UpdateFrom(document); }

  uint16_t GetResourceID() const override { return 1054; }
  std::set<uint32_t> GetKinds() const override { return {kSlice, kImageMap, kLayer}; }
  void CollectFrom(const CImageDocData& document) override;
  void ApplyTo(CImageDocData& document) const override;
};

class HTMLSnippetContainer final : public StringContainer {
 public:
  static constexpr uint32_t kCellText = FourCC("noim");  // of a slice

  HTMLSnippetContainer() = default;
  explicit HTMLSnippetContainer(SReadStream& stream) { Read(stream); }
  explicit HTMLSnippetContainer(const ImageResources& resources) { ReadFromResources(resources); }
  explicit HTMLSnippetContainer(const CImageDocData& document) { UpdateFrom(document); }

  uint16_t GetResourceID() const override { return 1056; }
  std::set<uint32_t> GetKinds() const override { return {kCellText}; }
  void CollectFrom(const CImageDocData& document) override;  // always as UpdateFrom()
  void ApplyTo(CImageDocData& document) const override;
};
