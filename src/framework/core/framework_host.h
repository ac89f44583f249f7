#pragma once

#include <cstdint>
#include <string_view>

#include "foundation/text/unicode_string.h"

// What the framework asks of the application that it runs in. One object at a time, registered while it lives.
class STrellisHost {
 public:
  STrellisHost();
  virtual ~STrellisHost();
  STrellisHost(const STrellisHost&) = delete;
  STrellisHost& operator=(const STrellisHost&) = delete;

  // Saved properties of another version are not taken.
  virtual int32_t GetPropertiesVersion() const = 0;
  virtual void ReportError(const NanoTrellis::UnicodeString& message);

  // Called around every modal dialog: the framework's own, and the system's, such as those for files and colours.
  virtual void EnterModalState(bool /*is_system_dialog*/) {}
  virtual void ExitModalState(bool /*is_system_dialog*/) {}
};

// Throws NanoTrellis::NullPointerException when there is none.
STrellisHost& GetTrellisHost();

// Shows the message through the application when there is one that can, otherwise as an alert.
void ReportErrorThroughHost(const NanoTrellis::UnicodeString& message) noexcept;

// Shows a text to the user under the plug-in's name.
void DisplayAlert(const NanoTrellis::UnicodeString& message, bool is_error);
// Warns of what went wrong beside the user's task, which is done or goes on. The detail, in UTF-8, stands for ^0.
// Without memory for it nobody is told.
void DisplayWarning(const char* key, std::string_view detail = {}) noexcept;
inline void DisplayMessageAlert(const NanoTrellis::UnicodeString& message) { DisplayAlert(message, false); }

// "Trimwell" in the user's language.
NanoTrellis::UnicodeString GetPluginDisplayName();
