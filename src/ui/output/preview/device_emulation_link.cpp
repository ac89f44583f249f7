/*
 * Ties the emulator button to another program through messaging. The constructor starts messaging,
 * opens the endpoint, begins the regular pumping and only then attaches the button's handler. A
 * click exports the picture, turns its path into a script and sends that, launching the emulator
 * first if it isn't running.
 */
#include "ui/output/preview/device_emulation_link.h"

#include "document/host_services.h"
#include "document/image_document.h"
#include "framework/widgets/custom_item.h"
#include "messaging/endpoints/guarded_thread.h"
#include "messaging/messaging.h"
#include "messaging/process_state.h"
#include "ui/context/progress_line.h"
#include "ui/context/templates.h"
#include "ui/output/preview/device_emulation.h"
#include "ui/output/preview/preview_work.h"

namespace {

constexpr char kOwnSpecifier[] = "trimwellvd-01";
constexpr char kEmulator[] = "pocketlab-1.0";

bool IsInImageEditor() {
  const HostServices* const host = HostServices::GetInstance();
  return host && host->GetHostKind() == HostKind::kImageEditor;
}

}  // namespace

// Outside the image editor Initialize isn't even called. The result is kept so that the destructor
// calls Terminate only after a successful start.
DeviceEmulationLink::StMessaging::StMessaging() : is_started(IsInImageEditor() && Tanager::Initialize(kOwnSpecifier)) {}

DeviceEmulationLink::StMessaging::~StMessaging() {
  if (is_started) Tanager::Terminate();
}

DeviceEmulationLink::DeviceEmulationLink(DialogContext& context) : context_(context) {
  // Leaving here means no endpoint, no pumping and no handler. SendToEmulator may therefore use
  // endpoint_ without a test, as it is reached only through the handler. messaging_ is declared
  // before endpoint_, so the endpoint is destroyed while messaging still runs.
  if (!messaging_.is_started || !Tanager::GetGlobalContext()) return;
  endpoint_.emplace(kOwnSpecifier, nullptr, Tanager::Hubline::Role::kMain);
  StartRepeating();
  OnUserChange(context.Item(ItemID::kDeviceEmulator),
               [this] { RunPreviewWork(context_.GetDocument(), [this] { EmulateCurrentImage(); }); });
}

void DeviceEmulationLink::SpendTime() {
  Tanager::RunGuarded([] { Tanager::Pump(); });
}

void DeviceEmulationLink::EmulateCurrentImage() {
  if (!context_.HasImage()) return;
  CImageDocument& document = context_.GetDocument();
  if (document.HasSeveralSlices()) {
    return HostServices::GetInstance()->ShowMessage(NanoTrellis::LocalizeStringKey(
        "$$$/ImageDocument/Warning/MultipleImages=Artwork with slices cannot be emulated in Pocketlab."));
  }
  const FilePath file = ExportImage();
  if (!file.IsEmpty()) SendToEmulator(MakeEmulationScript(file, document.GetCurrentTargetSettings()));
}

FilePath DeviceEmulationLink::ExportImage() {
  // Both guards last until the export has returned, and end before anything is sent or a dialog
  // about a missing emulator appears.
  const StStopIdleWork no_idle_work(context_);
  StShownProgress progress(context_.GetDialog(), kGeneratingCaption);
  return ExportImageForEmulation(context_.GetDocument(), progress);
}

// For an emulator that is still starting the script waits, and leaves with a later pump; its window comes up by itself.
void DeviceEmulationLink::SendToEmulator(std::string script) {
  // The tests build on each other: only an installed emulator is looked for among the running
  // ones, and only one that isn't running is launched. The dialog below appears when it isn't
  // installed or the launch fails.
  const bool is_there = Tanager::Specifier::Completed(kEmulator).IsInstalled() &&
                        (Tanager::IsRunning(kEmulator) || Tanager::Launch(kEmulator));
  if (!is_there) {
    TemplateDialog(kNoEmulatorTemplate).RunTemplate();
    return;
  }
  Tanager::Message message;
  message.target = kEmulator;
  message.body = std::move(script);
  // The emulator is brought forward only if the message was accepted.
  if ((*endpoint_)->Send(message, {.may_launch = true})) Tanager::ActivateTarget(kEmulator);
}
