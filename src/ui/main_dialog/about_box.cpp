#include "ui/main_dialog/about_box.h"

#include "ui/context/dialog_template.h"

namespace {

constexpr int32_t kName = 3;
constexpr TemplateItem kItems[] = {
    {kName, ItemKind::kLabel, 24, 20, 332, 24, "Trimwell 1.0"},
    {4, ItemKind::kLabel, 24, 50, 332, 20, "Makes pictures small enough for the web."},
    {5, ItemKind::kLabel, 24, 70, 332, 20, "By the Trimwell authors"},
    {1, ItemKind::kButton, 268, 108, 88, 28, "OK"},
};
constexpr TemplateSection kSections[] = {{kItems}};
constexpr DialogTemplate kTemplate = {16000, 380, 156, "Trimwell", kSections};

class AboutDialog : public TemplateDialog {
 public:
  AboutDialog() : TemplateDialog(kTemplate) {}

 private:
  void Initialize() override {
    TemplateDialog::Initialize();
    Item(kName).SetFont(kKVXBoldDialogFont);
  }
};

}  // namespace

void StAboutBox::Run() { AboutDialog().RunTemplate(); }
