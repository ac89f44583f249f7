#pragma once

#include <optional>
#include <string>

#include "foundation/files/file_path.h"
#include "framework/core/periodical.h"
#include "messaging/endpoints/endpoint.h"
#include "ui/context/dialog_context.h"

// The main dialog's button that shows the optimised picture in the device emulator, which is another program. Messaging
// runs exactly as long as this object lives; where it can't be started, the button does nothing.
class DeviceEmulationLink : private LPeriodical {
 public:
  explicit DeviceEmulationLink(DialogContext& context);

 private:
  struct StMessaging {
    StMessaging();
    ~StMessaging();
    const bool is_started;
  };

  void SpendTime() override;
  void EmulateCurrentImage();
  FilePath ExportImage();
  void SendToEmulator(std::string script);

  DialogContext& context_;
  StMessaging messaging_;
  std::optional<Tanager::StEndpoint> endpoint_;
};
