#pragma once

#include <bit>
#include <string>

#include "imaging/persistence/image_resources.h"
#include "imaging/persistence/vm_buffer_port.h"

// Collects the bytes of one image resource in a stream. Finish() puts them into the table; without it, the table stays
// as it was.
class StWriteImageResourceBase {
 public:
  virtual ~StWriteImageResourceBase() { stream_.Discard(); }
  StWriteImageResourceBase(const StWriteImageResourceBase&) = delete;
  StWriteImageResourceBase& operator=(const StWriteImageResourceBase&) = delete;

  SWriteStream& GetStream() { return stream_; }
  void Finish() {
    stream_.Finish();
    Commit(table_, buffer_);
  }

 protected:
  StWriteImageResourceBase(ImageResources& table, std::endian order) : table_(table), stream_(port_, order) {}
  virtual void Commit(ImageResources& table, const VMBuffer& data) = 0;

 private:
  ImageResources& table_;
  VMBuffer buffer_;
  VMBufferPort port_{buffer_};
  SWriteStream stream_;
};

// For a numbered resource.
class StWriteImageResource : public StWriteImageResourceBase {
 public:
  StWriteImageResource(ImageResources& table, ImageResources::Key key, std::endian order = std::endian::big,
                       std::string name = {})
      : StWriteImageResourceBase(table, order), key_(key), name_(std::move(name)) {}

 private:
  void Commit(ImageResources& table, const VMBuffer& data) override { table.Set(key_, data, name_); }

  ImageResources::Key key_;
  std::string name_;
};

// For the only resource of a plug-in's type; those before it go.
class StWritePluginImageResource : public StWriteImageResourceBase {
 public:
  StWritePluginImageResource(ImageResources& table, uint32_t type, std::endian order = std::endian::big)
      : StWriteImageResourceBase(table, order), type_(type) {}

 private:
  void Commit(ImageResources& table, const VMBuffer& data) override { table.ReplacePlugin(type_, data); }

  uint32_t type_;
};

// In one call, for what `write` puts into the stream.
inline void SetResource(ImageResources& table, ImageResources::Key key, const auto& write) {
  StWriteImageResource resource(table, key);
  write(resource.GetStream());
  resource.Finish();
}

inline void SetPluginResource(ImageResources& table, uint32_t type, const auto& write) {
  StWritePluginImageResource resource(table, type);
  write(resource.GetStream());
  resource.Finish();
}
