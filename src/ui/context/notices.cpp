#include "ui/context/notices.h"

#include "framework/dialogs/kvx_suites.h"
#include "framework/dialogs/pictures/picture_ids.h"
#include "ui/context/templates.h"

namespace {

class LargeImageDialog : public TemplateDialog {
 public:
  LargeImageDialog() : TemplateDialog(kLargeImageTemplate) {}

 private:
  void Initialize() override {
    constexpr int32_t kPicture = 3;
    TemplateDialog::Initialize();
    Item(kPicture).SetPictureID(PictureID::kLargeWarning);
  }
};

}  // namespace

bool ConfirmLargeImage(int32_t width, int32_t height) {
  constexpr int64_t kMostPixelsUnasked = 2750 * 2750;
  return int64_t(width) * height > kMostPixelsUnasked &&
         LargeImageDialog().RunTemplate() != TemplateDialog::kDefaultItem;
}

SizeAnswer AskToApplySize(int32_t width, int32_t height) {
  ZString question = ZString::FromKey(
      "$$$/Trimwell/SizePanel/NotApplied=The new size of ^1 × ^2 pixels has not been applied. Apply it first?");
  question.ReplaceParam(1, ZString::FromInteger(width));
  question.ReplaceParam(2, ZString::FromInteger(height));
  const KVXText apply("$$$/Trimwell/SizePanel/NotApplied/Apply=Apply"),
      dont_apply("$$$/Trimwell/SizePanel/NotApplied/DontApply=Don't Apply"), cancel("$$$/Dialog/Cancel=Cancel");
  const char* const buttons[] = {apply.c_str(), dont_apply.c_str(), cancel.c_str()};
  return SizeAnswer(KVXBasic().Ask(kKVXAlertWarning, nullptr, KVXText(question).c_str(), buttons, 3));
}

OKCancel AskOKCancel(const KVXText& question) {
  const KVXText ok("$$$/Dialog/OK=OK"), cancel("$$$/Dialog/Cancel=Cancel");
  const char* const buttons[] = {ok.c_str(), cancel.c_str()};
  return KVXBasic().Ask(kKVXAlertWarning, nullptr, question.c_str(), buttons, 2) == 0 ? OKCancel::kOK
                                                                                      : OKCancel::kCancel;
}
