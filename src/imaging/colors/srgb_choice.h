#pragma once

#include <optional>

// The user's preference. Listeners of the transient property of that name hear when the answer below changes.
inline constexpr char kConvertToSRGBKey[] = "shouldConvertTosRGB/convertTosRGB";

// Whether pictures for the web are converted to sRGB, whatever the document's colours are. The editor decides it for a
// run, or else the user for good, or else it is as usual for the settings.
bool IsConvertToSRGBOn();

void DecideConvertToSRGB(std::optional<bool> on);  // by the editor, as a run begins; nothing leaves it to the others
void ChooseConvertToSRGB(bool on);                 // by the user, who has the last word, for this run
void KeepConvertToSRGB();                          // what he has chosen becomes his preference
void SetUsualConvertToSRGB(bool on);
