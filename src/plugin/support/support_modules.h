#pragma once

#include <list>
#include <map>
#include <memory>
#include <span>
#include <vector>

#include "api/support_library.h"
#include "plugin/support/support_interfaces.h"

class SupportLibrary;

namespace ZUZ_T_NMT {

// Keeps something that is of use only while the support library is bound.
class LazyTerminate {
 public:
  explicit LazyTerminate(SupportLibrary& library);  // which must outlive it
  virtual ~LazyTerminate();
  LazyTerminate(const LazyTerminate&) = delete;
  LazyTerminate& operator=(const LazyTerminate&) = delete;

  virtual bool Initialize() { return true; }  // false lets the binding fail
  virtual void Terminate() noexcept = 0;
  virtual void Reset() {}  // what it has so far is no longer its to terminate

 protected:
  SupportLibrary& library_;
};

// The methods of the library's objects of one kind, looked up once for each object.
class MethodTables : public LazyTerminate {
 public:
  MethodTables(SupportLibrary& library, std::span<const ProcName> names) : LazyTerminate(library), names_(names) {}

  std::span<const ZUZProc> Get(ZUZObjectRef object);           // in the order of the names; none when it lacks one
  void Forget(ZUZObjectRef object) { tables_.erase(object); }  // before its address can be another one's
  void Terminate() noexcept override { tables_.clear(); }
  void Reset() override { tables_.clear(); }

 private:
  std::span<const ProcName> names_;
  std::map<ZUZObjectRef, std::vector<ZUZProc>> tables_;
};

// A stream of ours that the library reads from.
class ClientStream {
 public:
  virtual ~ClientStream() = default;
};

// Owns the streams of one kind, so that those which the library never gives back end with the binding.
class StreamTerminator : public LazyTerminate {
 public:
  using LazyTerminate::LazyTerminate;

  ClientStream& Adopt(std::unique_ptr<ClientStream> stream) { return *streams_.emplace_back(std::move(stream)); }
  void Delete(const ClientStream& stream);
  void Terminate() noexcept override { streams_.clear(); }
  void Reset() override { let_go_.splice(let_go_.end(), streams_); }

 private:
  std::list<std::unique_ptr<ClientStream>> streams_;
  std::list<std::unique_ptr<ClientStream>> let_go_;  // these outlive the binding, until they are deleted
};

}  // namespace ZUZ_T_NMT
