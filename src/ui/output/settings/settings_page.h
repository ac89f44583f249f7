#pragma once

#include <functional>
#include <map>
#include <memory>
#include <type_traits>

#include "ui/output/settings/panel_dialog.h"
#include "webdoc/output/output_settings.h"

// What the pages of the output settings dialog work on.
class EditedOutputSettings {
 public:
  virtual OutputSettings& GetWorkingSettings() = 0;  // always the same object
  virtual void SettingsChanged() = 0;                // has every page show them anew

 protected:
  ~EditedOutputSettings() = default;
};

struct SettingsPageOwner {
  PanelDialog& dialog;
  EditedOutputSettings& settings;
};

// A page of the output settings dialog. Its layout ties items to properties, and its Initialize() ties these to fields
// of the working settings. A field is written only when the user changes its item, so a stored value that the item
// can't show stays.
class DocumentSettingsPanel : public DialogPanel, protected SListener {
 public:
  explicit DocumentSettingsPanel(const SettingsPageOwner& owner) : DialogPanel(owner.dialog), owner_(owner) {}

 protected:
  virtual void LoadFromSettings();
  void DoUpdate() override { LoadFromSettings(); }
  void ListenToMessage(MessageId message, void* parameter) override;

  PanelDialog& GetOwner() const { return owner_.dialog; }
  PropertyScope& GetPropertyScope() const { return owner_.dialog.GetPropertyScope(); }
  OutputSettings& GetWorkingSettings() const { return owner_.settings.GetWorkingSettings(); }
  void SettingsChanged() const { owner_.settings.SettingsChanged(); }

  // A property that shows `get()` and, if the user can change it, is handed to `set`.
  void BindProperty(Atom key, std::function<Value()> get, std::function<void(const Value&)> set = {});

  // A flag, an enumeration, a number or a text. `then` follows a change by the user.
  template <class Field>
  void BindField(Atom key, Field& field, std::function<void()> then = {}) {
    constexpr bool kIsText = std::is_same_v<Field, NanoTrellis::UnicodeString>;
    const auto get = [&field] { return Value(std::conditional_t<kIsText, Field, int32_t>(field)); };
    BindProperty(key, get, [&field, then](const Value& value) {
      if constexpr (kIsText) {
        field = value.GetString();
      } else {
        field = Field(value.GetType() == ValueType::kBool ? value.GetBool() : value.GetLong());
      }
      if (then) then();
    });
  }

  // The fields of a name's slots, which have the IDs from `first_item` on and the properties `key` + "1", "2" …
  void BindNameComponents(const std::string& key, int32_t first_item, FileNameComponents& components);

 private:
  struct Binding {
    std::function<Value()> get;
    std::function<void(const Value&)> set;
  };

  const SettingsPageOwner owner_;
  std::map<Atom, Binding> bindings_;
};

std::unique_ptr<DialogPanel> MakeHTMLPage(const SettingsPageOwner& owner);
std::unique_ptr<DialogPanel> MakeSlicesPage(const SettingsPageOwner& owner);
std::unique_ptr<DialogPanel> MakeBackgroundPage(const SettingsPageOwner& owner);
std::unique_ptr<DialogPanel> MakeSavingPage(const SettingsPageOwner& owner);
