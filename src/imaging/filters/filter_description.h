// What stands for one built-in filter: its names, the requests that it can serve, and how its command is made.
#pragma once

#include <array>
#include <cstdint>
#include <functional>
#include <memory>

#include "imaging/filters/filter.h"
#include "imaging/filters/kernels/filter_context.h"

class TBuiltInFilter;
class TFilterCommand;

enum class RequestKind : int16_t {
  kUnsupported = -1,
  kFlat = 1,  // no transparency to heed
  kFlatSelected,
  kFloating,  // the last resort for a layer
  kLayer,     // its transparency is filtered too
  kLayerSelected,
  kProtected,  // its transparency stays
  kProtectedSelected,
};

RequestKind GetRequestKind(const FilterRequest& request);

// What is done about a layer's transparency before a filter, and after it.
enum class Matting : uint8_t {
  kUnsupported,
  kNone,
  kBlack,  // colours are matted with it, and freed from it afterwards
  kGray,
  kWhite,
  kSpread,  // before only: transparent pixels take the colours next to them
};

struct FilterMode {
  Matting prepare = Matting::kUnsupported;
  Matting compensate = Matting::kUnsupported;

  bool IsSupported() const { return prepare != Matting::kUnsupported && compensate != Matting::kUnsupported; }
};

// How a family of filters reads its settings and runs.
struct FilterFamily {
  void (*write_defaults)(ValueDictionary& descriptor);
  std::unique_ptr<TFilterCommand> (*make_command)(const TBuiltInFilter&, const FilterRequest&, const ValueDictionary&);
};

struct FilterRow {
  const char* id;
  const char* name;
  const char* category;
  // The high half for floating and protected layers, the low one for layers. Bit 0: supported; bit 1: colours are
  // spread; else bits 2 and 3 the matte before; bits 4 and 5 the one after (none, black, grey, white).
  uint32_t mode_word;
  const FilterFamily* family;
  bool adapter_flag = true;
  // For filters that are one kernel.
  FilterSuite::KernelKind kernel{};
  int32_t margin = 0;
  uint8_t (*mapping)(int32_t level) = nullptr;
};

class TBuiltInFilter {
 public:
  explicit TBuiltInFilter(const FilterRow& row) : row_(row) {}  // its texts must outlive the filter

  const FilterRow& GetRow() const { return row_; }
  Atom GetInfo() const { return row_.id; }
  NanoTrellis::UnicodeString GetName() const { return NanoTrellis::UnicodeString(row_.name); }

  FilterMode GetMode(RequestKind kind) const;
  // The kind that it will run as. With `allows_fallback` it may filter a transparency that ought to stay.
  RequestKind SupportsMode(RequestKind kind, bool allows_fallback) const;
  RequestKind GetRunKind(const FilterRequest& request) const;
  bool CanApply(const FilterRequest& request) const;

  void GetDefaultParameters(ValueDictionary& descriptor) const { row_.family->write_defaults(descriptor); }
  std::array<uint8_t, 256> FillMapping() const;  // all 0 without one

  // The filter must outlive the command. A request that it can't serve is cancelled; a layer without pixels fails.
  std::unique_ptr<TFilterCommand> MakeCommand(const FilterRequest& request, const ValueDictionary& parameters) const;

 private:
  FilterRow row_;
};

namespace Tamarind {
using TFilterEnumerator = std::function<void(const TBuiltInFilter&)>;
}

// Hands over all 24.
void RegisterBuiltInFilters(const Tamarind::TFilterEnumerator& take);

TBuiltInFilter MakeSimpleBuiltInFilter(const char* category, const char* name, FilterSuite::KernelKind kernel,
                                       const char* id, int32_t margin, uint32_t mode_word, bool adapter_flag);
