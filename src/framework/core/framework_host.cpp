/*
 * Keeps a pointer to the current host and routes error messages to it, with a platform alert to
 * fall back on. A host registers itself when constructed. ReportErrorThroughHost() shows the alert
 * itself when no host is registered or the host throws. The alert functions localize their texts
 * and hand them to the platform as UTF-8.
 */
#include "framework/core/framework_host.h"

#include "foundation/exceptions.h"
#include "platform/desktop.h"

using NanoTrellis::StringKey;
using NanoTrellis::UnicodeString;

namespace {
STrellisHost* current_host = nullptr;
}

STrellisHost::STrellisHost() { current_host = this; }

STrellisHost::~STrellisHost() {
  // If a later host has registered since, its registration must stay.
  if (current_host == this) current_host = nullptr;
}

void STrellisHost::ReportError(const UnicodeString& message) { DisplayAlert(message, true); }

STrellisHost& GetTrellisHost() {
  if (!current_host) NanoTrellis::ThrowNullPointerException();
  return *current_host;
}

void ReportErrorThroughHost(const UnicodeString& message) noexcept {
  try {
    GetTrellisHost().ReportError(message);
  } catch (...) {
    // Also reached without a host, as GetTrellisHost() throws then. A host that keeps the default
    // ReportError() gets a second try at the same alert.
    try {
      DisplayAlert(message, true);
    } catch (...) {  // there is no further way to tell anybody
    }
  }
}

void DisplayAlert(const UnicodeString& message, bool is_error) {
  StringKey title(is_error ? "$$$/Trellis/IsolGlue/DisplayAlert/Error=Orvane ^1 Error"
                           : "$$$/Trellis/IsolGlue/DisplayAlert/Message=Orvane ^1 Message");
  title.SetParam(1, GetPluginDisplayName());
  platform::ShowMessage(is_error ? platform::MessageKind::kError : platform::MessageKind::kNote,
                        LocalizeStringKey(title).UTF8(), message.UTF8());
}

void DisplayWarning(const char* key, std::string_view detail) noexcept {
  try {
    platform::ShowMessage(platform::MessageKind::kWarning, GetPluginDisplayName().UTF8(),
                          LocalizeStringKey(StringKey(key, UnicodeString(detail))).UTF8());
  } catch (...) {
  }
}

UnicodeString GetPluginDisplayName() { return NanoTrellis::LocalizeStringKey("$$$/Trimwell/Name=Trimwell"); }
