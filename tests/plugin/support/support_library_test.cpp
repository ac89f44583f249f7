#include "plugin/support/support_library.h"

#include <gtest/gtest.h>

#include <deque>
#include <map>
#include <string>

#include "plugin/support/color_engine_table.h"

using namespace ZUZ_T_NMT;

struct ZUZErrorBody {
  std::string message, component;
  int32_t id;
};

namespace {

// A library that has every procedure but the one that is `missing`, and counts what is taken from it.
struct Fake {
  std::string missing;
  std::vector<std::string> asked;
  uint32_t generation = 0;
  int32_t start_count = 0;
  int references = 0, atoms = 0;
  std::deque<ZUZErrorBody> errors;
  ZUZErrorRef method_error = nullptr;
} fake;

ZUZErrorRef NewError(const char* message, const char* component, int32_t id) {
  ++fake.references;
  return &fake.errors.emplace_back(ZUZErrorBody{message, component, id});
}

void Nothing() {}

ZUZProc Find(const char*, const char*, const char* name) {
  const auto proc = [](auto lambda) { return reinterpret_cast<ZUZProc>(+lambda); };
  static const std::map<std::string, ZUZProc> procs = {
      {"ZUZGetUnregisterCountAddr", proc([]() -> const uint32_t* { return &fake.generation; })},
      {"ZUZNewErrorProc", proc(NewError)},
      {"ZUZGetCoreErrorProc", proc([](int32_t which) { return NewError("core", "ZUZ", which); })},
      {"ZUZErrorAddRefProcV2", proc([](ZUZErrorRef) { ++fake.references; })},
      {"ZUZErrorReleaseProc", proc([](ZUZErrorRef) { --fake.references; })},
      {"ZUZErrorGetMessageProc", proc([](ZUZErrorRef error) { return error->message.c_str(); })},
      {"ZUZErrorGetComponentProc", proc([](ZUZErrorRef error) { return error->component.c_str(); })},
      {"ZUZErrorGetIDProc", proc([](ZUZErrorRef error) { return error->id; })},
      {"ZUZNewStringAtomProc", proc([](const char* text) { return ++fake.atoms, ZUZAtom(const_cast<char*>(text)); })},
      {"ZUZDeleteStringAtomProc", proc([](ZUZAtom) { --fake.atoms; })},
      {"ZUZGetMethodV3Proc", proc([](ZUZObjectRef, ZUZAtom, ZUZAtom full_name, uint8_t, ZUZProc* method) {
         *method = Find("", "", reinterpret_cast<const char*>(full_name));
         return fake.method_error;
       })},
  };
  fake.asked.push_back(name);
  return name == fake.missing ? nullptr : procs.contains(name) ? procs.at(name) : Nothing;
}

class Support : public testing::Test {
 protected:
  Support() { fake = {}; }

