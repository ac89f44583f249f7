#pragma once

#include <array>
#include <optional>
#include <span>
#include <string_view>
#include <vector>

#include "api/support_library.h"
#include "plugin/support/support_error.h"
#include "plugin/support/support_interfaces.h"
#include "plugin/support/support_modules.h"

// Our side of the maker's support library: starts it, and finds its procedures by their names. Without the library it
// stays unbound and finds nothing; an export needs none of it. For the editor's thread.
class SupportLibrary {
 public:
  SupportLibrary(ZUZStartProc* start, ZUZStopProc* stop) : start_(start), stop_(stop) {}  // both may be null
  SupportLibrary(const SupportLibrary&) = delete;
  SupportLibrary& operator=(const SupportLibrary&) = delete;

  static SupportLibrary& Instance();  // over the library that the editor has loaded, if any

  // Starts and binds; null when the library is missing or lacks something. The numbers are the library's own affair.
  ZUZRegistrationProc Start(int32_t a = 0, int32_t b = 0, int32_t c = 0);
  void Stop();
  uint32_t CountStops() const { return stops_; }

  bool Bind(ZUZRegistrationProc registration);  // does nothing while bound; a failure leaves it unbound
  void Unbind();
  bool IsBound() const { return is_bound_; }

  // Null and false while unbound. Once bound, a procedure that is missing raises a CZUZError.
  ZUZProc GetInterfaceProc(const char* interface, const ProcName& name) const;
  bool ResolveInterfaceProcs(std::span<const ProcName> names, const char* interface, std::span<ZUZProc> table) const;

  // False when a required method is missing; an optional one is then null. The library's errors are raised.
  bool ResolveObjectMethods(std::span<const ProcName> names, ZUZObjectRef object, bool required,
                            std::span<ZUZProc> table) const;

  // A procedure of an interface that has been bound, by its short name.
  template <class Proc>
  Proc* Get(support_interfaces::Interface interface, std::string_view name) const {
    return reinterpret_cast<Proc*>(FindBound(interface, name));
  }
  const ZUZ_T_NMT::CZUZError& GetCoreError(size_t which) const { return core_errors_.at(which); }

 private:
  friend class ZUZ_T_NMT::LazyTerminate;

  struct Table {
    std::vector<ZUZProc> procs;
    std::optional<uint32_t> filled_at;  // the library's generation
  };

  bool BindCore();
  bool Fill(support_interfaces::Interface interface);
  bool HasInterface(support_interfaces::Interface interface) const;
  bool MakeCoreErrors();
  bool InitializeModules();
  void Forget();
  ZUZProc FindBound(support_interfaces::Interface interface, std::string_view name) const;
  [[noreturn]] void RaiseOwnError(const char* message) const;

  ZUZStartProc* const start_;
  ZUZStopProc* const stop_;
  int32_t start_count_ = 0;
  uint32_t stops_ = 0;
  ZUZRegistrationProc registration_ = nullptr;
  bool is_bound_ = false;  // all the interfaces are there
  const uint32_t* generation_ = nullptr;
  std::array<Table, std::size(support_interfaces::kInterfaces)> tables_;
  std::array<ZUZ_T_NMT::CZUZError, 2> core_errors_;
  std::vector<ZUZ_T_NMT::LazyTerminate*> modules_;  // in the order of their making, those below first

 public:
  ZUZ_T_NMT::MethodTables data_stores{*this, support_interfaces::kDataStoreMethods};
  ZUZ_T_NMT::MethodTables sized_data_stores{*this, support_interfaces::kSizedDataStoreMethods};
  ZUZ_T_NMT::MethodTables data_block_streams{*this, support_interfaces::kDataBlockStreamMethods};
  ZUZ_T_NMT::StreamTerminator simple_streams{*this};
  ZUZ_T_NMT::StreamTerminator rewindable_streams{*this};
  ZUZ_T_NMT::StreamTerminator positionable_streams{*this};
};

// Has the editor's library run for the length of a block.
class StSupportLibrary {
 public:
  StSupportLibrary() { SupportLibrary::Instance().Start(); }
  ~StSupportLibrary() { SupportLibrary::Instance().Stop(); }
  StSupportLibrary(const StSupportLibrary&) = delete;
  StSupportLibrary& operator=(const StSupportLibrary&) = delete;
};
