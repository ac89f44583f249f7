/*
 * Checks that the dialog suites are acquired all together or not at all, then uses held suites for
 * an alert, a dimmed image and the image cache. The first test puts a doctored suite table in
 * front of the window module and counts acquisitions against releases. The other tests run on the
 * dialog fixture.
 */
#include "framework/dialogs/kvx_suites.h"

#include "framework/dialogs/pictures/interface_images.h"
#include "framework/layout/constant_table.h"
#include "tests/framework/dialogs/dialog_fixture.h"

namespace {

TEST(KVXSuites, AMissingOneLeavesNoneHeld) {
  // Static because the two replaced procedures are plain function pointers, and a lambda that
  // captures cannot become one.
  static int held = 0;
  static bool has_lists = false;
  VDBasicSuite without_lists = StartWindowModule();
  without_lists.AcquireSuite = [](const char* name, int32_t version, const void** suite) -> VDError {
    // Refused before counting, since a failed acquisition holds nothing and will not be released.
    if (std::string_view(name) == kKVXListSuiteName && !has_lists) return -50;
    ++held;
    const VDError error = StartWindowModule().AcquireSuite(name, version, suite);
    if (std::string_view(name) == kKVXListSuiteName) {
      // The second way to fail: the suite arrives, but one procedure in it is null. It is static
      // because the caller keeps the pointer after this call returns.
      static KVXListSuite incomplete;
      incomplete = *static_cast<const KVXListSuite*>(*suite);
      incomplete.Count = nullptr;
      *suite = &incomplete;
    }
    return error;
  };
  without_lists.ReleaseSuite = [](const char*, int32_t) -> VDError { return --held, kVDNoError; };
  const TMWTrellisHost host(nullptr, &without_lists);

  EXPECT_THROW(AcquireKVXSuites(), QZErrException);
  EXPECT_EQ(held, 0);
  has_lists = true;
  EXPECT_THROW(AcquireKVXSuites(), NanoTrellis::OperationFailedException);
  EXPECT_EQ(held, 0);
  EXPECT_FALSE(AreKVXSuitesAcquired());
  EXPECT_THROW(KVXItems(), NanoTrellis::NullPointerException);
  // Error -128 stands for a cancellation and gets an exception type of its own, apart from other
  // codes such as -50.
  EXPECT_THROW(ThrowKVXErr(-50), KVXErrException);
  EXPECT_THROW(ThrowKVXErr(-128), CancelException);
}

using HeldSuites = DialogTest;

// Suites are acquired and released a second time first, which must leave those already held in
// working order for the alert.
TEST_F(HeldSuites, AlertsWaitForTheUser) {
  { const StKVXSuites inner; }
  EXPECT_EQ(LookupConstant("item_LargeCheckboxExtraWidth"), Value(22));
  bool returned = false;
  Drive([&] { DisplayAlert(u"The disk is full.", true), returned = true; },
        [&](Driver& person) {
          person.WaitForDialog("The disk is full.");
          // Checked while the alert is up: `DisplayAlert` may return only after the Return key has
          // answered it.
          person.OnWindowThread([&] { EXPECT_FALSE(returned); });
          person.Key("Return");
        });
  EXPECT_TRUE(returned);
}

TEST_F(HeldSuites, ADimmedImageKeepsThreeFifthsOfItsAlpha) {
  const KVXImage image(2, 1, true);
  // 255 * 3 / 5 is 153. An alpha of 1 gives 0.6 and is cut to 0, where rounding would leave 1. The
  // colours stay as they are.
  image.GetRow(0)[0] = {1, 2, 3, 255};
  image.GetRow(0)[1] = {1, 2, 3, 1};
  const KVXImage dimmed = MakeDimmedCopy(image);
  EXPECT_EQ(dimmed.GetRow(0)[0], (NativeQuad{1, 2, 3, 153}));
  EXPECT_EQ(dimmed.GetRow(0)[1].alpha, 0);
}

TEST_F(HeldSuites, ACachedImageIsUsedUnlessItIsCutShort) {
  constexpr const char* kName = "ThumbBlack.png";
  SetInterfaceImageCaching(true);
  const ByteArray decoded = ImageToBytes(GetInterfaceImage(kName));
  // The switch governs storing only; entries already in the cache are still read while it is off,
  // as the next image shows.
  SetInterfaceImageCaching(false);
  EXPECT_EQ(GetInterfaceImageCache().Get(kName), Value(decoded));

  ByteArray other = ImageToBytes(KVXImage(3, 2, false));
  GetInterfaceImageCache().Set(kName, other);
  EXPECT_EQ(ImageToBytes(GetInterfaceImage(kName)), other);

  // One byte short of its size, the entry is passed over and the picture is decoded afresh.
  other.GetWritableBytes().pop_back();
  GetInterfaceImageCache().Set(kName, other);
  EXPECT_EQ(ImageToBytes(GetInterfaceImage(kName)), decoded);
  // The cache outlives this test, so the shortened entry must not stay in it.
  GetInterfaceImageCache().RemoveAll();
}

}  // namespace
