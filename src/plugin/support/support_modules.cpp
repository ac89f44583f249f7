#include "plugin/support/support_modules.h"

#include "plugin/support/support_library.h"

namespace ZUZ_T_NMT {

LazyTerminate::LazyTerminate(SupportLibrary& library) : library_(library) { library.modules_.push_back(this); }

LazyTerminate::~LazyTerminate() { std::erase(library_.modules_, this); }

std::span<const ZUZProc> MethodTables::Get(ZUZObjectRef object) {
  if (const auto known = tables_.find(object); known != tables_.end()) return known->second;
  std::vector<ZUZProc> methods(names_.size());
  if (!library_.ResolveObjectMethods(names_, object, true, methods)) return {};
  return tables_[object] = std::move(methods);
}

void StreamTerminator::Delete(const ClientStream& stream) {
  const auto is_it = [&](const auto& owned) { return owned.get() == &stream; };
  streams_.remove_if(is_it);
  let_go_.remove_if(is_it);
}

}  // namespace ZUZ_T_NMT
