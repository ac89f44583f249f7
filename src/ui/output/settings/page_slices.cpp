// The page "Slices" of the output settings: table or style sheet, and what slices without a name are called.
#include "ui/output/settings/name_component_fields.h"
#include "ui/output/settings/settings_page.h"
#include "webdoc/slices/slice.h"
#include "webdoc/slices/slice_name_helper.h"

namespace {

// Both ends count: the loop below fills six lists, from 24040 to 24045.
constexpr int32_t kFirstSliceNameField = 24040, kLastSliceNameField = 24045;

// The sample takes the same route as a real name, through BuildSliceName() with invented values,
// so it shows what the chosen components yield.
NanoTrellis::UnicodeString BuildSampleSliceName(const FileNameComponents& components) {
  return BuildSliceName(NanoTrellis::LocalizeStringKey("$$$/DocSettings/Saving/FileSample/MyFile=MyFile"), 1,
                        int32_t(ESliceType::kImage), kNoLayer, Vireo::SimpleSliceNameHelper(components));
}

class DocSlicePanel : public DocumentSettingsPanel {
 public:
  using DocumentSettingsPanel::DocumentSettingsPanel;

 private:
  void Initialize() override {
    HTMLSettings& html = GetWorkingSettings().html;
    FileNameComponents& names = html.file_saving.slice_names;

    BindField("HTMLPrefs/UseCSS", html.use_css);
    BindField("HTMLPrefs/Spacers/EmptyCells", html.spacers_empty_cells);
    BindField("HTMLPrefs/TDWidthHeight", html.td_width_height);
    // One field sets both directions. Settings that arrive with two different values keep them
    // until the user changes this field.
    BindField("HTMLPrefs/Spacers/Horizontal", html.spacers_horizontal,
              [&html] { html.spacers_vertical = html.spacers_horizontal; });
    BindField("HTMLPrefs/StyleFormat", html.styles_format);

    for (int32_t id = kFirstSliceNameField; id <= kLastSliceNameField; ++id) FillSliceComponentMenu(FindItem(id));
    BindNameComponents("SlicePrefFileName/ComponentStr", kFirstSliceNameField, names);
    BindProperty("SlicePrefFileName/ComponentStrExample", [&names] { return Value(BuildSampleSliceName(names)); });
    // Loading comes last, when the lists have their entries and the fields are bound, so that
    // there is something to show the values in.
    LoadFromSettings();
  }
};

}  // namespace

std::unique_ptr<DialogPanel> MakeSlicesPage(const SettingsPageOwner& owner) {
  return std::make_unique<DocSlicePanel>(owner);
}
