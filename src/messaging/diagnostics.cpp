#include "messaging/diagnostics.h"

#include "messaging/connectors/application_connector.h"
#include "messaging/connectors/connector_report.h"
#include "messaging/diagnostics_tree.h"
#include "messaging/endpoints/endpoint.h"
#include "messaging/messaging_context.h"
#include "messaging/plain_text.h"
#include "messaging/process_state.h"

namespace Tanager {
namespace {

void AppendEndpoints(const HublineContext& context, const DiagnosticsNode& parent, const std::string& name,
                     std::string_view label) {
  const auto endpoints = context.GetEndpoints();
  const DiagnosticsNode node = parent.Branch(name, label, std::to_string(endpoints.size()));
  for (const auto& endpoint : endpoints) endpoint->AppendEndpointDiagnostics(node);
}

void AppendConnector(HublineContext& context, const DiagnosticsNode& parent) {
  if (const auto connector = GetConnector()) AppendConnectorDiagnostics(*connector, context, parent);
}

}  // namespace

std::string GetDiagnostics(DiagnosticsForm form) {
  const ContextRef context = GetGlobalContext();
  if (!context) return {};
  const std::string tree = GetDiagnostics(*context);
  return form == DiagnosticsForm::kReadable ? MakeReadableReport(tree) : tree;
}

std::string GetDiagnostics(HublineContext& context) {
  std::string out;
  const DiagnosticsNode root(out, '/' + context.GetName());
  context.AppendContextDiagnostics(root);
  context.GetThread().AppendDiagnostics(root);
  AppendEndpoints(context, root, "instances", "Instances");
  AppendConnector(context, root);
  return out;
}

std::string GetDiagnosticsSections(HublineContext& context, std::string_view selection) {
  if (selection.empty() || selection == "all") selection = "context,thread,messages,connector";
  std::string out;
  const DiagnosticsNode top(out, "");
  const std::string name = context.GetName();
  const std::string status = context.GetThread().GetTable().GetValue(kStatusKey);
  if (Contains(selection, "context")) context.AppendContextDiagnostics(top.Branch(name, name, status));
  if (Contains(selection, "thread")) context.GetThread().AppendDiagnostics(top.Branch(name, name, status));
  if (Contains(selection, "messages")) AppendEndpoints(context, top.Branch("messages", "Messages"), name, name);
  if (Contains(selection, "log")) AppendEndpoints(context, top.Branch("log", "Log"), name, name);
  if (Contains(selection, "connector")) AppendConnector(context, top);
  return out;
}

}  // namespace Tanager
