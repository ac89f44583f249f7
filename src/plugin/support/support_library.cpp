#include "plugin/support/support_library.h"

#include <algorithm>
#include <memory>
#include <new>

#include "foundation/exceptions.h"

using namespace support_interfaces;
using ZUZ_T_NMT::CZUZError;

// Null unless the editor has loaded the library.
extern "C" {
[[gnu::weak, gnu::visibility("default")]] ZUZStartProc ZUZStart;
[[gnu::weak, gnu::visibility("default")]] ZUZStopProc ZUZStop;
}

namespace {

constexpr char kLibraryName[] = "ZUZ";  // of its core interface, and as the component of errors

auto MakeAtom(const SupportLibrary& library, const char* text) {
  std::unique_ptr<ZUZAtomBody, ZUZDeleteStringAtomProc*> atom(
      library.Get<ZUZNewStringAtomProc>(kString, "NewStringAtom")(text),
      library.Get<ZUZDeleteStringAtomProc>(kString, "DeleteStringAtom"));
  if (!atom) throw std::bad_alloc();
  return atom;
}

bool TryToInitialize(ZUZ_T_NMT::LazyTerminate* module) {
  try {
    return module->Initialize();
  } catch (...) {
    return false;
  }
}

}  // namespace

SupportLibrary& SupportLibrary::Instance() {
  static SupportLibrary library(ZUZStart, ZUZStop);
  return library;
}

ZUZRegistrationProc SupportLibrary::Start(int32_t a, int32_t b, int32_t c) {
  if (!start_) return nullptr;
  const ZUZRegistrationProc registration = start_(a, b, 0, 0, 0, 0, c, ++start_count_);
  return Bind(registration) ? registration : nullptr;
}

void SupportLibrary::Stop() {
  Unbind();
  ++stops_;
  if (stop_) start_count_ = stop_();
}

bool SupportLibrary::Bind(ZUZRegistrationProc registration) {
  if (is_bound_) return true;
  registration_ = registration;
  is_bound_ = registration && BindCore() && Fill(kContainer) && Fill(kError) && MakeCoreErrors() && Fill(kString) &&
              Fill(kMemory);
  if (!is_bound_ || !InitializeModules()) Forget();
  return is_bound_;
}

void SupportLibrary::Unbind() {
  if (!is_bound_) return;
  for (ZUZ_T_NMT::LazyTerminate* module : modules_) module->Terminate();
  Forget();
}

void SupportLibrary::Forget() {
  core_errors_ = {};
  registration_ = nullptr;
  is_bound_ = false;
}

bool SupportLibrary::BindCore() {
  const auto find = [this](const char* name) { return GetInterfaceProc(kLibraryName, {name, name}); };
  if (!std::ranges::all_of(kCoreNames, find)) return false;
  generation_ = reinterpret_cast<ZUZGetUnregisterCountAddrProc*>(find(kCoreNames[kGetUnregisterCountAddr]))();
  return generation_ != nullptr;
}

// A table holds until the library takes an interface away, also from one start to the next.
bool SupportLibrary::Fill(Interface interface) {
  Table& table = tables_[interface];
  if (table.filled_at == *generation_) return true;
  std::vector<ZUZProc> procs(kInterfaces[interface].procs.size());
  if (!ResolveInterfaceProcs(kInterfaces[interface].procs, kInterfaces[interface].name, procs)) return false;
  table = {std::move(procs), *generation_};
  return true;
}

bool SupportLibrary::MakeCoreErrors() {
  for (size_t i = 0; i < core_errors_.size(); ++i)
    core_errors_[i] = CZUZError(*this, Get<ZUZGetCoreErrorProc>(kError, "GetCoreError")(int32_t(i)));
  return core_errors_[0].IsValid();
}

bool SupportLibrary::InitializeModules() {
  const auto failed = std::ranges::find_if_not(modules_, TryToInitialize);
  if (failed == modules_.end()) return true;
  std::for_each(modules_.begin(), failed, [](ZUZ_T_NMT::LazyTerminate* module) { module->Terminate(); });
  return false;
}

ZUZProc SupportLibrary::GetInterfaceProc(const char* interface, const ProcName& name) const {
  if (!registration_) return nullptr;
  const ZUZProc proc = registration_(interface, name.short_name, name.full_name);
  if (!proc && is_bound_) RaiseOwnError("");
  return proc;
}

// From the end: the newest procedures are the likeliest to be missing.
bool SupportLibrary::ResolveInterfaceProcs(std::span<const ProcName> names, const char* interface,
                                           std::span<ZUZProc> table) const {
  NanoTrellis::Require(table.size() == names.size());
  for (size_t i = names.size(); i-- > 0;) {
    table[i] = GetInterfaceProc(interface, names[i]);
    if (!table[i]) return false;
  }
  return true;
}

bool SupportLibrary::ResolveObjectMethods(std::span<const ProcName> names, ZUZObjectRef object, bool required,
                                          std::span<ZUZProc> table) const {
  NanoTrellis::Require(is_bound_ && table.size() == names.size());
  if (tables_[kContainer].filled_at != *generation_ && !HasInterface(kContainer)) RaiseOwnError("Missing Interface");
  for (size_t i = 0; i < names.size(); ++i) {
    const auto full_name = MakeAtom(*this, names[i].full_name), short_name = MakeAtom(*this, names[i].short_name);
    table[i] = nullptr;
    const ZUZErrorRef error =
        Get<ZUZGetMethodProc>(kContainer, "GetMethod")(object, short_name.get(), full_name.get(), !required, &table[i]);
    if (error) CZUZError(*this, error).Raise();
    if (required && !table[i]) return false;
  }
  return true;
}

bool SupportLibrary::HasInterface(Interface interface) const {
  return std::ranges::all_of(kInterfaces[interface].procs, [&](const ProcName& name) {
    return registration_(kInterfaces[interface].name, name.short_name, name.full_name) != nullptr;
  });
}

ZUZProc SupportLibrary::FindBound(Interface interface, std::string_view name) const {
  const std::span<const ProcName> names = kInterfaces[interface].procs;
  return tables_[interface].procs.at(size_t(std::ranges::find(names, name, &ProcName::short_name) - names.begin()));
}

void SupportLibrary::RaiseOwnError(const char* message) const {
  CZUZError(*this, Get<ZUZNewErrorProc>(kError, "NewError")(message, kLibraryName, 0)).Raise();
}
