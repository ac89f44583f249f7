// What the editor offers every plug-in, and ours asks for only now and then.
#include "host/suites/procedures.h"

#include <gtest/gtest.h>

#include "host/actions/string_ids.h"

namespace {

TEST(BufferProcedures, CountWhatIsHeldAndRefuseANegativeSize) {
  const int held = CountHeldObjects();
  VDBuffer buffer = nullptr;
  ASSERT_EQ(kBufferProcs.Allocate(100, &buffer), kVDNoError);
  static_cast<uint8_t*>(kBufferProcs.Lock(buffer))[99] = 1;
  kBufferProcs.Unlock(buffer);
  EXPECT_EQ(CountHeldObjects(), held + 1);
  kBufferProcs.Free(buffer);
  EXPECT_EQ(kBufferProcs.Allocate(-1, &buffer), kVDErrorMemoryFull);
  kBufferProcs.Free(buffer);
  EXPECT_EQ(CountHeldObjects(), held);
}

TEST(ResourceProcedures, DeleteCountsFromOne) {
  constexpr VDCode kType = VD_CODE('t', 'e', 's', 't');
  Document document;
  Session session{.document = document};
  const SessionScope scope(session);
  for (VDHandleBody record : {VDHandleBody{{1}}, VDHandleBody{{2}}}) kResourceProcs.Add(kType, &record);
  for (const int32_t index : {0, 3, 1}) kResourceProcs.Delete(kType, index);
  ASSERT_EQ(kResourceProcs.Count(kType), 1);
  EXPECT_EQ(kResourceProcs.Get(kType, 1)->bytes, Bytes{2});
}

TEST(DescriptorSuite, ListsKeysInTheOrderOfTheirFirstPut) {
  VDDescriptorBody descriptor;
  for (const VDCode key : {7, 5, 7}) kDescriptorSuite.PutInteger(&descriptor, key, 0);
  uint32_t count = 0;
  kDescriptorSuite.GetCount(&descriptor, &count);
  EXPECT_EQ(count, 2u);
  VDCode key = 0;
  EXPECT_EQ(kDescriptorSuite.GetKey(&descriptor, 1, &key), kVDNoError);
  EXPECT_EQ(key, 5u);
  EXPECT_EQ(kDescriptorSuite.GetKey(&descriptor, 2, &key), kVDErrorBadParameter);
}

TEST(ActionControlSuite, GivesEachNameACodeOfItsOwnForGood) {
  const auto ask = [](const char* name) {
    VDCode code = 0;
    EXPECT_EQ(kActionControlSuite.TypeIDFromStringID(name, &code), kVDNoError);
    return code;
  };
  const VDCode first = ask("whereTo");
  EXPECT_NE(ask("whereFrom"), first);
  EXPECT_EQ(ask("whereTo"), first);
  EXPECT_EQ(NameOfCode(first), "whereTo");  // under which a recording stores it
}

}  // namespace
