#pragma once

#include <string>
#include <string_view>

// Two views of a connector that change nothing.
namespace Tanager {

class DiagnosticsNode;
class HublineConnector;
class HublineContext;

// The XML record that an installer needs: of the program with the specifier `key`, or of the "groups". Empty when there
// is no such program.
std::string BuildConfigurationXML(HublineConnector& connector, std::string_view key);

// The installed programs and the groups. Programs that run are asked about themselves through the context's thread.
void AppendConnectorDiagnostics(HublineConnector& connector, HublineContext& context, const DiagnosticsNode& parent);

}  // namespace Tanager
