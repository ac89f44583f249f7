#include "imaging/suites/suite_directory.h"

#include <algorithm>
#include <array>
#include <mutex>
#include <utility>

#include "foundation/exceptions.h"
#include "foundation/text/four_char_code.h"
#include "imaging/suites/blend/blend_suite.h"
#include "imaging/suites/conversion/conversion_suite.h"
#include "imaging/suites/core_suite.h"
#include "imaging/suites/display/display_suite.h"
#include "imaging/suites/editor_signature.h"
#include "imaging/suites/file/file_suite.h"
#include "imaging/suites/memory/memory_suite.h"
#include "imaging/suites/noise/noise_ring.h"
#include "imaging/suites/paint/paint_suite.h"
#include "imaging/suites/raster/raster_suite.h"
#include "imaging/suites/resample/resample_suite.h"
#include "imaging/suites/selection/selection_suite.h"
#include "imaging/suites/shared_tables.h"

namespace {

// A suite whose procedures live elsewhere or nowhere.
template <size_t kSlots>
SuiteTable EmptySuite() {
  static constexpr std::array<SuiteProcedure, kSlots> kTable{};
  return kTable;
}

// A table is made when somebody asks for it.
struct DirectoryEntry {
  BottleneckSuiteRecord record;
  SuiteTable (*get_table)();
};

constinit std::array<DirectoryEntry, 19> directory = {{
    {{FourCC("core"), 2, {}}, CoreSuite::Table},     {{FourCC("prss"), 3, {}}, EmptySuite<19>},
    {{FourCC("vide"), 1, {}}, EmptySuite<16>},       {{FourCC("memo"), 3, {}}, MemorySuite::Table},
    {{FourCC("disp"), 3, {}}, DisplaySuite::Table},  {{FourCC("file"), 4, {}}, FileSuite::Table},
    {{FourCC("blnd"), 3, {}}, BlendSuite::Table},    {{FourCC("filt"), 5, {}}, EmptySuite<187>},
    {{FourCC("hilv"), 4, {}}, EmptySuite<15>},       {{FourCC("sele"), 4, {}}, SelectionSuite::Table},
    {{FourCC("pntg"), 8, {}}, PaintSuite::Table},    {{FourCC("conv"), 11, {}}, ConversionSuite::Table},
    {{FourCC("vm  "), 5, {}}, EmptySuite<66>},       {{FourCC("rast"), 3, {}}, RasterSuite::Table},
    {{FourCC("path"), 12, {}}, EmptySuite<44>},      {{FourCC("prnt"), 1, {}}, EmptySuite<5>},
    {{FourCC("rsmp"), 3, {}}, ResampleSuite::Table}, {{FourCC("curs"), 1, {}}, EmptySuite<7>},
    {{FourCC("strm"), 2, {}}, EmptySuite<17>},
}};

constinit std::mutex directory_mutex;

DirectoryEntry* FindEntry(uint32_t code) {
  const auto found = std::ranges::find(directory, code, [](const DirectoryEntry& entry) { return entry.record.code; });
  return found != directory.end() ? &*found : nullptr;
}

struct Property {
  uint32_t key;
  uintptr_t value;
};

uintptr_t AddressOf(const void* data) { return reinterpret_cast<uintptr_t>(data); }

auto GetProperties() {
  return std::to_array<Property>({
      {FourCC("vers"), 0x90000},
      {FourCC("prev"), 512},
      {FourCC("arch"), FourCC("wx86")},
      {FourCC("mema"), kRowAlignment},
      {FourCC("opdg"), 1700},
      {FourCC("dgff"), 1400},
      {FourCC("kref"), 25},
      {FourCC("FBPS"), 1024},
      {FourCC("CBMS"), 0x400000},
      {FourCC("pidy"), 1},
      {FourCC("vmcp"), 1},
      {FourCC("mul1"), 0},
      {FourCC("mul2"), 0},
      {FourCC("BPDF"), 0},
      {FourCC("PPDF"), 0},
      {FourCC("ExMN"), 0},
      {FourCC("glut"), 0},
      {FourCC("div1"), AddressOf(kQuotients.data())},
      {FourCC("dmid"), AddressOf(kSoftLightLift.data())},
      {FourCC("bmid"), AddressOf(kParabola.data())},
      {FourCC("dbsl"), AddressOf(kHalfDodge.data())},
      {FourCC("hpot"), AddressOf(kHypotenuse.data())},
      {FourCC("nsed"), AddressOf(GetRandomTableStart())},
      {FourCC("nsln"), uintptr_t(GetRandomTableCount())},
      {FourCC("nsew"), uintptr_t(GetRandomTableSize())},
      {FourCC("nsel"), AddressOf(GetRandomTableEnd())},
      {FourCC("nsep"), AddressOf(GetRandomTableCursorAddress())},
  });
}

}  // namespace

void RegisterSuiteTable(uint32_t code, SuiteTable (*get_table)()) {
  const std::lock_guard lock(directory_mutex);
  DirectoryEntry* entry = FindEntry(code);
  if (entry == nullptr) NanoTrellis::ThrowAssertionFailed();
  entry->get_table = get_table;
}

const BottleneckSuiteRecord* FindSuite(uint32_t code) {
  const std::lock_guard lock(directory_mutex);
  DirectoryEntry* entry = FindEntry(code);
  if (entry == nullptr) return nullptr;
  if (entry->get_table != nullptr) entry->record.procedures = std::exchange(entry->get_table, nullptr)();
  return &entry->record;
}

bool GetBottleneckProperty(uint32_t signature, uint32_t key, uintptr_t* value) {
  if (signature == FourCC("7QXM")) {
    const BottleneckSuiteRecord* suite = FindSuite(key);
    if (suite != nullptr) *value = AddressOf(suite);
    return suite != nullptr;
  }
  if (signature != kEditorSignature) return false;
  const auto properties = GetProperties();
  const auto found = std::ranges::find(properties, key, &Property::key);
  if (found == properties.end()) return false;
  *value = found->value;
  return true;
}
