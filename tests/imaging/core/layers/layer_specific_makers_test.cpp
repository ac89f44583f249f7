/*
 * Checks the order in which registered makers are asked to turn a descriptor into layer settings.
 * A Maker answers descriptors that hold its key, and the Named settings it makes write that key
 * back, so the resulting descriptor tells who answered. The test takes back its registrations
 * before its local makers go away.
 */
#include "imaging/core/layers/layer_specific_makers.h"

#include <gtest/gtest.h>

using namespace Tamarind;

namespace {

struct Named : LayerSpecificSettings {
  explicit Named(Atom own_name) : name(own_name) {}
  std::unique_ptr<LayerSpecificSettings> Clone() const override { return std::make_unique<Named>(name); }
  bool IsEqual(const LayerSpecificSettings&) const override { return false; }
  void Interpolate(const LayerSpecificSettings*, const LayerSpecificSettings*, int32_t, int32_t) override {}
  bool GetDescriptor(ValueDictionary& descriptor, const LayerSpecificSettings*) const override {
    descriptor.Set(name, true);
    return true;
  }
  Atom name;
};

// Answers descriptors that have its key.
struct Maker : LayerSpecificSettingsMaker {
  explicit Maker(Atom own_key) : key(own_key) {}
  std::unique_ptr<LayerSpecificSettings> Make(const ValueDictionary& descriptor,
                                              const LayerSpecificSettings*) const override {
    return descriptor.Contains(key) ? std::make_unique<Named>(key) : nullptr;
  }
  Atom key;
};

TEST(LayerSpecificMakers, AreAskedInTheOrderOfTheirRegistration) {
  const ValueDictionary a{{"a", true}}, b{{"b", true}}, both{{"a", true}, {"b", true}};
  const auto made = [](const ValueDictionary& descriptor) {
    return GetLayerSpecificDescriptor(MakeLayerSpecificSettings(descriptor, nullptr).get(), nullptr);
  };
  const Maker first("a"), second("b");
  for (const Maker* maker : {&first, &second, &first}) RegisterLayerSpecificSettingsMaker(*maker);
  EXPECT_EQ(made(both), a);
  EXPECT_EQ(made(b), b);

  // One call takes back only the earlier of the two registrations of first. Now second is asked
  // before it, yet first still answers a descriptor without b.
  UnregisterLayerSpecificSettingsMaker(first);
  EXPECT_EQ(made(both), b);
  EXPECT_EQ(made(a), a);

  // The last round finds first already gone and has to pass all the same.
  for (const Maker* maker : {&first, &second, &first}) UnregisterLayerSpecificSettingsMaker(*maker);
  EXPECT_EQ(made(both), ValueDictionary());
}

}  // namespace
