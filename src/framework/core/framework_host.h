#pragma once

#include <cstdint>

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
};

// Throws NanoTrellis::NullPointerException when there is none.
STrellisHost& GetTrellisHost();

// Through the application when there is one that can, otherwise as an alert.
void ReportErrorThroughHost(const NanoTrellis::UnicodeString& message) noexcept;

// Shows a text to the user under the plug-in's name.
void DisplayAlert(const NanoTrellis::UnicodeString& message, bool is_error);

// "Trimwell" in the user's language.
NanoTrellis::UnicodeString GetPluginDisplayName();
