#include "document/host_services.h"

#include "platform/standard_folders.h"

namespace {
HostServices* current_services = nullptr;
}

HostServices::HostServices() { current_services = this; }

HostServices::~HostServices() {
  if (current_services == this) current_services = nullptr;
}

HostServices* HostServices::GetInstance() { return current_services; }

DirectoryPath HostServices::GetHostFolder() const { return MakeDirectoryPath(platform::GetProgramFolder()); }

bool HostServices::IsFileFormatSupported(FileFormat format) const {
  switch (format) {
    case FileFormat::kGIF:
    case FileFormat::kJPEG:
    case FileFormat::kPNG8:
    case FileFormat::kPNG24:
    case FileFormat::kWBMP:
      return true;
    default:
      return false;
  }
}
