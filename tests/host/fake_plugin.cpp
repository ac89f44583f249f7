#include "tests/host/fake_plugin.h"

#include <cstdlib>
#include <fstream>
#include <sstream>
#include <stdexcept>
#include <vector>

#include "api/export_terms.h"
#include "host/utf16.h"

std::function<int16_t(VDExportRecord&)> fake_start;

void CallFakePlugin(int16_t selector, void* record, intptr_t*, int16_t* result) {
  *result = selector == kVDSelectorStart ? fake_start(*static_cast<VDExportRecord*>(record)) : int16_t(kVDResultDone);
}

namespace {

Bytes CopyBytes(const VDHandleProcs& handles, VDHandle handle) {
  const auto* data = static_cast<const uint8_t*>(handles.Lock(handle));
  Bytes bytes(data, data + handles.GetSize(handle));
  handles.Unlock(handle);
  return bytes;
}

}  // namespace

EditorDescriptor GetRecording(const VDExportRecord& record) {
  return ReadDescriptor(CopyBytes(*record.handles, record.descriptor_parameters->descriptor));
}

std::filesystem::path GetDestination(const VDExportRecord& record) {
  return GetPath(std::get<Alias>(*GetRecording(record).Find(kVDKeyDestination)));
}

std::string GetDocumentName(const VDExportRecord& record) {
  VDHandle handle = nullptr;
  record.properties->Get(kVDSignature, kVDPropertyDocumentName, 0, nullptr, &handle);
  const Bytes bytes = CopyBytes(*record.handles, handle);
  record.handles->Dispose(handle);
  return ToUTF8(std::u16string(reinterpret_cast<const char16_t*>(bytes.data())));
}

namespace {

int16_t WriteRedSamples(VDExportRecord& record, bool keep) {
  const VDRect all = {0, 0, record.image_height, record.image_width};
  const VDScaling scaling = {all, all};
  std::vector<char> samples(size_t(record.image_width) * size_t(record.image_height));
  const VDPixelMemory memory = {samples.data(), record.image_width * 8, 8, 0, 8};
  VDRect written;
  record.channels->ReadPixels(record.document->composite->port, &scaling, &all, &memory, &written);
  std::filesystem::path path = GetDestination(record);
  if (std::filesystem::is_directory(path))
    path /= std::filesystem::path(GetDocumentName(record)).filename().replace_extension("gif");
  const char* text = "";
  if (record.save->Begin(path.parent_path().c_str(), &text) != kVDNoError) return kVDResultFailed;
  std::ofstream(text / path.filename()).write(samples.data(), std::streamsize(samples.size()));
  if (record.save->Finish(keep, &text) != kVDNoError) return kVDResultFailed;
  record.progress(1, 1);

  VDHandle recording = record.handles->New(record.handles->GetSize(record.descriptor_parameters->descriptor));
  const Bytes bytes = CopyBytes(*record.handles, record.descriptor_parameters->descriptor);
  std::copy(bytes.begin(), bytes.end(), static_cast<uint8_t*>(record.handles->Lock(recording)));
  record.handles->Unlock(recording);
  record.descriptor_parameters->descriptor = recording;
  return kVDResultDone;
}

}  // namespace

int16_t SaveRedSamples(VDExportRecord& record) { return WriteRedSamples(record, true); }
int16_t DropRedSamples(VDExportRecord& record) { return WriteRedSamples(record, false); }

TestFolder::TestFolder() {
  std::string name = std::filesystem::temp_directory_path() / "trimwell-test-XXXXXX";
  path_ = mkdtemp(name.data());
  configuration_.emplace("XDG_CONFIG_HOME", name + "-settings");
}

TestFolder::~TestFolder() {
  for (const char* end : {"", "-settings"}) std::filesystem::remove_all(path_.string() + end);
}

std::string TestFolder::MakePicture(const std::string& name, const std::string& arguments) const {
  const std::string path = path_ / name;
  const std::string command = "convert " + arguments + " " + path;
  if (std::system(command.c_str()) != 0) throw std::runtime_error(command);
  return path;
}

std::string TestFolder::MakeText(const std::string& name, const std::string& text) const {
  std::ofstream(path_ / name) << text;
  return path_ / name;
}

std::string ReadText(const std::filesystem::path& path) {
  std::ostringstream text;
  text << std::ifstream(path).rdbuf();
  return text.str();
}
