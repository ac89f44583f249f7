#pragma once

#include <string>
#include <string_view>

// The state of messaging in this process, as a tree (diagnostics_tree.h). Its part on the installed programs asks those
// that run, and waits for them.
namespace Tanager {

class HublineContext;

enum class DiagnosticsForm { kTree, kReadable };

std::string GetDiagnostics(DiagnosticsForm form = DiagnosticsForm::kTree);  // empty without a context
std::string GetDiagnostics(HublineContext& context);

// The sections "context", "thread", "messages", "log" and "connector", as far as the selection names them. An empty
// one, or "all", is all but the log.
std::string GetDiagnosticsSections(HublineContext& context, std::string_view selection);

}  // namespace Tanager
