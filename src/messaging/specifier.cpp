#include "messaging/specifier.h"

#include "messaging/plain_text.h"
#include "platform/text/ascii.h"

namespace Tanager {
namespace {

std::string Prefixed(char separator, const std::string& part) { return part.empty() ? part : separator + part; }

}  // namespace

// Splits from the outside in, so that the "_" of a locale is no instance and the "-" of an endpoint no version.
SpecifierParts SpecifierParts::Of(std::string_view text) {
  SpecifierParts parts;
  std::string_view program = TakeUpTo(text, '#');
  parts.endpoint = text;
  std::string_view head = TakeUpTo(program, '-');
  parts.name = TakeUpTo(head, '_');
  parts.instance = head;
  if (!program.empty() && platform::IsASCIIDigit(program[0])) parts.version = TakeUpTo(program, '-');
  parts.locale = program;
  return parts;
}

std::string SpecifierParts::Join() const {
  return name + Prefixed('_', instance) + Prefixed('-', version) + Prefixed('-', locale) + Prefixed('#', endpoint);
}

std::string SpecifierParts::GetNameAndVersion() const { return name + Prefixed('-', version); }

Specifier::Specifier(std::string_view text) : text_(text.size() <= kLongestText ? ToLowerASCII(text) : "") {}

Specifier& Specifier::SetInstance(std::string_view instance) {
  SpecifierParts parts = GetParts();
  parts.instance = ToLowerASCII(instance);
  text_ = parts.Join();
  return *this;
}

Specifier& Specifier::SetEndpoint(std::string_view endpoint) {
  SpecifierParts parts = GetParts();
  parts.endpoint = ToLowerASCII(endpoint);
  text_ = parts.Join();
  return *this;
}

Specifier ThreadAddress(Specifier program) { return program.IsEmpty() ? program : program.SetEndpoint("thread"); }

std::string GetLaunchParamsKey(std::string_view specifier) {
  SpecifierParts parts = SpecifierParts::Of(specifier);
  parts.instance.clear();
  parts.endpoint = "launchparams";
  return parts.Join();
}

std::string GetLaunchInfoKey(Specifier launched) {
  return "LAUNCHPARAMS:" + launched.SetEndpoint("").SetInstance("").GetText();
}

}  // namespace Tanager
