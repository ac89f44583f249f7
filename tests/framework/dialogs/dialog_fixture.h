#pragma once

#include <gtest/gtest.h>

#include <functional>
#include <memory>
#include <vector>

#include "framework/core/editor/plugin_framework_host.h"
#include "framework/core/properties/property_scope.h"
#include "framework/dialogs/kvx_suites.h"
#include "framework/dialogs/window.h"
#include "tests/window/driver/driver.h"

// Passes every message to a function.
class Hearing : public SListener {
 public:
  explicit Hearing(std::function<void(MessageId, void*)> hear) : hear_(std::move(hear)) {}
  void ListenToMessage(MessageId message, void* parameter) override {
    if (message != kBroadcasterDeletedMessage) hear_(message, parameter);
  }

 private:
  std::function<void(MessageId, void*)> hear_;
};

// An empty window on the real window module, shown and ready for items, which bind themselves to `scope`. A failure
// that a procedure reports and the test doesn't take fails the test.
class DialogTest : public testing::Test {
 private:
  TMWTrellisHost host_;
  StKVXSuites suites_;

 protected:
  explicit DialogTest(const VDBasicSuite& basic = StartWindowModule()) : host_(nullptr, &basic) { window->Show(); }
  ~DialogTest() override {
    window.reset();
    EXPECT_EQ(TakeFailures(), 0);
  }

  // A node of a layout, each below the one before it.
  ValueDictionary Node(const char* type, int32_t id, const ValueDictionary& more = {}) {
    ValueDictionary node{{"kvxItemType", Value(type)}, {"paneID", id}, {"left", 10},
                         {"top", 30 * rows_++ + 5},    {"width", 213}, {"height", 24}};
    node.Merge(more);
    return node;
  }
  LKVXItem& Add(const char* type, int32_t id, const ValueDictionary& more = {}) {
    return *new LKVXItem(Node(type, id, more));
  }

  static int TakeFailures() {
    int count = 0;
    while (UDeferredErrorManager::Get().PopMessage().IsNotEmpty()) ++count;
    return count;
  }

  PropertyScope scope{"settings"};
  std::unique_ptr<LKVXWindow> window =
      std::make_unique<LKVXWindow>(ValueDictionary{{"bounds", RectToDictionary({0, 0, 400, 400})}});
  Driver user;

 private:
  StDefaultPropertyScope default_scope_{scope};
  int32_t rows_ = 0;
};

inline Value Text(const char* text) { return NanoTrellis::UnicodeString(text); }
