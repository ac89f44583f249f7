#pragma once

#include <cstdint>
#include <optional>

// The user's preference. Listeners of the transient property of that name hear when the answer below changes.
inline constexpr char kConvertToSRGBKey[] = "shouldConvertTosRGB/convertTosRGB";

// Whether pictures for the web are converted to sRGB, whatever the document's colours are.
bool IsConvertToSRGBOn();

// What that follows from, as kVDPropertyConvertToSRGB has it. The editor decides it for a run, or else the user for
// good, or else it is as usual for the settings.
int32_t GetConversionToSRGB();

// By the editor, as a run begins. Nothing leaves it to the others.
void DecideConvertToSRGB(std::optional<intptr_t> answer);
void ChooseConvertToSRGB(bool on);    // by the user, who has the last word, for this run
void KeepConvertToSRGB();             // what he has chosen becomes his preference
void SetUsualConvertToSRGB(bool on);  // by the open document