  SupportLibrary library_{[](int32_t, int32_t, int32_t, int32_t, int32_t, int32_t, int32_t, int32_t count) {
                            fake.start_count = count;
                            return &Find;
                          },
                          [] { return --fake.start_count; }};
};

TEST_F(Support, BindsOnceAndLooksAgainOnlyInANewGeneration) {
  const auto count_lookups_of_start = [&] {
    fake.asked.clear();
    EXPECT_EQ(library_.Start(), &Find);
    return fake.asked.size();
  };
  const size_t all = count_lookups_of_start();
  EXPECT_EQ(count_lookups_of_start(), 0u);
  EXPECT_EQ(fake.start_count, 2);
  library_.Stop();
  EXPECT_EQ(fake.references, 0);
  EXPECT_EQ(count_lookups_of_start(), all - 32);  // the core alone
  library_.Stop();
  ++fake.generation;
  EXPECT_EQ(count_lookups_of_start(), all);
}

TEST_F(Support, StaysUnboundWhenSomethingIsMissing) {
  EXPECT_EQ(SupportLibrary::Instance().Start(), nullptr);
  for (const char* name : {"ZUZIsMultiThreaded", "ZUZCloneContainerProc", "ZUZErrorGetIDProc", "ZUZMemFreeProc"}) {
    fake.missing = name;
    EXPECT_EQ(library_.Start(), nullptr) << name;
    EXPECT_EQ(library_.GetInterfaceProc("Any", {"a", "a"}), nullptr);
    EXPECT_EQ(fake.references, 0);
  }
}

TEST_F(Support, UndoesTheModulesBeforeOneThatFails) {
  struct Module : LazyTerminate {
    using LazyTerminate::LazyTerminate;
    bool Initialize() override { return fails ? throw 1 : (log += 'i', true); }
    void Terminate() noexcept override { log += 't'; }
    bool fails = false;
    std::string log;
  } before(library_), failing(library_), after(library_);
  failing.fails = true;
  EXPECT_EQ(library_.Start(), nullptr);
  EXPECT_EQ(before.log + '/' + failing.log + '/' + after.log, "it//");
}

TEST_F(Support, FindsMethodsAndRaisesTheLibrarysErrors) {
  library_.Start();
  const auto object = reinterpret_cast<ZUZObjectRef>(&fake);
  fake.missing = "ZUZDataBlockStreamRewindProc";
  EXPECT_TRUE(library_.data_block_streams.Get(object).empty());
  EXPECT_EQ(library_.data_stores.Get(object).size(), 1u);
  fake.method_error = NewError("", "ZMF", 1);
  EXPECT_EQ(library_.data_stores.Get(object).size(), 1u);  // known
  EXPECT_THROW(library_.sized_data_stores.Get(object), std::bad_alloc);
  EXPECT_EQ(fake.atoms, 0);

  fake.missing = "ZUZGetMethodV3Proc";
  ++fake.generation;
  CZUZError kept;
  try {
    library_.sized_data_stores.Get(object);
  } catch (const CZUZError& error) {
    kept = error;
  }
  EXPECT_STREQ(kept.what(), "Missing Interface");
  library_.Stop();
  EXPECT_STREQ(kept.what(), "Invalid CZUZError");
  kept = {};
  EXPECT_EQ(fake.references, 1);
}

TEST_F(Support, EndsTheStreamsThatAreLeft) {
  static int living;
  struct Stream : ClientStream {
    Stream() { ++living; }
    ~Stream() override { --living; }
  };
  library_.Start();
  const ClientStream& first = library_.simple_streams.Adopt(std::make_unique<Stream>());
  library_.simple_streams.Adopt(std::make_unique<Stream>());
  library_.simple_streams.Delete(first);
  EXPECT_EQ(living, 1);
  library_.Stop();
  EXPECT_EQ(living, 0);

  library_.Start();
  const ClientStream& let_go = library_.simple_streams.Adopt(std::make_unique<Stream>());
  library_.simple_streams.Reset();
  library_.Stop();
  ASSERT_EQ(living, 1);
  library_.simple_streams.Delete(let_go);
  EXPECT_EQ(living, 0);
}

TEST_F(Support, BindsTheColorEngineOnce) {
  CQRV engine(library_);
  EXPECT_THROW(engine.EnsureInitialized(), ZMFException);
  library_.Start();
  fake.missing = "QRV_GetQRVGlobalsProc2";
  EXPECT_THROW(engine.EnsureInitialized(), CZUZError);
  fake.missing.clear();
  fake.asked.clear();
  engine.EnsureInitialized();
  EXPECT_EQ(engine.EnsureInitialized()[0], &Nothing);
  ASSERT_EQ(fake.asked.size(), CQRV::kCount);
  EXPECT_EQ(fake.asked[122 - 116], "QRV_RegisterApplicationProc");
  EXPECT_EQ(fake.asked[122 - 102], "QRV_GetQRVGlobalsProc2");
}

}  // namespace
