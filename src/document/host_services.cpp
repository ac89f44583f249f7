#include "document/host_services.h"

#include <new>

#include "document/image_document.h"
#include "formats/format_helper.h"
#include "foundation/text/string_key.h"
#include "platform/standard_folders.h"

namespace {
HostServices* current_services = nullptr;
HostServices::SliceOptionsHook slice_options_hook = nullptr;
}  // namespace

HostServices::HostServices() { current_services = this; }

HostServices::~HostServices() {
  if (current_services == this) current_services = nullptr;
}

HostServices* HostServices::GetInstance() { return current_services; }

FilePath HostServices::GetHostExecutablePath() const { return ::GetHostExecutablePath(); }

DirectoryPath HostServices::GetHostFolder() const {
  const FilePath program = GetHostExecutablePath();
  return program.IsEmpty() ? DirectoryPath() : program.GetParentDirectory();
}

void* HostServices::AllocateMemory(size_t bytes) const { return ::operator new(bytes); }
void HostServices::FreeMemory(void* memory) const { ::operator delete(memory); }

void HostServices::SetSliceOptionsHook(SliceOptionsHook hook) { slice_options_hook = hook; }

void HostServices::EditSliceOptions(CImageDocument& document) const {
  if (slice_options_hook && !document.GetSelectedSlices().empty()) slice_options_hook(document);
}

bool HostServices::IsFileFormatSupported(FileFormat format) const { return IsBuiltInFormat(format); }

FilePath GetHostExecutablePath() { return MakeAbsoluteFilePath(platform::GetProgramPath()); }

NanoTrellis::UnicodeString GetHostMajorVersionText() {
  return NanoTrellis::LocalizeStringKey("$$$/Trimwell/MajorVersionVD=10.0");
}
