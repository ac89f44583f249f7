/*
 * Tests a list of paired start and end actions that run by priority. Each action adds a letter to
 * `log`, upper case for a start and lower case for an end, so one string shows what ran and in
 * which order.
 */
#include "foundation/initializer.h"

#include <gtest/gtest.h>

#include <stdexcept>
#include <string>

namespace {

class InitializerTest : public testing::Test {
 protected:
  void Add(char name, int priority) {
    list.Add({priority,
              [this, name] {
                // Compared when the action runs, so a test can choose the failing one after SetUp.
                // Zero matches no name.
                if (name == fails_to_start) throw std::runtime_error("start");
                log += name;
              },
              [this, name] {
                if (name == fails_to_end) throw std::runtime_error("end");
                log += char(name + 'a' - 'A');
              }});
  }
  void SetUp() override {
    Add('A', 0);
    Add('B', 100);
    Add('C', 0);
    Add('D', 90);
  }

  InitializerList list;
  std::string log;
  char fails_to_start = 0;
  char fails_to_end = 0;
};

TEST_F(InitializerTest, RunsByPriorityOnceAndBackwardsAtTheLastEnd) {
  list.StartUp();
  list.StartUp();
  list.ShutDown();
  // Priority 100 comes before 90, and equal ones keep the order of adding. The second StartUp runs
  // nothing, but it has to be matched by a second ShutDown.
  EXPECT_EQ(log, "BDAC");
  list.ShutDown();
  EXPECT_EQ(log, "BDACcadb");
}

TEST_F(InitializerTest, AFailedStartIsUndoneAndCanBeRepeated) {
  fails_to_start = 'A';
  EXPECT_THROW(list.StartUp(), std::runtime_error);
  // B and D are ended in reverse. A, which failed, and C, which never started, are not.
  EXPECT_EQ(log, "BDdb");
  fails_to_start = 0;
  list.StartUp();
  EXPECT_EQ(log, "BDdbBDAC");
}

TEST_F(InitializerTest, AFailureAtTheEndDoesNotKeepOthersFromEnding) {
  list.StartUp();
  fails_to_end = 'C';
  EXPECT_THROW(list.ShutDown(), std::runtime_error);
  // The exception still reaches the caller, but only after the others have ended.
  EXPECT_EQ(log, "BDACadb");
}

TEST_F(InitializerTest, TellsItsStatusToAListenerAndSkipsWhatWasRemoved) {
  struct Listener : SInitStatusListener {
    void ReceiveStatus(uint32_t status) override { heard += status; }
    uint32_t heard = 0;
  } listener;
  list.Add({0, [] { SInitStatusListener::Send(1); }, {}});
  list.Remove(list.Add({0, [] { SInitStatusListener::Send(2); }, {}}));
  list.StartUp();
  // The sum would be 3 if the removed action had run.
  EXPECT_EQ(listener.heard, 1u);
}

}  // namespace
