// The page "Saving Files" of the output settings: what image files are called, and where they go.
#include "export/plan/file_name_builder.h"
#include "ui/output/settings/name_component_fields.h"
#include "ui/output/settings/settings_page.h"

namespace {

// The lists rely on consecutive IDs: the eight fields from 23920 to 23927 make up the name, and
// the extension follows at 23928.
constexpr int32_t kFirstNameField = 23920, kExtensionField = 23928;

class DocSavingPanel : public DocumentSettingsPanel {
 public:
  using DocumentSettingsPanel::DocumentSettingsPanel;

 private:
  void Initialize() override {
    // The lambdas below outlive this method, but what they capture refers to the working settings,
    // which last as long as the dialog.
    FileSavingSettings& files = GetWorkingSettings().html.file_saving;
    MetadataOutputSettings& metadata = GetWorkingSettings().metadata;

    for (int32_t id = kFirstNameField; id < kExtensionField; ++id) FillComponentMenu(FindItem(id));
    FillExtensionMenu(FindItem(kExtensionField));
    BindNameComponents("SavePrefFileName/ComponentStr", kFirstNameField, files.image_names);
    // There is no setter: the example is built from the names whenever it is read, so it can't
    // drift from them.
    BindProperty("SavePrefFileName/ComponentStrExample",
                 [&files] { return Value(NanoTrellis::UnicodeString(BuildSampleFileName(files.image_names))); });

    BindField("NameCompat/Windows", files.name_compatibility.windows);
    BindField("NameCompat/Mac", files.name_compatibility.mac);
    BindField("NameCompat/UNIX", files.name_compatibility.unix_like);
    BindField("HTMLPrefs/Subfolder/Question", files.use_image_subfolder);
    BindField("HTMLPrefs/Subfolder/Images/FileName", files.image_subfolder_name);
    BindField("HTMLPrefs/CopyBackground", files.copy_background);
    BindField("Saving/IncludeCopyright", metadata.add_copyright);
    // The choice is held in two places, and this keeps the file settings in step when the user
    // changes it here.
    BindField("Saving/IncludeXMP", metadata.add_xmp, [&] { files.include_xmp = metadata.add_xmp; });
    LoadFromSettings();
  }
};

}  // namespace

std::unique_ptr<DialogPanel> MakeSavingPage(const SettingsPageOwner& owner) {
  return std::make_unique<DocSavingPanel>(owner);
}
