/*
 * Puts a question in a dialog and checks that closing the window counts as Cancel, like the
 * button.
 */
#include "ui/context/notices.h"

#include "tests/framework/dialogs/dialog_fixture.h"

namespace {

TEST(Notices, AQuestionIsConfirmedOnlyByOK) {
  const TMWTrellisHost host(nullptr, &StartWindowModule());
  const StKVXSuites suites;
  const auto ask = [](const std::function<void(Driver&)>& answer) {
    OKCancel result{};
    // The dialog shows what follows the equals sign; the driver waits for that text before it
    // answers.
    Drive([&] { result = AskOKCancel("$$$/Test/Question=Go on?"); },
          [&](Driver& user) {
            user.WaitForDialog("Go on?");
            answer(user);
          });
    return result;
  };
  EXPECT_EQ(ask([](Driver& user) { user.Click("OK"); }), OKCancel::kOK);
  EXPECT_EQ(ask([](Driver& user) { user.Click("Cancel"); }), OKCancel::kCancel);
  EXPECT_EQ(ask([](Driver& user) { user.Close(); }), OKCancel::kCancel);
}

}  // namespace
