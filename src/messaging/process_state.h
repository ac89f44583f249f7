#pragma once

#include <memory>
#include <string>
#include <string_view>

#include "messaging/specifier.h"

// The process's own context, and the set-up that makes it. One thread, the program's, starts and ends it.
namespace Tanager {

class HublineContext;
using ContextRef = std::shared_ptr<HublineContext>;

// Both refuse while an earlier set-up stands. Afterwards there is a context, unless the specifier is invalid.
bool StartSetupThread(std::string_view specifier);
bool SetupSynchronously(std::string_view specifier);
bool IsSetupPending();
void WaitForSetup();  // a few seconds at most
// Closes the context and ends all threads; a new set-up may follow. False when there was no context.
bool UndoSetup();

ContextRef GetGlobalContext();                     // waits for a set-up that is under way
ContextRef PeekGlobalContext();                    // doesn't, and so suits the threads of messaging itself
void SetGlobalContext(const ContextRef& context);  // it takes over from the one before, which is closed

// The context was made for a main endpoint, because the program hadn't initialised messaging.
void MarkContextImplicit();
bool IsContextImplicit();

// A launched program is told who it is: the first "-specifier X" or "-instance N" of its command line counts.
Specifier ApplyLaunchParameters(Specifier own, std::string_view parameters);

}  // namespace Tanager
