// What a specifier learns from the list of installed programs.
#include <algorithm>
#include <optional>
#include <vector>

#include "messaging/connectors/application_connector.h"
#include "messaging/identity.h"
#include "messaging/messaging_context.h"
#include "messaging/plain_text.h"
#include "messaging/process_state.h"
#include "messaging/specifier.h"

namespace Tanager {
namespace {

// Builds under development carry this version or a higher one, and must be asked for by it.
constexpr double kUnreleasedVersion = 99.0;

std::vector<Specifier> ListInstalled(const std::string& name) {
  std::vector<Specifier> found;
  if (const auto connector = GetConnector()) {
    for (const std::string& text : connector->GetApplicationSpecifiers()) {
      if (Specifier entry(text); entry.GetName() == name) found.push_back(std::move(entry));
    }
  }
  return found;
}

Specifier WithAddressOf(const SpecifierParts& wanted, Specifier program) {
  if (!wanted.instance.empty()) program.SetInstance(wanted.instance);
  if (!wanted.endpoint.empty()) program.SetEndpoint(wanted.endpoint);
  return program;
}

std::optional<Specifier> ChooseRunning(const SpecifierParts& wanted) {
  for (const Specifier& entry : ListInstalled(wanted.name)) {
    if (WithAddressOf(wanted, entry).IsRunning()) return entry;
  }
  return {};
}

// One in the user's language keeps its lead over a newer one that is listed behind it.
std::optional<Specifier> ChooseNewest(const std::string& name, const std::string& locale) {
  std::optional<Specifier> local, other;
  double best = 0;
  for (const Specifier& entry : ListInstalled(name)) {
    const double version = ReadLeadingNumber(entry.GetVersion());
    if (version < best || version >= kUnreleasedVersion) continue;
    best = version;
    (entry.GetLocale() == locale ? local : other) = entry;
  }
  return local ? local : other;
}

// "2" also means the program of version 2.0, but 1.10 isn't 1.1 where both are installed.
std::optional<Specifier> ChooseOfVersion(const std::string& name, const std::string& version,
                                         const std::string& locale) {
  std::vector<Specifier> found = ListInstalled(name);
  const auto has_text = [&](const Specifier& entry) { return entry.GetVersion() == version; };
  const bool is_listed = std::ranges::any_of(found, has_text);
  std::erase_if(found, [&](const Specifier& entry) {
    return is_listed ? !has_text(entry) : ReadLeadingNumber(entry.GetVersion()) != ReadLeadingNumber(version);
  });
  const auto local = std::ranges::find_if(
      found, [&](const Specifier& entry) { return entry.GetLocale().empty() || entry.GetLocale() == locale; });
  if (local != found.end()) return *local;
  return found.empty() ? std::nullopt : std::optional(found.back());
}

std::optional<Specifier> ChooseProgram(const SpecifierParts& wanted, Specifier::Group group) {
  if (!wanted.name.empty() && wanted.version.empty()) {
    if (group == Specifier::Group::kOfThisProgram) {
      const Specifier name(wanted.name);
      if (Specifier member = name.ResolveInGroup(); member != name) return member;
    }
    if (auto running = ChooseRunning(wanted)) return running;
  }
  if (!wanted.locale.empty()) return {};
  if (wanted.version.empty()) return ChooseNewest(wanted.name, GetSystemLocale());
  return ChooseOfVersion(wanted.name, wanted.version, GetSystemLocale());
}

}  // namespace

Specifier Specifier::Completed(std::string_view text) {
  Specifier specifier(text);
  specifier.Complete();
  return specifier;
}

void Specifier::Complete(Group group) {
  if (IsEmpty()) return;
  const SpecifierParts wanted = GetParts();
  if (const auto program = ChooseProgram(wanted, group)) *this = WithAddressOf(wanted, *program);
}

bool Specifier::SetLocale(std::string_view wanted) {
  const std::string locale = wanted.empty() ? GetSystemLocale() : ToLowerASCII(wanted);
  SpecifierParts parts = GetParts();
  for (Specifier& entry : ListInstalled(parts.name)) {
    entry.Complete();
    if (entry.GetVersion() != parts.version || (!entry.GetLocale().empty() && entry.GetLocale() != locale)) continue;
    parts.locale = entry.GetLocale();
    text_ = parts.Join();
    return true;
  }
  return false;
}

Specifier Specifier::ResolveInGroup() const {
  const auto context = PeekGlobalContext();
  const auto connector = GetConnector();
  const std::string caller = context ? context->GetName() : "";
  if (caller.empty() || !connector) return *this;
  const std::string group = GetVersion().empty() ? connector->GetGroupOf(caller).group : GetVersion();
  const Specifier member(group.empty() ? "" : connector->ResolveTargetInGroup(caller, GetName(), group));
  return member.IsEmpty() ? *this : member;
}

std::string Specifier::GetApplicationPath() const {
  const auto connector = GetConnector();
  return connector ? connector->GetApplicationPath(text_) : "";
}

}  // namespace Tanager
